import { bboxOfPoints, bboxSize } from "../../geometry/box";
import { angleDiff, distPointSeg, lineIntersect, lineSignedDist, projParam } from "../../geometry/segment";
import { dist, dot, norm, type Point, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { symbolStretch } from "../openings/symbolCover";
import type { DoorArc } from "../plan/types";
import type { CoveredTest, WallGap } from "./bridgeGaps";
import { along, isNear, midpoint, wallAngle, wallLength } from "./measures";
import type { WallAxis } from "./wallAxis";
import { endTouches, outwardAt, type WallEnd } from "./wallEnds";
import { WallIndex } from "./wallIndex";

/** What in the drawing speaks for a doorway. */
export interface DoorwayEvidence {
  doorArcs: readonly DoorArc[];
  /** The points of each opening symbol. */
  openings: readonly (readonly Point[])[];
  /** Whether the drawing has wall at a point. Shows the nib between a corner and a door, too short for a wall. */
  inBody?: (p: Point) => boolean;
  /** Whether a column stands at a point. Walls end at columns in the open, too: a door must show there. */
  inColumn?: (p: Point) => boolean;
  /** Whether symbols fill the way between two points: beside a corner, too, a window may be wider than a door. */
  isCovered?: CoveredTest;
}

/** Metres from a wall's end to the face of the next wall. */
const DOORWAY = {
  minGap: 0.45,
  maxGap: 1.6,
  /** Where symbols cover it. */
  coveredGap: 7,
  /** Without any sign of a door. */
  blindGap: 1,
};

/** The way from where a wall stops, across a doorway, to the wall beyond. */
interface Doorway {
  other: WallAxis;
  /** On the axis of the wall beyond. */
  meeting: Point;
  /** Metres to that axis, and to the near face. */
  toAxis: number;
  toFace: number;
}

/**
 * Runs a wall that stops short of the next wall across a doorway (a door beside a corner, the mouth of a corridor) to
 * that wall, with a gap where the doorway is, so that the room closes. `added` counts the ends moved.
 */
export function bridgeToWalls(
  inputWalls: readonly WallAxis[],
  inputGaps: readonly WallGap[],
  evidence: DoorwayEvidence,
  options: Partial<typeof DOORWAY> = {},
): { walls: WallAxis[]; gaps: WallGap[]; added: number } {
  const limits = { ...DOORWAY, ...options };
  const walls = inputWalls.map((wall) => ({ ...wall }));
  const gaps = inputGaps.map((gap) => ({ ...gap }));
  const index = new WallIndex(walls);
  const ends = walls.flatMap((wall, wallIndex) => (["start", "end"] as const).map((end) => ({ wall, wallIndex, end })));
  const closeDoorways = (search: Search): number => {
    let moved = 0;
    for (const side of ends) {
      const doorway = findDoorway(side.wall, side.end, search);
      if (!doorway) continue;
      const { meeting, toAxis, toFace } = doorway;
      const nib = dist(meeting, side.wall[side.end]) - toAxis;
      gaps.push(runOnOver(side, meeting, { nib, width: toFace }, gaps));
      index.moved(side.wall);
      moved++;
    }
    return moved;
  };
  const search = { index, evidence, limits, looksLikeDoor: doorTest(evidence) };
  let added = closeDoorways(search);
  // A wall may have to reach a corner before the next one can meet it there. Now only signs count.
  const again = { ...search, limits: { ...limits, blindGap: 0 } };
  for (let moved = added; moved > 0; added += moved) moved = closeDoorways(again);
  return { walls, gaps, added };
}

/**
 * Runs a wall's end on to a point, over an opening that begins `nib` metres from the end: returns its gap, and moves
 * along those that the wall has already.
 */
export function runOnOver(
  { wall, wallIndex, end }: { wall: WallAxis; wallIndex: number; end: WallEnd },
  to: Point,
  { nib, width }: { nib: number; width: number },
  gaps: readonly WallGap[],
): WallGap {
  const center = along(wall[end], outwardAt(wall, end), nib + width / 2);
  const length = wallLength(wall);
  const lengthened = dist(to, wall[end]);
  wall[end] = to;
  if (end === "end") return { wallIndex, offset: length + nib, width, center };
  for (const gap of gaps) if (gap.wallIndex === wallIndex) gap.offset += lengthened;
  return { wallIndex, offset: lengthened - nib - width, width, center };
}

interface Search {
  index: WallIndex<WallAxis>;
  evidence: DoorwayEvidence;
  limits: typeof DOORWAY;
  looksLikeDoor: DoorTest;
}

function findDoorway(wall: WallAxis, end: WallEnd, search: Search): Doorway | null {
  const { index, evidence, limits, looksLikeDoor } = search;
  const outward = outwardAt(wall, end);
  const thickest = wall.thickness + index.thickest;
  const othersWithin = (reach: number, p: Point) => index.near(reach, p).filter((other) => other !== wall);
  if (evidence.inColumn && meetsInColumn(wall[end], outward, othersWithin, evidence.inColumn)) return null;
  const from = freeTip(wall, end, index, evidence.inBody);
  if (!from) return null;
  const maxGap = evidence.isCovered ? limits.coveredGap : limits.maxGap;
  const others = othersWithin(maxGap + thickest, from);
  const doorway = nextWall(wall, from, outward, others, limits.minGap, maxGap);
  if (!doorway) return null;
  const { other, toFace } = doorway;
  const to = along(from, outward, toFace);
  const center = midpoint(from, to);
  if (toFace > limits.maxGap && !evidence.isCovered?.(from, to)) return null;
  if (others.some((third) => third !== other && isNear(center, third, third.thickness / 2 + 0.02))) return null;
  const needsSign =
    clearWidth(from, outward, toFace, evidence.inBody) > limits.blindGap ||
    evidence.inColumn?.(along(from, outward, -0.03));
  const isDoor = !needsSign || looksLikeDoor(from, to, wall.thickness);
  return isDoor ? doorway : null;
}

/** How far it is to the wall beyond, or to a nib that stands before it. */
function clearWidth(from: Point, outward: Point, toFace: number, inBody: DoorwayEvidence["inBody"]): number {
  let width = toFace;
  while (inBody && toFace - width < MAX_NIB && inBody(along(from, outward, width - NIB_STEP))) width -= NIB_STEP;
  return width;
}

/** Whether the column that a wall was run through stands on another wall. */
function meetsInColumn(
  from: Point,
  outward: Point,
  othersWithin: (reach: number, p: Point) => WallAxis[],
  inColumn: (p: Point) => boolean,
): boolean {
  for (let back = 0.05; inColumn(along(from, outward, -back)); back += 0.05) {
    const p = along(from, outward, -back);
    if (othersWithin(0.05, p).some((other) => isNear(p, other, 0.05))) return true;
  }
  return false;
}

/** Where a wall stops in the open; null when it ends at another wall. */
export function freeTip(
  wall: WallAxis,
  end: WallEnd,
  index: WallIndex<WallAxis>,
  inBody?: (p: Point) => boolean,
): Point | null {
  const connected = index
    .near((wall.thickness + index.thickest) / 2 + 0.05, wall[end])
    .filter((other) => other !== wall && endTouches(wall, end, other, 0.05));
  if (connected.length === 0) return wall[end];
  if (!inBody) return null;
  const outward = outwardAt(wall, end);
  let nib = 0;
  while (nib < MAX_NIB && inBody(along(wall[end], outward, nib + NIB_STEP))) nib += NIB_STEP;
  const tip = along(wall[end], outward, nib);
  const isBeyond = (other: WallAxis) =>
    Math.abs(lineSignedDist(other.start, other.end, tip)) > other.thickness / 2 + 0.03;
  return nib < MAX_NIB && connected.every(isBeyond) ? tip : null;
}

/** Metres beyond a wall's end, across the wall that it meets. */
const MAX_NIB = 0.5;
const NIB_STEP = 0.02;

/** The wall across the line ahead whose face is nearest. */
function nextWall(
  wall: WallAxis,
  from: Point,
  outward: Point,
  others: readonly WallAxis[],
  minGap: number,
  maxGap: number,
): Doorway | null {
  const angle = wallAngle(wall);
  let nearest: Doorway | null = null;
  for (const other of others) {
    if (!isNear(from, other, maxGap + wall.thickness + other.thickness)) continue;
    if (angleDiff(angle, wallAngle(other)) < Math.PI / 6) continue;
    const meeting = lineIntersect(wall.start, wall.end, other.start, other.end);
    if (!meeting) continue;
    const toAxis = dot(sub(meeting, from), outward);
    const toFace = toAxis - other.thickness / 2;
    if (toAxis <= 0 || toFace < minGap || toFace > maxGap || (nearest && toFace >= nearest.toFace)) continue;
    const position = projParam(other.start, other.end, meeting);
    // At a corner the axes cross half a wall beyond the faces' end.
    const beyond = Math.max(other.thickness, wall.thickness) / 2 + 0.02;
    if (position < -beyond || position > wallLength(other) + beyond) continue;
    nearest = { other, meeting, toAxis, toFace };
  }
  return nearest;
}

type DoorTest = (from: Point, to: Point, thickness: number) => boolean;

/** Tells a doorway by a swing hinged on the stretch with a leaf as long as it, or by an opening symbol in it. */
export function doorTest({ doorArcs, openings }: DoorwayEvidence): DoorTest {
  const arcsNear = findByPlace(doorArcs, ({ center }) => boxOfLine(center));
  const openingsNear = findByPlace(openings, bboxOfPoints);
  return (from, to, thickness) => {
    const width = dist(from, to);
    const stretch = boxOfLine(from, to);
    const beside = thickness / 2 + 0.1;
    const direction = norm(sub(to, from));
    const fills = (points: readonly Point[]) => {
      const [start, end] = symbolStretch(points, from, direction, width, beside) ?? [0, 0];
      return end - start > width / 2;
    };
    // An open leaf without its swing.
    const isLeaf = (points: readonly Point[]) =>
      Math.abs(longestSide(points) - width) < 0.25 && points.some((p) => distPointSeg(p, from, to) <= beside);
    return (
      arcsNear(stretch, 0.3).some(
        (arc) =>
          distPointSeg(arc.center, from, to) <= 0.3 && Math.abs(arc.radius - width) < 0.25 && swingsOver(arc, from, to),
      ) || openingsNear(stretch, beside).some((points) => fills(points) || isLeaf(points))
    );
  };
}

function longestSide(points: readonly Point[]): number {
  const box = bboxOfPoints(points);
  return box ? Math.max(...bboxSize(box)) : 0;
}

/** Not the door round the corner, which is hinged beside the stretch but closes another one. */
function swingsOver({ center, mid }: DoorArc, from: Point, to: Point): boolean {
  const [near, far] = dist(center, from) <= dist(center, to) ? [from, to] : [to, from];
  return dot(sub(mid, center), sub(far, near)) >= 0;
}
