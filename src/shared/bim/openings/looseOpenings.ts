import type { BBox } from "../../geometry/box";
import { angleDiff, lineIntersect, lineSignedDist, segAngle } from "../../geometry/segment";
import { cross, dist, dot, type Point, perp, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { segSegIntersect } from "../geometry/planarFaces";
import { onPlanLayers } from "../plan/layerFilter";
import { WIDEST_OPENING } from "../plan/openingWidths";
import type { DoorArc, OpeningCluster, PlanCollection, PlanSegment } from "../plan/types";
import { along, midpoint, offsetsFrom, type Stretch, wallAngle, wallLength, widestOffset } from "../walls/measures";
import { unionLength } from "../walls/symbolCover";
import type { WallAxis } from "../walls/wallAxis";
import { outwardAt, touches, type WallEnd } from "../walls/wallEnds";
import { WallIndex } from "../walls/wallIndex";

/** Outlines, construction lines. */
const NO_OPENINGS = /perigr|περιγρ|constr|κατασκ/i;

/** Metres from a jamb. */
const JAMB_REACH = 0.45;

/** Near a jamb, and in the wall: the door beside a window may be hinged in the corner between them. */
const isHingedAt = ({ center }: DoorArc, { wall, from, to }: Gap): boolean =>
  Math.min(dist(center, from), dist(center, to)) <= JAMB_REACH &&
  Math.abs(lineSignedDist(wall.start, wall.end, center)) <= wall.thickness / 2 + 0.05;

/** Where a wall stops, up to the wall beyond. */
interface Gap {
  wall: WallAxis;
  beyond: WallAxis;
  from: Point;
  to: Point;
  /** From the wall's end on. */
  direction: Point;
  width: number;
  /** How far a line may run on into the wall beyond. */
  depthBeyond: number;
}

/** A gap with frame and glazing lines in it. */
interface Glazed extends Gap {
  sourceIds: number[];
}

/**
 * Finds openings on layers that nobody gave a role: where a wall is interrupted and loose lines run along it from jamb
 * to jamb, and door swings hinged at a wall's end. Furniture and stairs never lie like that.
 */
export function looseOpenings(
  walls: readonly WallAxis[],
  { looseSegments, looseArcs }: Pick<PlanCollection, "looseSegments" | "looseArcs">,
): { clusters: OpeningCluster[]; arcs: DoorArc[] } {
  const index = new WallIndex(walls);
  const arcs = looseArcs.filter((arc) =>
    index.near(index.thickest / 2 + 0.3 + arc.radius, arc.center).some((wall) => isDoorAt(arc, wall)),
  );
  const arcsNear = findByPlace(arcs, ({ center }) => boxOfLine(center));
  const glazed = glazedGaps(index, looseSegments);
  const blockers = [...walls.map(({ start, end }) => ({ from: start, to: end })), ...glazed];
  const blockersNear = findByPlace(blockers, boxOfBlocker);
  const clusters = glazed.flatMap((gap): OpeningCluster[] => {
    const swings = arcsNear(boxOfLine(gap.from, gap.to), JAMB_REACH).filter((arc) => isHingedAt(arc, gap));
    const isOutside = facesOut(gap, blockersNear);
    if (swings.length === 0 && !isOutside && gap.width > 2.5) return [];
    return [
      {
        kind: swings.length > 0 || !isOutside ? "door" : "window",
        points: [gap.from, gap.to],
        arcRadii: swings.map((arc) => arc.radius),
        segLengths: [gap.width],
        sourceIds: gap.sourceIds,
        blockName: "loose",
      },
    ];
  });
  return { clusters, arcs };
}

/** Hinged at the wall's end, or so that the leaf closes on it: what carries the hinge may be too short for a wall. */
function isDoorAt({ center, radius }: DoorArc, wall: WallAxis): boolean {
  return (["start", "end"] as const).some((end) => {
    if (dist(center, wall[end]) <= wall.thickness / 2 + 0.3) return true;
    const offset = sub(center, wall[end]);
    const outward = outwardAt(wall, end);
    const isInLine = Math.abs(cross(outward, offset)) <= wall.thickness / 2 + 0.1;
    return isInLine && Math.abs(dot(outward, offset) - radius) <= 0.15;
  });
}

function glazedGaps(index: WallIndex<WallAxis>, loose: readonly PlanSegment[]): Glazed[] {
  const lines = loose.filter(onPlanLayers(NO_OPENINGS)).filter(({ a, b }) => dist(a, b) >= 0.12);
  const linesNear = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  const found: Glazed[] = [];
  for (const wall of index.walls) {
    if (wallLength(wall) < 0.15) continue;
    for (const end of ["start", "end"] as const) {
      const gap = gapAt(wall, end, index);
      if (!gap || isLonePost(wall, gap.beyond, index) || isLonePost(gap.beyond, wall, index)) continue;
      // Two walls share one opening at most, whichever of them comes first.
      if (found.some((other) => joinsSameWalls(other, gap))) continue;
      const near = linesNear(boxOfLine(gap.from, gap.to), bandOf(wall, gap.beyond));
      const inGap = near.flatMap((line) => lineInGap(line, gap) ?? []);
      if (!fillsGap(inGap, gap.width)) continue;
      found.push({ ...gap, sourceIds: [...new Set(inGap.flatMap((line) => line.ids))] });
    }
  }
  return found;
}

const joinsSameWalls = (a: Gap, b: Gap): boolean =>
  (a.wall === b.wall && a.beyond === b.beyond) || (a.wall === b.beyond && a.beyond === b.wall);

/** From a wall's end to the first wall beyond it: one that goes on in line, or one across. */
function gapAt(wall: WallAxis, end: WallEnd, index: WallIndex<WallAxis>): Gap | null {
  const angle = wallAngle(wall);
  const direction = outwardAt(wall, end);
  let width = WIDEST_OPENING;
  let beyond: WallAxis | null = null;
  let depthBeyond = 0;
  for (const other of index.near(WIDEST_OPENING + 2 * index.thickest + 0.2, wall[end])) {
    if (other === wall) continue;
    const between = angleDiff(angle, wallAngle(other));
    const isAcross = between > 1.2;
    if (!isAcross && between > 0.035) continue;
    const distance = isAcross
      ? distanceAcross(wall, end, direction, other)
      : distanceInLine(wall, end, direction, other);
    // What lies wholly behind the end is a wall that meets this one beside the jamb.
    const isBehind = distance !== null && distance < (isAcross ? 0.03 - other.thickness : -0.05);
    if (distance === null || isBehind || distance > width || (beyond && distance === width)) continue;
    // The wall doesn't stop here: it meets a corner, or goes on.
    if (distance <= 0.3) return null;
    width = distance;
    beyond = other;
    depthBeyond = isAcross ? other.thickness : wallLength(other);
  }
  if (!beyond) return null;
  return { wall, beyond, from: wall[end], to: along(wall[end], direction, width), direction, width, depthBeyond };
}

/** Metres to the next wall of the same line; null when it belongs to another one. */
function distanceInLine(wall: WallAxis, end: WallEnd, direction: Point, next: WallAxis): number | null {
  if (Math.abs(next.thickness - wall.thickness) > 0.12) return null;
  const offset = widestOffset(wall, next);
  const distance = Math.min(dot(sub(next.start, wall[end]), direction), dot(sub(next.end, wall[end]), direction));
  const isBeside = offset > Math.max(wall.thickness, next.thickness) + 0.15;
  return offset > 0.1 && (isBeside || distance > 2) ? null : distance;
}

/** Metres to the near face of a wall across; null when it stands wholly beside the line. */
function distanceAcross(wall: WallAxis, end: WallEnd, direction: Point, across: WallAxis): number | null {
  const [a, b] = offsetsFrom(wall, across);
  // At a corner its axis ends at the wall's face.
  const isBeside = a * b > 0 && Math.min(Math.abs(a), Math.abs(b)) > (wall.thickness + across.thickness) / 2 + 0.05;
  const crossing = isBeside ? null : lineIntersect(wall.start, wall.end, across.start, across.end);
  return crossing && dot(sub(crossing, wall[end]), direction) - across.thickness / 2;
}

/** A short piece with no third wall around is a post of the other, not the jamb of an opening. */
const isLonePost = (post: WallAxis, partner: WallAxis, index: WallIndex<WallAxis>): boolean =>
  wallLength(post) < 0.6 &&
  !index
    .near(index.thickest + 0.6, post.start, post.end)
    .some((third) => third !== post && third !== partner && touches(post, third, 0.6));

interface LineInGap {
  stretch: Stretch;
  /** Metres to the left of the wall's line. */
  offset: number;
  ids: number[];
}

const bandOf = (a: WallAxis, b: WallAxis): number => Math.max(a.thickness, b.thickness) / 2 + 0.08;

/** The line's part in the gap, if it runs along the wall inside it and hardly beyond the walls on both sides. */
function lineInGap(
  { a, b, ids, dashed }: PlanSegment,
  { wall, beyond, from, direction, width, depthBeyond }: Gap,
): LineInGap | null {
  if (angleDiff(segAngle({ a, b }), wallAngle(wall)) > 0.06) return null;
  const offsets = [cross(direction, sub(a, from)), cross(direction, sub(b, from))];
  if (Math.max(...offsets.map(Math.abs)) > bandOf(wall, beyond)) return null;
  const ends = [dot(sub(a, from), direction), dot(sub(b, from), direction)];
  const first = Math.min(...ends);
  const last = Math.max(...ends);
  if (last <= 0.02 || first >= width - 0.02) return null;
  // A gate that opens upwards is dashed, too, but only a wire runs on in the walls.
  const [before, after] = dashed ? [0, 0] : [wallLength(wall), depthBeyond];
  if (first < -(before + 0.35) || last > width + after + 0.35) return null;
  return { stretch: [Math.max(0, first), Math.min(width, last)], offset: (offsets[0] + offsets[1]) / 2, ids };
}

/** From jamb to jamb, and at least two lines side by side: frame and glazing, or the two lines of a sill. */
function fillsGap(lines: readonly LineInGap[], width: number): boolean {
  if (unionLength(lines.map((line) => line.stretch)) < 0.6 * width) return false;
  const sideBySide = new Map<number, Stretch[]>();
  for (const { offset, stretch } of lines) {
    const track = Math.round(offset / 0.02);
    sideBySide.set(track, [...(sideBySide.get(track) ?? []), stretch]);
  }
  return [...sideBySide.values()].filter((stretches) => unionLength(stretches) >= 0.5 * width).length >= 2;
}

type Blocker = Pick<Glazed, "from" | "to">;

/** Metres that one looks out. */
const VIEW = 40;
/** Share of its length by which a wall blocks the view beyond its ends. */
const BEYOND_ENDS = 0.02;

/** With what it blocks beyond its ends. */
function boxOfBlocker({ from, to }: Blocker): BBox {
  const beyond = (a: Point, b: Point): Point => [
    b[0] + (b[0] - a[0]) * BEYOND_ENDS,
    b[1] + (b[1] - a[1]) * BEYOND_ENDS,
  ];
  return boxOfLine(beyond(to, from), beyond(from, to));
}

/** Whether one can look out from the middle of the gap, to either side, without meeting a wall or another opening. */
function facesOut(gap: Glazed, blockersNear: (area: BBox) => Blocker[]): boolean {
  const middle = midpoint(gap.from, gap.to);
  const toLeft = perp(gap.direction);
  const view = boxOfLine(along(middle, toLeft, -VIEW), along(middle, toLeft, VIEW));
  let left = true;
  let right = true;
  for (const blocker of blockersNear(view)) {
    if (blocker === gap) continue;
    const hit = segSegIntersect(middle, along(middle, toLeft, 1), blocker.from, blocker.to);
    if (!hit || hit.u < -BEYOND_ENDS || hit.u > 1 + BEYOND_ENDS) continue;
    if (hit.t > 0.3 && hit.t < VIEW) left = false;
    if (hit.t < -0.3 && hit.t > -VIEW) right = false;
  }
  return left || right;
}
