import { midpoint } from "../../bim/walls/measures";
import { convexHull } from "../../geometry/hull";
import { grownRing, pointInPolygon } from "../../geometry/polygon";
import { dist, type Point, round } from "../../geometry/vector";
import type { CadGeometry } from "./cadGeometry";
import { growWalls } from "./growWalls";
import { clip, lat, lengthOf, lineOf, parallel, pointAt, rounded, SIN4, stretchOf } from "./lineMath";
import type { PlanTrace, WallReview } from "./planTrace";
import { type ReadWall, readWalls, type Seeding, seedWalls, strongModes, thicknessModes } from "./seedWalls";
import { toRuns, type WallPiece, type WallRun } from "./wallRuns";
import { type WallLine, type WallStrip, wallStrips } from "./wallStrips";

/**
 * The walls of a plan as its linework draws them, found from a reading that is good to a few decimetres. Runs are walls;
 * proposals stand on them in the drawing, but the reading doesn't hold them. Both are numbered from the top of the plan
 * down, and keep their numbers as long as drawing and reading are the same.
 */
export interface WallNetwork {
  runs: WallRun[];
  /** Numbered on from the last run. */
  proposals: WallRun[];
  stats: {
    /** Read walls that the drawing shows by two faces. */
    readPairs: number;
    /** Read walls that lie on a single line. */
    readLines: number;
    /** Outer walls that stay as they were read. */
    readKept: number;
    /** Inner walls that nothing in the drawing shows. */
    readDropped: number;
    /** Share of the read length that two faces cover. */
    pairShare: number;
    /** The thicknesses of this drawing's walls in metres, the most used first. */
    thicknesses: number[];
    patternLines: number;
  };
}

/** What the network asks of a reading. */
export type ReadPlan = Pick<PlanTrace, "walls"> & Partial<Pick<PlanTrace, "stairs">>;

export function wallNetwork(geo: CadGeometry, reading: ReadPlan): WallNetwork {
  const found = wallStrips(geo);
  const { strips, lines, patternLines } = found;
  const read = readWalls(reading.walls);
  const isUsable = usableStrips(strips, read, reading.stairs ?? []);

  // The second look knows the thicknesses that the first has found.
  const first = seedWalls(found, read, isUsable, []);
  const seeding = seedWalls(found, read, isUsable, usualThicknesses(strips, first));
  const modes = strongModes(thicknessModes(strips, seeding.seen));
  const { joined, sure } = growWalls(found, seeding.seen, isUsable, modes);

  const walls: WallPiece[] = [];
  let proposed: WallPiece[] = [];
  strips.forEach((strip, i) => {
    if (seeding.seen.has(i)) walls.push(pieceOf(strip, "seen", seeding.envelope.has(i)));
    else if (joined.has(i)) proposed.push({ ...pieceOf(strip, "joined", false), sure: sure.has(i) });
  });
  walls.push(...seeding.fills);

  const stats = { readLines: 0, readKept: 0, readDropped: 0 };
  for (const wall of seeding.unmatched) {
    const onLine = onSingleLine(wall, lines);
    if (onLine) {
      walls.push(onLine);
      stats.readLines++;
    } else if (wall.exterior) {
      walls.push({ a: wall.a, b: wall.b, thickness: round(wall.thickness, 3), source: "as-read", envelope: true });
      stats.readKept++;
    } else stats.readDropped++;
  }
  proposed = takeOver(walls, proposed);
  dropShortFills(walls, proposed);

  const runs = toRuns(walls, 1);
  const proposals = toRuns(proposed, runs.length + 1).map((run) => ({
    ...run,
    sure: run.pieces.every((piece) => piece.sure),
  }));
  return {
    runs,
    proposals,
    stats: {
      readPairs: read.length - seeding.unmatched.length,
      ...stats,
      pairShare: seeding.readLength > 0 ? round(seeding.pairedLength / seeding.readLength, 3) : 0,
      thicknesses: modes.map(({ thickness }) => round(thickness, 3)),
      patternLines,
    },
  };
}

/** The final walls: what the review leaves of the runs, and the proposals that it takes; without one the sure ones. */
export function finishNetwork(net: WallNetwork, review: WallReview | null): { runs: WallRun[]; walls: WallPiece[] } {
  const runs = [
    ...net.runs.filter(({ n }) => !review?.wrong.includes(n)),
    ...net.proposals.filter(({ n, sure }) => (review ? review.accept.includes(n) : sure)),
  ];
  return { runs, walls: runs.flatMap(({ pieces }) => pieces) };
}

/** Metres beyond the outline of what was read in which walls are looked for. */
const AROUND = 0.9;
/** Thicker ones stand beside a stair, thinner ones in it are its strings and rails. */
const THICKEST_STRING = 0.15;

function usableStrips(
  strips: readonly WallStrip[],
  read: readonly ReadWall[],
  stairs: readonly { polygon: Point[] }[],
): boolean[] {
  const hull = convexHull(read.flatMap(({ a, b }) => [a, b]));
  const area = hull.length < 3 ? null : grownRing(hull, AROUND);
  const flights = stairs.map(({ polygon }) => polygon).filter(({ length }) => length >= 3);
  return strips.map(({ a, b, t }) => {
    const middle = midpoint(a, b);
    if (area && !pointInPolygon(middle, area)) return false;
    return t > THICKEST_STRING || !flights.some((flight) => pointInPolygon(middle, flight));
  });
}

/** The thicknesses of a first look that hold for the second. */
function usualThicknesses(strips: readonly WallStrip[], { seen }: Seeding): number[] {
  const modes = thicknessModes(strips, seen);
  const total = modes.reduce((sum, { length }) => sum + length, 0);
  return modes
    .filter(({ thickness, length }) => length >= Math.max(2, 0.12 * total) && thickness >= 0.09)
    .map(({ thickness }) => thickness);
}

const pieceOf = ({ a, b, t }: WallStrip, source: WallPiece["source"], envelope: boolean): WallPiece => ({
  a: rounded(a),
  b: rounded(b),
  thickness: round(t, 3),
  source,
  envelope,
});

const OFF_LINE = 0.3;

/** A wall that only one line of the drawing shows. */
function onSingleLine(wall: ReadWall, lines: readonly WallLine[]): WallPiece | null {
  let best: WallLine | null = null;
  let least = OFF_LINE;
  for (const line of lines) {
    if (line.pattern || !parallel(wall.d, line.d, SIN4)) continue;
    const offset = Math.abs(lat(wall, midpoint(line.a, line.b)));
    if (offset > least || (best && offset === least)) continue;
    if (lengthOf(clip(stretchOf(wall, line), 0, wall.length)) < wall.length / 2) continue;
    best = line;
    least = offset;
  }
  if (!best) return null;
  const offset = lat(wall, midpoint(best.a, best.b));
  const [from, to] = clip(stretchOf(wall, best), 0, wall.length);
  return {
    a: pointAt(wall, from, offset),
    b: pointAt(wall, to, offset),
    thickness: round(wall.thickness, 3),
    source: "line",
    envelope: wall.exterior,
  };
}

/** Shorter remains of a wall that a proposal replaces are dropped. */
const SHORTEST_REST = 0.7;

/**
 * Proposals become walls where they lie on a read wall that the drawing shows less well, and take its place there.
 * Answers the others.
 */
function takeOver(walls: WallPiece[], proposals: readonly WallPiece[]): WallPiece[] {
  const taken = new Set<WallPiece>();
  for (const proposal of proposals.toReversed()) {
    const line = lineOf(proposal);
    let envelope = false;
    let isHit = false;
    for (let i = walls.length - 1; i >= 0; i--) {
      const wall = walls[i];
      if (wall.source !== "line" && wall.source !== "as-read") continue;
      const other = lineOf(wall);
      if (!parallel(line.d, other.d, SIN4)) continue;
      if (Math.abs(lat(line, midpoint(wall.a, wall.b))) > proposal.thickness / 2 + 0.06) continue;
      const shared = lengthOf(clip(stretchOf(line, wall), 0, line.length));
      if (shared < Math.min(line.length, other.length) / 2) continue;
      isHit = true;
      envelope ||= Boolean(wall.envelope);
      const [from, to] = stretchOf(other, proposal);
      const rests = [
        [0, from],
        [to, other.length],
      ].filter(([start, end]) => end - start > SHORTEST_REST);
      walls.splice(i, 1, ...rests.map(([u, v]) => ({ ...wall, a: pointAt(other, u), b: pointAt(other, v) })));
    }
    if (!isHit) continue;
    const { a, b, thickness } = proposal;
    walls.push({ a, b, thickness, source: "seen", envelope });
    taken.add(proposal);
  }
  return proposals.filter((proposal) => !taken.has(proposal));
}

const LONGEST_FILL = 3;

/** Short pieces that were only read go where a drawn wall runs on at both their ends: they fill its opening. */
function dropShortFills(walls: WallPiece[], proposals: readonly WallPiece[]): void {
  for (let i = walls.length - 1; i >= 0; i--) {
    const fill = walls[i];
    const { d, length } = lineOf(fill);
    if (fill.source !== "as-read" || length > LONGEST_FILL) continue;
    const isMet = [fill.a, fill.b].every((end) =>
      [...walls, ...proposals].some(
        (wall) =>
          wall.source !== "as-read" &&
          [wall.a, wall.b].some((p) => dist(p, end) <= 0.35) &&
          parallel(lineOf(wall).d, d, 0.14),
      ),
    );
    if (isMet) walls.splice(i, 1);
  }
}
