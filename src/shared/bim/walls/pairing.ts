import { angleDiff, segAngle } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { BoxIndex, boxOfLine } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { along, type Stretch, unionIds } from "./measures";
import { mergeCollinearSegments } from "./mergeSegments";
import { mergeWalls } from "./mergeWalls";
import type { WallAxis } from "./wallAxis";

export interface WallOptions {
  /** Metres between the two faces. */
  minThickness: number;
  maxThickness: number;
  /** Metres over which the faces run side by side. */
  minOverlap: number;
  /** Radians. */
  angleTol: number;
  /** Asked for every possible axis. */
  accept?: (start: Point, end: Point, thickness: number) => boolean;
}

export const DEFAULT_WALL_OPTIONS: Readonly<WallOptions> = {
  minThickness: 0.04,
  maxThickness: 0.75,
  minOverlap: 0.12,
  angleTol: (2 * Math.PI) / 180,
};

/** A wall face, with the stretches of it that walls already use. */
interface Face {
  a: Point;
  b: Point;
  ids: number[];
  angle: number;
  length: number;
  direction: Point;
  /** From its first point. */
  claimed: Stretch[];
}

interface Candidate {
  face: Face;
  partner: Face;
  onFace: Stretch;
  onPartner: Stretch;
  start: Point;
  end: Point;
  thickness: number;
}

/**
 * Finds the walls whose two faces are drawn as parallel lines. `coverage` is the share of the lines that found their
 * other face; a line that serves walls on both its sides counts for each.
 */
export function pairWalls(
  segments: readonly PlanSegment[],
  partition: boolean,
  options: WallOptions = DEFAULT_WALL_OPTIONS,
): { walls: WallAxis[]; coverage: number } {
  const faces = mergeCollinearSegments(segments)
    .map(toFace)
    .filter((face) => face.length > 0.03);
  const walls: WallAxis[] = [];
  for (const { face, partner, onFace, onPartner, start, end, thickness } of findCandidates(faces, options)) {
    if (claimedShare(face, onFace) > HALF || claimedShare(partner, onPartner) > HALF) continue;
    face.claimed.push(onFace);
    partner.claimed.push(onPartner);
    walls.push({ start, end, thickness, ids: unionIds(face.ids, partner.ids), partition, startExt: 0, endExt: 0 });
  }
  return { walls: mergeWalls(walls), coverage: coverageOf(faces) };
}

/** With room for rounding: half claimed is still free enough. */
const HALF = 0.5 + 1e-9;

/** The thinnest pairs first: a wall's own two faces lie closer than the faces of two walls. Then the longest. */
function findCandidates(faces: readonly Face[], options: WallOptions): Candidate[] {
  const boxes = faces.map(({ a, b }) => boxOfLine(a, b));
  const index = new BoxIndex(boxes, 2 * options.maxThickness);
  const candidates: Candidate[] = [];
  faces.forEach((face, i) => {
    for (const j of index.near(boxes[i])) {
      const candidate = j > i ? pairFaces(face, faces[j], options) : null;
      if (candidate) candidates.push(candidate);
    }
  });
  // Rounding noise must not decide between equally thick pairs.
  const micrometres = ({ thickness }: Candidate) => Math.round(thickness * 1e6);
  const overlap = ({ onFace }: Candidate) => onFace[1] - onFace[0];
  return candidates.sort((a, b) => micrometres(a) - micrometres(b) || overlap(b) - overlap(a));
}

function pairFaces(face: Face, partner: Face, options: WallOptions): Candidate | null {
  if (angleDiff(face.angle, partner.angle) > options.angleTol) return null;
  const offsetA = offsetFrom(face, partner.a);
  const offsetB = offsetFrom(face, partner.b);
  if (Math.abs(offsetA - offsetB) > 0.02 + Math.tan(options.angleTol) * partner.length) return null;
  const offset = (offsetA + offsetB) / 2;
  const thickness = Math.abs(offset);
  if (thickness < options.minThickness || thickness > options.maxThickness) return null;

  const positionA = positionOn(face, partner.a);
  const positionB = positionOn(face, partner.b);
  const from = Math.max(0, Math.min(positionA, positionB));
  const to = Math.min(face.length, Math.max(positionA, positionB));
  if (to - from < options.minOverlap) return null;

  const fromPoint = along(face.a, face.direction, from);
  const toPoint = along(face.a, face.direction, to);
  const toLeft: Point = [-face.direction[1], face.direction[0]];
  const start = along(fromPoint, toLeft, offset / 2);
  const end = along(toPoint, toLeft, offset / 2);
  if (options.accept && !options.accept(start, end, thickness)) return null;
  const onPartner = [positionOn(partner, fromPoint), positionOn(partner, toPoint)].sort((a, b) => a - b) as Stretch;
  return { face, partner, onFace: [from, to], onPartner, start, end, thickness };
}

function toFace({ a, b, ids }: PlanSegment): Face {
  const length = dist(a, b);
  const direction: Point = length > 0 ? [(b[0] - a[0]) / length, (b[1] - a[1]) / length] : [0, 0];
  return { a, b, ids, angle: segAngle({ a, b }), length, direction, claimed: [] };
}

/** Positive to the left of the face's direction. */
const offsetFrom = ({ a, direction }: Face, p: Point): number =>
  direction[0] * (p[1] - a[1]) - direction[1] * (p[0] - a[0]);

const positionOn = ({ a, direction }: Face, p: Point): number =>
  direction[0] * (p[0] - a[0]) + direction[1] * (p[1] - a[1]);

function claimedShare(face: Face, [from, to]: Stretch): number {
  if (to - from <= 1e-9) return 1;
  let claimed = 0;
  for (const stretch of face.claimed) {
    claimed += Math.max(0, Math.min(to, stretch[1]) - Math.max(from, stretch[0]));
  }
  return claimed / (to - from);
}

function coverageOf(faces: readonly Face[]): number {
  let covered = 0;
  let total = 0;
  for (const face of faces) {
    covered += face.length * claimedShare(face, [0, face.length]);
    total += face.length;
  }
  return total > 0 ? covered / total : 0;
}

/** Walls drawn as single lines: every line is an axis. */
export const centerlineWalls = (segments: readonly PlanSegment[], thickness: number, partition: boolean): WallAxis[] =>
  mergeCollinearSegments(segments)
    .filter(({ a, b }) => dist(a, b) > 0.1)
    .map(({ a, b, ids }) => ({ start: a, end: b, thickness, ids, partition, startExt: 0, endExt: 0 }));
