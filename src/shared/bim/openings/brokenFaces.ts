import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { perp } from "../../geometry/vector";
import { boxOfLine, type Finder } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { along, offsetsFrom, type Stretch, stretchOn, wallDirection } from "../walls/measures";
import { unionLength } from "../walls/symbolCover";
import type { WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";
import { EVEN, facesOf, freeStretches } from "./drawnOnWall";
import type { PlacedOpening } from "./placeOpenings";

/** Metres. */
const NARROWEST = 0.65;
const WIDEST = 1.4;
/** From the face of a wall to what lies behind it. */
const BEHIND = 0.2;
/** Share of a doorway along which the other face runs on. */
const WHOLE = 0.95;

/**
 * Doors of which a drawing shows no more than that one face of the wall stops and goes on behind them: the other one is
 * the threshold.
 */
export function brokenFaces(
  walls: readonly WallAxis[],
  linesNear: Finder<PlanSegment>,
  rooms: readonly { polygon: Ring }[],
  known: readonly PlacedOpening[],
  columns: readonly { points: Ring }[],
): PlacedOpening[] {
  const index = new WallIndex(walls);
  return walls.flatMap((wall, wallIndex): PlacedOpening[] => {
    const half = wall.thickness / 2;
    const direction = wallDirection(wall);
    const beside = linesNear(boxOfLine(wall.start, wall.end), wall.thickness);
    const [left, right] = [half, -half].map((aside) => facesOf(wall, beside, aside));
    const broken = [
      ...breaksIn(left).filter((gap) => isWhole(right, gap)),
      ...breaksIn(right).filter((gap) => isWhole(left, gap)),
    ];
    if (broken.length === 0) return [];
    const taken = known.filter((one) => one.wallIndex === wallIndex);
    const free = freeStretches(wall, index, taken);
    return broken.flatMap(([from, to]): PlacedOpening[] => {
      const middle = (from + to) / 2;
      const center = along(wall.start, direction, middle);
      const behind = [half + BEHIND, -half - BEHIND].map((aside) => along(center, perp(direction), aside));
      const leadsToRoom = behind.some((p) => rooms.some(({ polygon }) => pointInPolygon(p, polygon)));
      // The back of a niche.
      const isBacked = beside.some(({ a, b }) => {
        const axis = { start: a, end: b };
        const [p, q] = stretchOn(wall, axis);
        return p < middle && q > middle && offsetsFrom(wall, axis).every((aside) => Math.abs(aside) < half - EVEN);
      });
      const isFree = free.some(([start, end]) => start <= from && to <= end);
      // The face steps round it.
      const isColumn = columns.some(({ points }) => pointInPolygon(center, points));
      return leadsToRoom && !isBacked && isFree && !isColumn
        ? [{ kind: "door", wallIndex, offset: from, width: to - from, center, sourceIds: [] }]
        : [];
    });
  });
}

/** Where the lines of a face leave a door's width between them. */
function breaksIn(face: readonly Stretch[]): Stretch[] {
  const sorted = face.toSorted((p, q) => p[0] - q[0]);
  const breaks: Stretch[] = [];
  let reached = Number.POSITIVE_INFINITY;
  for (const [i, [from, to]] of sorted.entries()) {
    if (from - reached >= NARROWEST && from - reached <= WIDEST) breaks.push([reached, from]);
    reached = i === 0 ? to : Math.max(reached, to);
  }
  return breaks;
}

const isWhole = (face: readonly Stretch[], [from, to]: Stretch): boolean =>
  unionLength(face.flatMap(([p, q]): Stretch[] => (q > from && p < to ? [[Math.max(p, from), Math.min(q, to)]] : []))) >
  WHOLE * (to - from);
