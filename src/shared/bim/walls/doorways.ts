import { angleDiff, distPointSeg, lineIntersect, projParam } from "../../geometry/segment";
import { dist, dot, type Point, sub } from "../../geometry/vector";
import type { DoorArc } from "../plan/types";
import type { WallGap } from "./bridgeGaps";
import { outwardAt, type WallEnd } from "./freeEnds";
import { along, distToWall, midpoint, wallAngle, wallLength } from "./measures";
import type { WallAxis } from "./wallAxis";

/** What in the drawing speaks for a doorway. */
export interface DoorwayEvidence {
  doorArcs: readonly DoorArc[];
  /** The points of each opening symbol. */
  openings: readonly (readonly Point[])[];
}

/** Metres from a wall's end to the face of the next wall. */
const DOORWAY = {
  minGap: 0.45,
  maxGap: 1.6,
  /** Without any sign of a door. */
  blindGap: 1,
};

/** The way from a wall's end, across a doorway, to the wall beyond. */
interface Doorway {
  other: WallAxis;
  /** On the axis of the wall beyond. */
  meeting: Point;
  /** From the wall's end to that axis, and to the near face. */
  toAxis: number;
  toFace: number;
  /** The middle of the opening. */
  center: Point;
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
  let added = 0;
  walls.forEach((wall, wallIndex) => {
    const others = walls.filter((other) => other !== wall);
    for (const end of ["start", "end"] as const) {
      const doorway = findDoorway(wall, end, others, evidence, limits);
      if (!doorway) continue;
      const { meeting, toAxis, toFace, center } = doorway;
      if (end === "start") {
        for (const gap of gaps) if (gap.wallIndex === wallIndex) gap.offset += toAxis;
      }
      const offset = end === "start" ? toAxis - toFace : wallLength(wall);
      gaps.push({ wallIndex, offset, width: toFace, center });
      wall[end] = meeting;
      added++;
    }
  });
  return { walls, gaps, added };
}

function findDoorway(
  wall: WallAxis,
  end: WallEnd,
  others: readonly WallAxis[],
  evidence: DoorwayEvidence,
  limits: typeof DOORWAY,
): Doorway | null {
  const from = wall[end];
  const isConnected = others.some((other) => distToWall(from, other) <= (other.thickness + wall.thickness) / 2 + 0.05);
  if (isConnected) return null;
  const outward = outwardAt(wall, end);
  const doorway = nextWall(wall, from, outward, others, limits);
  if (!doorway) return null;
  const { other, center, toFace } = doorway;
  if (others.some((third) => third !== other && distToWall(center, third) <= third.thickness / 2 + 0.02)) return null;
  const isDoor =
    toFace <= limits.blindGap || looksLikeDoor(from, along(from, outward, toFace), wall.thickness, evidence);
  return isDoor ? doorway : null;
}

/** The wall across the line ahead whose face is nearest. */
function nextWall(
  wall: WallAxis,
  from: Point,
  outward: Point,
  others: readonly WallAxis[],
  { minGap, maxGap }: typeof DOORWAY,
): Doorway | null {
  const angle = wallAngle(wall);
  let nearest: Doorway | null = null;
  for (const other of others) {
    if (angleDiff(angle, wallAngle(other)) < Math.PI / 6) continue;
    const meeting = lineIntersect(wall.start, wall.end, other.start, other.end);
    if (!meeting) continue;
    const toAxis = dot(sub(meeting, from), outward);
    const toFace = toAxis - other.thickness / 2;
    if (toAxis <= 0 || toFace < minGap || toFace > maxGap || (nearest && toFace >= nearest.toFace)) continue;
    const position = projParam(other.start, other.end, meeting);
    if (position < -other.thickness / 2 || position > wallLength(other) + other.thickness / 2) continue;
    nearest = { other, meeting, toAxis, toFace, center: along(from, outward, toFace / 2) };
  }
  return nearest;
}

/** A swing hinged on the stretch with a leaf as long as it, or an opening symbol in it. */
function looksLikeDoor(from: Point, to: Point, thickness: number, { doorArcs, openings }: DoorwayEvidence): boolean {
  const width = dist(from, to);
  const center = midpoint(from, to);
  return (
    doorArcs.some((arc) => distPointSeg(arc.center, from, to) <= 0.3 && Math.abs(arc.radius - width) < 0.25) ||
    openings.some((points) =>
      points.some((p) => dist(p, center) <= width / 2 + 0.1 && distPointSeg(p, from, to) <= thickness / 2 + 0.1),
    )
  );
}
