import { pointInPolygon } from "../../geometry/polygon";
import { angleDiff, lineIntersect, projParam } from "../../geometry/segment";
import { dist, dot, type Point, sub } from "../../geometry/vector";
import { NARROWEST_OPENING, WIDEST_OPENING } from "../plan/openingWidths";
import type { WallGap } from "./bridgeGaps";
import { type DoorTest, type DoorwayEvidence, doorTest } from "./doorSigns";
import { along, isNear, midpoint, wallAngle, wallLength } from "./measures";
import { freeTip, MAX_NIB, NIB_STEP, runOnOver } from "./openEnds";
import { grown, type WallAxis, wallPolygon } from "./wallAxis";
import { outwardAt, type WallEnd } from "./wallEnds";
import { WallIndex } from "./wallIndex";

/** Metres from a wall's end to the face of the next wall. */
const DOORWAY = {
  minGap: NARROWEST_OPENING,
  maxGap: 1.6,
  /** Where symbols cover it. */
  coveredGap: WIDEST_OPENING,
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
  // A wall that only ends at the doorway leaves it open.
  if (others.some((third) => third !== other && pointInPolygon(center, wallPolygon(grown(third, 0.02))))) return null;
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
