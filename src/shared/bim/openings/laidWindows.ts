import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { perp } from "../../geometry/vector";
import { boxOfLine, type Finder } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { along, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";
import { EVEN, facesOf, marksAcross } from "./drawnOnWall";
import { overlap, type PlacedOpening } from "./placeOpenings";

/** Metres; a column in a wall is narrower. */
const NARROWEST = 0.9;
const WIDEST = 4;
const NARROWEST_PIER = 0.1;
/** From the face of a wall to what lies behind it. */
const BEHIND = 0.25;

/**
 * Windows drawn as a plain rectangle that was laid over an outer wall: its long sides lie on the faces of the wall, which
 * run on beneath it.
 */
export function laidWindows(
  walls: readonly WallAxis[],
  linesNear: Finder<PlanSegment>,
  rooms: readonly { polygon: Ring }[],
  known: readonly PlacedOpening[],
): PlacedOpening[] {
  const index = new WallIndex(walls);
  return walls.flatMap((wall, wallIndex): PlacedOpening[] => {
    const beside = linesNear(boxOfLine(wall.start, wall.end), wall.thickness / 2 + EVEN);
    const marks = marksAcross(wall, beside, index);
    if (marks.length < 2) return [];
    const faces = [1, -1].map((side) => facesOf(wall, beside, side * (wall.thickness / 2)));
    const direction = wallDirection(wall);
    return marks.slice(1).flatMap((to, i): PlacedOpening[] => {
      const from = marks[i];
      const width = to - from;
      const isLaid = faces.every(
        (face) =>
          face.some(([p, q]) => Math.abs(p - from) < EVEN && Math.abs(q - to) < EVEN) &&
          face.some(([p, q]) => p < from - EVEN && q > to + EVEN),
      );
      if (!isLaid || width < NARROWEST || width > WIDEST) return [];
      const center = along(wall.start, direction, (from + to) / 2);
      const inside = [1, -1].filter((side) => {
        const p = along(center, perp(direction), side * (wall.thickness / 2 + BEHIND));
        return rooms.some(({ polygon }) => pointInPolygon(p, polygon));
      });
      const opening: PlacedOpening = { kind: "window", wallIndex, offset: from, width, center, sourceIds: [] };
      // What reaches from one opening to the next is the pier between them.
      const around = { ...opening, offset: from - NARROWEST_PIER, width: width + 2 * NARROWEST_PIER };
      return inside.length === 1 && !known.some((other) => overlap(other, around)) ? [opening] : [];
    });
  });
}
