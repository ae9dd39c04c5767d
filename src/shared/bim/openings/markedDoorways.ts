import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { perp } from "../../geometry/vector";
import { boxOfLine, type Finder } from "../geometry/boxIndex";
import { distToRing } from "../geometry/ringEdges";
import type { PlanSegment } from "../plan/types";
import { along, midpoint, type Stretch, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";
import { EVEN, freeStretches, marksAcross } from "./drawnOnWall";
import { spanOf } from "./openingPlace";
import type { PlacedOpening } from "./placeOpenings";

/** Metres. */
const NARROWEST = 0.65;
const WIDEST = 1.4;
/** Of a wall; a railing has no doorway. */
const THINNEST = 0.06;
/** From the face of a wall into the room behind it. */
const INSIDE = 0.2;
/** From a room's outline to a door of its own, beyond half the wall. */
const BESIDE = 0.3;

interface Room {
  polygon: Ring;
}

interface Doorway {
  opening: PlacedOpening;
  /** Lines across the wall at its ends; else it ends at the next wall. */
  marks: number;
  rooms: [Room, Room];
}

/**
 * Doors of which the drawing shows no more than a line across the wall on one side or on both. Each room has a door:
 * where nothing else leads into one, such a stretch of its wall does, if it is as wide as a door.
 */
export function markedDoorways(
  walls: readonly WallAxis[],
  linesNear: Finder<PlanSegment>,
  rooms: readonly Room[],
  known: readonly PlacedOpening[],
): PlacedOpening[] {
  const doors = known.flatMap((opening) => {
    const wall = walls[opening.wallIndex];
    const { a, b } = spanOf(opening, wall);
    return opening.kind === "door" ? [{ middle: midpoint(a, b), reach: wall.thickness / 2 + BESIDE }] : [];
  });
  const isShut = ({ polygon }: Room) => !doors.some(({ middle, reach }) => distToRing(middle, polygon) < reach);
  const shut = new Set(rooms.filter(isShut));
  if (shut.size === 0) return [];
  const index = new WallIndex(walls);
  const found = walls.flatMap((wall, wallIndex): Doorway[] => {
    if (wall.thickness < THINNEST) return [];
    const taken = known.filter((one) => one.wallIndex === wallIndex);
    const marks = marksAcross(wall, linesNear(boxOfLine(wall.start, wall.end), wall.thickness / 2), index);
    return freeStretches(wall, index, taken).flatMap((free) =>
      partsBetween(free, marks).flatMap(({ stretch: [from, to], marks }): Doorway[] => {
        const width = to - from;
        if (width < NARROWEST || width > WIDEST) return [];
        const center = along(wall.start, wallDirection(wall), (from + to) / 2);
        const aside = perp(wallDirection(wall));
        const [left, right] = [1, -1].map((side) => {
          const p = along(center, aside, side * (wall.thickness / 2 + INSIDE));
          return rooms.find(({ polygon }) => pointInPolygon(p, polygon));
        });
        if (!left || !right || left === right || (!shut.has(left) && !shut.has(right))) return [];
        const opening: PlacedOpening = { kind: "door", wallIndex, offset: from, width, center, sourceIds: [] };
        return [{ opening, marks, rooms: [left, right] }];
      }),
    );
  });
  // Two rooms have one door between them: the one that is marked on both sides, else the narrower one.
  const sorted = found.sort((p, q) => q.marks - p.marks || p.opening.width - q.opening.width);
  const isFirst = ({ rooms: [left, right] }: Doorway, i: number) =>
    sorted.findIndex((other) => other.rooms.includes(left) && other.rooms.includes(right)) === i;
  return sorted.filter(isFirst).map(({ opening }) => opening);
}

/** The parts into which marks cut a stretch, with the number of marks at their ends. None cuts it beside its end. */
function partsBetween([from, to]: Stretch, marks: readonly number[]): { stretch: Stretch; marks: number }[] {
  const inside = marks.filter((at) => at > from + 2 * EVEN && at < to - 2 * EVEN);
  if (inside.length === 0) return [];
  return [...inside, to].map((end, i) => ({
    stretch: [i === 0 ? from : inside[i - 1], end],
    marks: Number(i > 0) + Number(i < inside.length),
  }));
}
