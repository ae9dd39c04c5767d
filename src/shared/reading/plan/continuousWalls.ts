import { boxOfLine, type Finder, findByPlace } from "../../bim/geometry/boxIndex";
import { type CadArc, type CadGeometry, segsNear } from "./cadGeometry";
import { along, clip, lat, lengthOf, lineOf, parallel, pointAt, sineOf, stretchOf } from "./lineMath";
import { NARROWEST_OPENING, WIDEST_OPENING } from "./openingsOnWalls";
import type { ReadOpening } from "./planTrace";
import type { WallRun } from "./wallRuns";
import type { WeldedOpening, WeldedWall } from "./weldedPlan";

/** What tells of an opening before it has a wall: someone's word, and the swings of doors. */
export interface OpeningSigns {
  hints: Finder<ReadOpening>;
  /** Openings that were put in when the walls stood: a gap that would end its wall is one of theirs. */
  later: Finder<ReadOpening>;
  arcs: Finder<CadArc>;
}

const NARROWEST_DOOR = 0.55;
const WIDEST_DOOR = 1.3;

const possibleOnes = (openings: readonly ReadOpening[]): Finder<ReadOpening> =>
  findByPlace(
    openings.filter(({ width }) => width >= NARROWEST_OPENING && width <= WIDEST_OPENING),
    ({ position }) => boxOfLine(position),
  );

export const openingSigns = (
  listed: readonly ReadOpening[],
  { doorArcs }: CadGeometry,
  later: readonly ReadOpening[] = [],
): OpeningSigns => ({
  hints: possibleOnes(listed),
  later: possibleOnes(later),
  arcs: findByPlace(
    doorArcs.filter(({ radius }) => radius >= NARROWEST_DOOR && radius <= WIDEST_DOOR),
    ({ center }) => boxOfLine(center),
  ),
});

/** An opening that a gap of a run shows. */
export type GapOpening = Pick<WeldedOpening, "kind" | "a" | "b" | "from">;

export interface ContinuousWalls {
  walls: WeldedWall[];
  openings: GapOpening[];
  /** Gaps that lines run through, without an opening. */
  bridged: number;
}

/** Narrower gaps are slips of the pen. */
const NO_GAP = 0.3 + 1e-9;
/** Wider bare gaps end the wall. */
const WIDEST_PASSAGE = 2.6 + 1e-9;
const NARROWEST_WINDOW = 0.4;
const WIDEST_WINDOW = 4.5;
const SHORTEST_WALL = 0.05;
const SIN3 = sineOf(3);

/** The walls of one run: they run on through its openings, as walls of a building do. */
export function continuousWalls(run: WallRun, geo: CadGeometry, signs: OpeningSigns): ContinuousWalls {
  const found: ContinuousWalls = { walls: [], openings: [], bridged: 0 };
  const line = lineOf(run);
  if (line.length < SHORTEST_WALL) return found;
  const { thickness, n } = run;
  const exterior = run.envelope || run.exterior;

  const isListed = (openings: Finder<ReadOpening>, from: number, to: number): boolean => {
    const reach = Math.max(0.6, (to - from) / 2 + 0.3);
    return openings(boxOfLine(pointAt(line, from), pointAt(line, to)), reach + thickness).some(
      ({ position }) =>
        Math.abs(lat(line, position)) <= thickness / 2 + 0.45 &&
        Math.abs(along(line, position) - (from + to) / 2) <= reach,
    );
  };
  const isExpected = (from: number, to: number): boolean => {
    const place = boxOfLine(pointAt(line, from), pointAt(line, to));
    const isHinge = ({ center }: CadArc) => {
      const at = along(line, center);
      const isBeside = Math.abs(at - from) <= 0.4 || Math.abs(at - to) <= 0.4;
      return Math.abs(lat(line, center)) <= thickness / 2 + 0.3 && (isBeside || (at > from - 0.1 && at < to + 0.1));
    };
    return isListed(signs.hints, from, to) || signs.arcs(place, 0.8 + thickness).some(isHinge);
  };
  /** The lines that run through the gap, each at its own distance from the run's line. */
  const linesThrough = (from: number, to: number): number => {
    const reach = thickness / 2 + 0.04;
    const offsets: number[] = [];
    for (const seg of segsNear(geo, boxOfLine(pointAt(line, from), pointAt(line, to)), reach)) {
      const offset = lat(line, seg.a);
      if (Math.abs(offset) > reach || Math.abs(lat(line, seg.b)) > reach) continue;
      if (!parallel(line.d, lineOf(seg).d, SIN3)) continue;
      if (lengthOf(clip(stretchOf(line, seg), from, to)) < 0.6 * (to - from)) continue;
      if (offsets.every((other) => Math.abs(other - offset) > 0.015)) offsets.push(offset);
    }
    return offsets.length;
  };
  const goesOn = (from: number, to: number): boolean => {
    const width = to - from;
    if (width <= NO_GAP || isExpected(from, to)) return true;
    const ends = { a: pointAt(line, from), b: pointAt(line, to) };
    const lines = linesThrough(from, to);
    if (lines > 0) {
      const isWindow = exterior && lines >= 2 && width >= NARROWEST_WINDOW && width <= WIDEST_WINDOW;
      if (isWindow) found.openings.push({ kind: "window", ...ends, from: "lines" });
      else found.bridged++;
      return true;
    }
    if (width > WIDEST_PASSAGE) return isListed(signs.later, from, to);
    found.openings.push({ kind: "door", ...ends, from: "gap" });
    return true;
  };

  const stretches = run.pieces.map((piece) => stretchOf(line, piece)).sort((p, q) => p[0] - q[0]);
  let [start, end] = stretches[0];
  const endWall = () => {
    if (end - start > SHORTEST_WALL) {
      found.walls.push({ a: pointAt(line, start), b: pointAt(line, end), thickness, exterior, n });
    }
  };
  for (const [from, to] of stretches.slice(1)) {
    if (!goesOn(end, from)) {
      endWall();
      start = from;
      end = to;
    } else end = Math.max(end, to);
  }
  endWall();
  return found;
}
