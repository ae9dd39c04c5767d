import { bboxOfPoints } from "../geometry/box";
import { pointInPolygon, type Ring } from "../geometry/polygon";
import { distPointSeg, type Segment } from "../geometry/segment";
import { dist, type Point, round } from "../geometry/vector";
import { boxOfLine, type Finder, findByPlace } from "./geometry/boxIndex";
import type { BimModel, Wall } from "./model";
import { spanOf } from "./openings/openingPlace";
import type { PlanInput } from "./params";
import { collect } from "./plan/collect";
import { midpoint, pointBetween } from "./walls/measures";
import { grown, type WallAxis, wallPolygon } from "./walls/wallAxis";

/** Where a storey's walls and the wall lines of its drawing part ways. Metres; shares from 0 to 1. */
export interface PlanDiff {
  /** Drawn wall lines without a wall, longest first. */
  uncovered: UncoveredPiece[];
  /** Walls without enough drawn lines; `support` is the share of the wall that has them. */
  unsupported: { wallId: string; support: number }[];
  /** Share of the drawn length that has walls. */
  coverage: number;
  /** Share of the walls that have drawn lines. */
  supported: number;
  totalDrawingLength: number;
  uncoveredLength: number;
}

export interface UncoveredPiece extends Segment {
  length: number;
}

/** Shorter pieces of a line without a wall are not worth a mark. */
const MIN_UNCOVERED = 0.15;
const MIN_SUPPORT = 0.4;

/** Compares a floor's drawing with the walls that the model has on a storey. */
export function planDiff(
  plan: PlanInput,
  model: BimModel,
  storey: number,
  { tol = 0.04, step = 0.1 }: { tol?: number; step?: number } = {},
): PlanDiff {
  const { wallSegments, partitionSegments } = collect(plan.dxf, plan.interp, {
    offset: plan.offset,
    rotationDeg: plan.rotationDeg,
  });
  const drawn = [...wallSegments, ...partitionSegments];
  const walls = model.walls.filter((wall) => wall.storey === storey);

  const solids = walls.map((wall) => wallPolygon(grown(wallAxisLike(wall), tol)));
  const solidsNear = findByPlace(solids, bboxOfPoints);
  const drawnNear = findByPlace(drawn, ({ a, b }) => boxOfLine(a, b));
  const lines = drawn.filter(({ a, b }) => dist(a, b) >= 0.05);
  const isAtOpening = openingTest(model, walls);
  const uncovered = lines
    .flatMap((line) => uncoveredPieces(line, solidsNear, step))
    .filter((piece) => !isAtOpening(piece));
  const supports = walls.map((wall) => ({ wallId: wall.id, support: supportOf(wall, drawnNear, tol) }));
  const unsupported = supports.filter(({ support }) => support < MIN_SUPPORT);

  const total = totalLength(lines);
  const missing = totalLength(uncovered);
  return {
    uncovered: uncovered
      .map(({ a, b }) => ({ a, b, length: round(dist(a, b), 2) }))
      .sort((p, q) => q.length - p.length),
    unsupported: unsupported.map(({ wallId, support }) => ({ wallId, support: round(support, 2) })),
    coverage: total > 0 ? round(1 - missing / total, 3) : 1,
    supported: walls.length > 0 ? round(1 - unsupported.length / walls.length, 3) : 1,
    totalDrawingLength: round(total, 2),
    uncoveredLength: round(missing, 2),
  };
}

/** A wall of the model as the plan's passes know it. */
export const wallAxisLike = (wall: Wall): WallAxis => ({
  start: wall.start,
  end: wall.end,
  thickness: wall.thickness,
  ids: wall.sourceIds,
  partition: wall.isPartition,
  startExt: wall.startExt,
  endExt: wall.endExt,
});

/** The stretches of a line between samples that lie in no wall. */
function uncoveredPieces({ a, b }: Segment, solidsNear: Finder<Ring>, step: number): Segment[] {
  const near = solidsNear(boxOfLine(a, b));
  const count = Math.max(1, Math.ceil(dist(a, b) / step));
  const at = (i: number) => pointBetween(a, b, i / count);
  const pieces: Segment[] = [];
  let start = -1;
  for (let i = 0; i <= count; i++) {
    const isCovered = near.some((ring) => pointInPolygon(at(i), ring));
    if (!isCovered && start < 0) start = i;
    if (start < 0 || !(isCovered || i === count)) continue;
    const piece = { a: at(start), b: at(i) };
    if (dist(piece.a, piece.b) >= MIN_UNCOVERED) pieces.push(piece);
    start = -1;
  }
  return pieces;
}

/** Metres from an opening's stretch of its wall. */
const JAMB_REACH = 0.45;

/** Jambs and sills are drawn as wall lines too, but the opening stands there. */
function openingTest({ openings }: BimModel, walls: readonly Wall[]): (piece: Segment) => boolean {
  const byId = new Map(walls.map((wall) => [wall.id, wall]));
  const spans = openings.flatMap((opening) => {
    const wall = byId.get(opening.wallId);
    return wall ? [spanOf(opening, wall)] : [];
  });
  const near = findByPlace(spans, ({ a, b }) => boxOfLine(a, b));
  return (piece) => {
    const middle = midpoint(piece.a, piece.b);
    return near(boxOfLine(middle), JAMB_REACH).some(({ a, b }) => distPointSeg(middle, a, b) <= JAMB_REACH);
  };
}

/** The share of a wall's axis that has a drawn line within its thickness. */
function supportOf({ start, end, thickness }: Wall, drawnNear: Finder<Segment>, tol: number): number {
  const reach = thickness / 2 + tol + 0.02;
  const count = Math.max(2, Math.ceil(dist(start, end) / 0.2));
  let supported = 0;
  for (let i = 0; i <= count; i++) {
    const p = pointBetween(start, end, i / count);
    if (drawnNear(boxOfLine(p), reach).some(({ a, b }) => distPointSeg(p, a, b) <= reach)) supported++;
  }
  return supported / (count + 1);
}

const totalLength = (segments: readonly Segment[]): number => segments.reduce((sum, { a, b }) => sum + dist(a, b), 0);

const MOST_LISTED = 12;

/** The comparison as one English line, for the AI that checks the model. */
export function planDiffSummary(diff: PlanDiff): string {
  const { uncovered, unsupported } = diff;
  const pieces = uncovered
    .slice(0, MOST_LISTED)
    .map(({ a, b, length }) => `${pointText(a)}→${pointText(b)} ${length} m`);
  const walls = unsupported.map(({ wallId, support }) => `${wallId} (${Math.round(support * 100)} %)`);
  return (
    `PLAN↔MODEL DIFF: drawing wall lines ${diff.totalDrawingLength} m, covered ${(diff.coverage * 100).toFixed(1)} % ` +
    `(uncovered ${diff.uncoveredLength} m in ${uncovered.length} pieces${pieces.length ? `: ${pieces.join("; ")}` : ""}); ` +
    `model walls with drawing support ${Math.round(diff.supported * 100)} %` +
    `${walls.length ? ` — unsupported: ${walls.join(", ")}` : ""}.`
  );
}

const pointText = ([x, y]: Point): string => `(${round(x, 2).toFixed(2)},${round(y, 2).toFixed(2)})`;
