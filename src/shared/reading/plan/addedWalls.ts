import { boxOfLine } from "../../bim/geometry/boxIndex";
import { norm, type Point, sub } from "../../geometry/vector";
import type { CadGeometry, CadSegment } from "./cadGeometry";
import { along, clip, lat, lengthOf, lineOf, parallel, pointAt, sineOf, stretchOf } from "./lineMath";
import type { PlanTrace, TraceWall, WallReview } from "./planTrace";
import { finishNetwork, type WallNetwork, wallNetwork } from "./wallNetwork";
import type { WallPiece, WallRun } from "./wallRuns";

type Stairs = Pick<PlanTrace["stairs"][number], "polygon">[];

export const SIN8 = sineOf(8);
const SHORTEST_PART = 0.2;

/** The parts of a wall that no piece of `have` covers. */
export function uncovered<W extends Pick<WallPiece, "a" | "b" | "thickness">>(
  wall: W,
  have: readonly Pick<WallPiece, "a" | "b" | "thickness">[],
): W[] {
  const line = lineOf(wall);
  if (line.length < 1e-6) return [];
  const covered = have
    .filter((other) => liesOn(other, line, (wall.thickness + other.thickness) / 2))
    .map((other) => clip(stretchOf(line, other), 0, line.length))
    .filter((stretch) => lengthOf(stretch) > 0.05)
    .sort((p, q) => p[0] - q[0]);
  const parts: W[] = [];
  let end = 0;
  for (const [from, to] of [...covered, [line.length, line.length]]) {
    if (from - end >= SHORTEST_PART) parts.push({ ...wall, a: pointAt(line, end), b: pointAt(line, from) });
    end = Math.max(end, to);
  }
  return parts;
}

const liesOn = ({ a, b }: Pick<WallPiece, "a" | "b">, line: { a: Point; d: Point }, reach: number): boolean =>
  parallel(line.d, norm(sub(b, a)), SIN8) && Math.abs(lat(line, a)) <= reach && Math.abs(lat(line, b)) <= reach;

/**
 * Walls that someone added, laid on the drawing's lines like any wall that was read. One without lines arrives as it
 * is: nothing is dropped silently.
 */
export function addedRuns(geo: CadGeometry, add: readonly TraceWall[], stairs: Stairs): WallRun[] {
  if (add.length === 0) return [];
  const { runs } = wallNetwork(around(add, geo), { walls: [...add], stairs });
  const pieces = runs.flatMap((run) => run.pieces);
  const missed = add.filter((wall) => {
    const line = lineOf(wall);
    if (line.length < 0.15) return false;
    const covered = pieces
      .filter((piece) => liesOn(piece, line, (wall.thickness + piece.thickness) / 2 + 0.25))
      .reduce((sum, piece) => sum + Math.max(0, lengthOf(clip(stretchOf(line, piece), 0, line.length))), 0);
    return covered < 0.4 * line.length;
  });
  return [...runs, ...missed.map(asRead)];
}

/** Metres beyond which lines have no say in where a wall stands. */
const FAR = 5;

/** The part of the drawing near some walls: a correction needn't look at all of it. */
function around(walls: readonly TraceWall[], geo: CadGeometry): CadGeometry {
  const areas = walls.map(({ a, b }) => boxOfLine(a, b));
  const isNear = ({ a, b }: CadSegment) =>
    areas.some(
      ({ minX, minY, maxX, maxY }) =>
        Math.max(a[0], b[0]) >= minX - FAR &&
        Math.min(a[0], b[0]) <= maxX + FAR &&
        Math.max(a[1], b[1]) >= minY - FAR &&
        Math.min(a[1], b[1]) <= maxY + FAR,
    );
  return { ...geo, segs: geo.segs.filter(isNear) };
}

function asRead({ a, b, thickness, exterior }: TraceWall): WallRun {
  const piece = { a, b, thickness, source: "as-read" as const };
  return { n: 0, ...piece, exterior, envelope: exterior, pieces: [piece] };
}

/** The run over what is left of its pieces, with a new number; null when nothing is. */
export function freshRun(run: WallRun, have: readonly Pick<WallPiece, "a" | "b" | "thickness">[], n: number) {
  const pieces = run.pieces.flatMap((piece) => uncovered(piece, have));
  if (pieces.length === 0) return null;
  const line = lineOf(run);
  const places = pieces.flatMap(({ a, b }) => [along(line, a), along(line, b)]);
  const a = pointAt(line, Math.min(...places));
  const b = pointAt(line, Math.max(...places));
  return { ...run, n, a, b, pieces };
}

/** The runs that the review leaves and accepts, with the walls that it misses. */
export function finalRuns(
  reading: Pick<PlanTrace, "stairs">,
  geo: CadGeometry,
  net: WallNetwork,
  review: WallReview | null,
): { runs: WallRun[]; added: number } {
  const { runs } = finishNetwork(net, review);
  let last = Math.max(0, ...net.runs.map(({ n }) => n), ...net.proposals.map(({ n }) => n));
  let added = 0;
  for (const run of addedRuns(geo, review?.missing ?? [], reading.stairs)) {
    const fresh = freshRun(
      run,
      runs.flatMap(({ pieces }) => pieces),
      last + 1,
    );
    if (!fresh) continue;
    runs.push(fresh);
    last++;
    added++;
  }
  return { runs, added };
}
