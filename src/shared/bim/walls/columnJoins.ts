/*
 * Lengthens walls that stop at a small column until they meet the axis of another wall. Rings
 * become columns with a box for quick lookup; an end that is at a column and free is then run on
 * by a search over the axes around it. The copied walls and their index are shared by the whole
 * pass, so an end moved early counts for those after it. The input walls stay unchanged.
 */
import { type BBox, bboxOfPoints, bboxSize } from "../../geometry/box";
import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { angleDiff, lineIntersect, projParam } from "../../geometry/segment";
import { dot, type Point, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { distToRing } from "../geometry/ringEdges";
import { wallAngle, wallLength } from "./measures";
import type { WallAxis } from "./wallAxis";
import { isFreeEnd, outwardAt, type WallEnd } from "./wallEnds";
import { WallIndex } from "./wallIndex";

interface Column {
  ring: Ring;
  box: BBox;
  /** Its larger side. */
  size: number;
}

/** Larger ones are no columns, but pieces of wall. */
const MAX_SIZE = 1.2;
/** Metres around a column within which a wall's end is at it. */
const MARGIN = 0.15;

/** Runs a free wall end at a column through the column, to the first wall axis within reach. */
export function columnJoins(input: readonly WallAxis[], rings: readonly Ring[]): WallAxis[] {
  const walls = input.map((wall) => ({ ...wall }));
  const columns = rings.flatMap((ring): Column[] => {
    const box = bboxOfPoints(ring);
    const size = box ? Math.max(...bboxSize(box)) : 0;
    return box && size <= MAX_SIZE ? [{ ring, box, size }] : [];
  });
  const columnsNear = findByPlace(columns, ({ box }) => box);
  const index = new WallIndex(walls);
  for (const wall of walls) {
    for (const end of ["start", "end"] as const) {
      const column = columnsNear(boxOfLine(wall[end]), MARGIN).find((candidate) => isAtColumn(wall[end], candidate));
      if (!column || !isFreeEnd(wall, end, index)) continue;
      const reach = column.size + 0.2;
      // A meeting may lie half a thickness past the other wall's end, so the search goes that much
      // beyond the reach.
      const around = index.near(reach + index.thickest / 2, wall[end]);
      wall[end] = nextAxis(wall, end, around, reach) ?? wall[end];
      // Has to follow the move, so that later ends are tested against the wall's new place.
      index.moved(wall);
    }
  }
  return walls;
}

const isAtColumn = (p: Point, { ring }: Column): boolean => pointInPolygon(p, ring) || distToRing(p, ring) <= MARGIN;

/** Where the wall, run on, first meets another wall's axis. */
function nextAxis(wall: WallAxis, end: WallEnd, walls: readonly WallAxis[], reach: number): Point | null {
  const outward = outwardAt(wall, end);
  const angle = wallAngle(wall);
  let nearest = reach;
  let meeting: Point | null = null;
  for (const other of walls) {
    if (other === wall || angleDiff(angle, wallAngle(other)) < Math.PI / 6) continue;
    const point = lineIntersect(wall.start, wall.end, other.start, other.end);
    if (!point) continue;
    const ahead = dot(sub(point, wall[end]), outward);
    // An axis within 1 cm of the end is no target, and of two equally far the first stays.
    if (ahead <= 0.01 || ahead > nearest || (meeting && ahead === nearest)) continue;
    const position = projParam(other.start, other.end, point);
    // At a corner the axes cross beyond the wall's end: one 4 m long and 0.2 m thick can be met
    // from -0.1 to 4.1.
    if (position < -other.thickness / 2 || position > wallLength(other) + other.thickness / 2) continue;
    nearest = ahead;
    meeting = point;
  }
  return meeting;
}
