import { type BBox, bboxOfPoints } from "../../geometry/box";
import { segAngle } from "../../geometry/segment";
import { add, dist, dot, mul, type Point, perp } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";

/** A stretch of a stair, in metres along its treads and across them. */
interface Eye {
  /** Along the treads. */
  u: Point;
  from: number;
  to: number;
  foot: number;
  head: number;
}

/** From a step before its first tread to a step beyond the last. */
interface Flight extends Eye {
  treads: PlanSegment[];
}

/**
 * Stairs drawn on the wall layer: rows of at least five lines, equally long and equally far apart as treads are, and the
 * handrail between two of them.
 */
export function splitTreads(lines: readonly PlanSegment[]): { others: PlanSegment[]; treads: PlanSegment[] } {
  const flights = flightsAmong(lines);
  const treads = new Set(flights.flatMap((flight) => flight.treads));
  const flightsNear = findByPlace(flights, boxOf);
  const eyes = flights.flatMap((flight) =>
    flightsNear(boxOf(flight), WIDEST_EYE).flatMap((other) => eyeBetween(flight, other)),
  );
  const eyesNear = findByPlace(eyes, boxOf);
  const isOfStair = (line: PlanSegment) =>
    treads.has(line) || eyesNear(boxOfLine(line.a, line.b), BESIDE).some((eye) => isWithin(line, eye));
  return { others: lines.filter((line) => !isOfStair(line)), treads: lines.filter(isOfStair) };
}

function flightsAmong(lines: readonly PlanSegment[]): Flight[] {
  const rows = new Map<string, { line: PlanSegment; offset: number; start: number }[]>();
  for (const line of lines) {
    const length = dist(line.a, line.b);
    if (length < 0.6 || length > 3.5) continue;
    const u = directionOf(line);
    const start = Math.min(dot(line.a, u), dot(line.b, u));
    const key = `${Math.round((segAngle(line) * 180) / Math.PI) % 180} ${Math.round(length / 0.1)} ${Math.round(start / 0.1)}`;
    const row = rows.get(key) ?? [];
    row.push({ line, offset: dot(line.a, perp(u)), start });
    rows.set(key, row);
  }
  const flights: Flight[] = [];
  for (const row of rows.values()) {
    if (row.length < 5) continue;
    row.sort((p, q) => p.offset - q.offset);
    const apart = row.filter((one, i) => i === 0 || one.offset - row[i - 1].offset > 0.01);
    let run = [apart[0]];
    const close = () => {
      if (run.length < 5) return;
      const [first, second] = run;
      const step = second.offset - first.offset;
      flights.push({
        treads: run.map(({ line }) => line),
        u: directionOf(first.line),
        from: first.start,
        to: first.start + dist(first.line.a, first.line.b),
        foot: first.offset - step,
        head: run[run.length - 1].offset + step,
      });
    };
    for (let i = 1; i < apart.length; i++) {
      const step = apart[i].offset - apart[i - 1].offset;
      const before = run.length > 1 ? run[run.length - 1].offset - run[run.length - 2].offset : step;
      if (step < 0.17 || step > 0.4 || Math.abs(step - before) > 0.02) {
        close();
        run = [apart[i - 1]];
        if (step < 0.17 || step > 0.4) run = [];
      }
      run.push(apart[i]);
    }
    close();
  }
  return flights;
}

function directionOf(line: PlanSegment): Point {
  const angle = segAngle(line);
  return [Math.cos(angle), Math.sin(angle)];
}

const boxOf = ({ u, from, to, foot, head }: Eye): BBox | null =>
  bboxOfPoints([from, to].flatMap((t) => [foot, head].map((s) => add(mul(u, t), mul(perp(u), s)))));

/** Metres between two flights; what is thicker is a wall. */
const WIDEST_EYE = 0.1;
/** Metres by which lines miss each other. */
const BESIDE = 0.03;

/** What lies between a flight and the next one beside it. */
function eyeBetween(flight: Flight, other: Flight): Eye[] {
  const width = other.from - flight.to;
  const foot = Math.max(flight.foot, other.foot);
  const head = Math.min(flight.head, other.head);
  const isBeside = dot(flight.u, other.u) > 0.999 && width > 0 && width < WIDEST_EYE && head > foot;
  return isBeside ? [{ u: flight.u, from: flight.to, to: other.from, foot, head }] : [];
}

const isWithin = ({ a, b }: PlanSegment, { u, from, to, foot, head }: Eye): boolean =>
  [a, b].every((p) => {
    const [along, across] = [dot(p, u), dot(p, perp(u))];
    return along > from - BESIDE && along < to + BESIDE && across > foot - BESIDE && across < head + BESIDE;
  });
