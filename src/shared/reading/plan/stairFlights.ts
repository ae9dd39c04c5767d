import type { Segment } from "../../geometry/segment";
import { dist, dot, norm, type Point, perp, round, sub } from "../../geometry/vector";

/** One flight of stairs, in local metres. */
export interface PlanStair {
  polygon: Point[];
  /** Its treads. */
  lines: [Point, Point][];
  /** Where it starts to climb. */
  foot?: Point;
  /** What it climbs, as shares of the storey's rise. */
  level?: [number, number];
}

/** An outline by the direction in which its flight runs, which is that of its longest edge. */
interface Run {
  along: Point;
  across: Point;
  /** What it spans along and across, by projection. */
  start: number;
  end: number;
  left: number;
  right: number;
}

function runOf(polygon: readonly Point[]): Run {
  let along: Point = [1, 0];
  let longest = 0;
  polygon.forEach((p, i) => {
    const next = polygon[(i + 1) % polygon.length];
    if (dist(p, next) <= longest) return;
    longest = dist(p, next);
    along = norm(sub(next, p));
  });
  const across = perp(along);
  const lengths = polygon.map((p) => dot(p, along));
  const widths = polygon.map((p) => dot(p, across));
  return {
    along,
    across,
    start: Math.min(...lengths),
    end: Math.max(...lengths),
    left: Math.min(...widths),
    right: Math.max(...widths),
  };
}

const pointOf = ({ along, across }: Run, t: number, w: number): Point => [
  round(along[0] * t + across[0] * w, 3),
  round(along[1] * t + across[1] * w, 3),
];

/** Metres; treads drawn nearer to each other are one. */
const ONE_TREAD = 0.12;
const WIDEST_TREAD = 0.5;
const USUAL_TREAD = 0.28;

/**
 * The treads of a flight. Many plans draw only a symbol: then the lines inside the outline are no treads, and treads
 * are laid along it.
 */
export function stairTreads(polygon: readonly Point[], own: readonly Segment[]): [Point, Point][] {
  const run = runOf(polygon);
  const width = run.right - run.left;
  const drawn = own.filter(
    ({ a, b }) => dist(a, b) >= Math.max(0.3, 0.6 * width) && Math.abs(dot(norm(sub(b, a)), run.along)) < 0.17,
  );
  const places: number[] = [];
  for (const place of drawn.map(({ a, b }) => dot([(a[0] + b[0]) / 2, (a[1] + b[1]) / 2], run.along)).sort(ascending)) {
    if (places.length === 0 || place > places[places.length - 1] + ONE_TREAD) places.push(place);
  }
  if (places.length >= 3 && (places[places.length - 1] - places[0]) / (places.length - 1) <= WIDEST_TREAD) {
    return drawn.map(({ a, b }) => [a, b]);
  }
  const steps = Math.min(30, Math.max(3, Math.round((run.end - run.start) / USUAL_TREAD)));
  return Array.from({ length: steps + 1 }, (_, k) => {
    const t = run.start + ((run.end - run.start) * k) / steps;
    return [pointOf(run, t, run.left), pointOf(run, t, run.right)];
  });
}

const ascending = (a: number, b: number) => a - b;

/** Both ends of the flight's centre line. */
export function flightEnds(polygon: readonly Point[]): [Point, Point] {
  const run = runOf(polygon);
  const middle = (run.left + run.right) / 2;
  return [pointOf(run, run.start, middle), pointOf(run, run.end, middle)];
}

/** Metres between flights of one staircase. */
const NEXT_TO = 1.6;

/** Where each flight starts, and what share of the storey it climbs. Flights in a row that stand together are one staircase. */
export function stairRoutes(
  flights: readonly Pick<PlanStair, "polygon" | "foot">[],
): Required<Pick<PlanStair, "foot" | "level">>[] {
  const staircases: (typeof flights)[number][][] = [];
  for (const flight of flights) {
    const last = staircases.at(-1);
    if (last && areNeighbours(last[last.length - 1], flight)) last.push(flight);
    else staircases.push([flight]);
  }
  return staircases.flatMap((staircase) => {
    let reached: Point | undefined;
    return staircase.map(({ polygon, foot }, k) => {
      const from = foot ?? reached;
      const ends = flightEnds(polygon);
      if (from && dist(ends[1], from) < dist(ends[0], from)) ends.reverse();
      reached = ends[1];
      const { length } = staircase;
      return { foot: ends[0], level: [round(k / length, 3), round((k + 1) / length, 3)] };
    });
  });
}

const areNeighbours = (p: Pick<PlanStair, "polygon">, q: Pick<PlanStair, "polygon">): boolean =>
  p.polygon.some((a) => q.polygon.some((b) => dist(a, b) < NEXT_TO));
