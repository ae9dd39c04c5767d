import { bboxCenter, bboxOfPoints } from "../../geometry/box";
import { orientedBBox } from "../../geometry/hull";
import { pointInPolygon } from "../../geometry/polygon";
import { distPointSeg, type Segment } from "../../geometry/segment";
import { dist, dot, norm, type Point, perp, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { ClosedDoor, DoorArc, OpeningCluster } from "../plan/types";
import { along, midpoint, pointBetween } from "../walls/measures";
import { symbolCover } from "../walls/symbolCover";

/** The symbols of a plan, each in its place in a wall; `doors` are where its doors are when they are closed. */
export function symbolsInPlace(
  symbols: readonly OpeningCluster[],
  doors: readonly ClosedDoor[],
  isSolid: (p: Point) => boolean,
): OpeningCluster[] {
  const hung = withJambs(singleSymbols(symbols).filter(isOneOpening), doors);
  return symbolsApart(namedKinds(symbolsInWalls(hung, isSolid)));
}

/** A symbol that tells its place by nothing but its lines. */
const isPlain = ({ arcRadii, jambs, blockName, points }: OpeningCluster) =>
  arcRadii.length === 0 && !jambs && !blockName?.startsWith("manual:") && points.length > 1;

/** Metres: symbols deeper than a wall, and symbols that are little more than a line. */
const DEEP = 0.5;
const FLAT = 0.06;
/** Metres of wall on either side of a line that lies in it. */
const FLUSH = 0.02;
const SHARES = [0.1, 0.3, 0.5, 0.7, 0.9];

/**
 * Leaves out the symbols that only lie beside a wall: skylights, and openings of the floor below, whose sills show
 * before the wall.
 */
function symbolsInWalls(symbols: readonly OpeningCluster[], isSolid: (p: Point) => boolean): OpeningCluster[] {
  return symbols.filter((symbol) => {
    if (!isPlain(symbol)) return true;
    const { corners, width, height } = orientedBBox(symbol.points);
    const [a, b, c, d] = corners;
    const isFlat = Math.min(width, height) < FLAT;
    const inside = SHARES.flatMap((s) =>
      SHARES.map((t) => pointBetween(pointBetween(a, b, s), pointBetween(d, c, s), t)),
    );
    if (!isFlat && inside.some(isSolid)) return true;
    // A frame may lie flush with the wall's face, a sill before it.
    const { a: from, b: to } = spanOf(symbol.points);
    const aside = perp(norm(sub(to, from)));
    if (SHARES.every((t) => [-FLUSH, FLUSH].every((s) => isSolid(along(pointBetween(from, to, t), aside, s)))))
      return true;
    /** Share of a side along which a wall stands. */
    const walled = (p: Point, q: Point) => {
      const inward = perp(norm(sub(q, p)));
      return SHARES.filter((t) => isSolid(along(pointBetween(p, q, t), inward, -FLAT))).length / SHARES.length;
    };
    const sides: [Point, Point][] = [
      [a, b],
      [b, c],
      [c, d],
      [d, a],
    ];
    return !sides.some(
      (side, i) => dist(...side) > DEEP && walled(...side) >= 0.6 && walled(...sides[(i + 2) % 4]) === 0,
    );
  });
}

/** Leaves out the symbols that hold others: a corner of glass, whose windows are symbols of their own. */
export function singleSymbols(symbols: readonly OpeningCluster[]): OpeningCluster[] {
  const middles = findByPlace(
    symbols.map(({ points }) => bboxOfPoints(points)).filter((box) => box !== null),
    (box) => boxOfLine(bboxCenter(box)),
  );
  return symbols.filter((symbol) => {
    if (!isPlain(symbol)) return true;
    const { corners, width, height } = orientedBBox(symbol.points);
    if (Math.min(width, height) < DEEP) return true;
    // One of them is its own.
    return middles(bboxOfPoints(corners)).filter((box) => pointInPolygon(bboxCenter(box), corners)).length < 3;
  });
}

/** Where a layer of doors says that there is one, what another layer shows of it is no window. */
function namedKinds(symbols: readonly OpeningCluster[]): OpeningCluster[] {
  const isDoor = symbolCover(symbols.filter(({ kind }) => kind === "door"));
  return symbols.map((symbol) => {
    if (!symbol.mayBeDoor) return symbol;
    const { a, b } = spanOf(symbol.points);
    return isDoor(a, b) ? { ...symbol, kind: "door" } : symbol;
  });
}

/** Of openings side by side each symbol reaches a little into the next, with its sill or its frame. */
const MOST_SHARED = 0.35;
/** Metres of wall or frame that stay between two of them. */
const MULLION = 0.05;

/** Parts the openings of a row where their symbols overlap, so that none passes for the other drawn twice. */
export function symbolsApart(symbols: readonly OpeningCluster[]): OpeningCluster[] {
  const spans = symbols
    .filter(({ points }) => points.length > 1)
    .map((symbol) => {
      const { a, b } = symbol.jambs ? { a: symbol.jambs[0], b: symbol.jambs[1] } : spanOf(symbol.points);
      return { symbol, from: a, to: b };
    });
  const near = findByPlace(spans, ({ from, to }) => boxOfLine(from, to));
  const parted = new Map<OpeningCluster, [Point, Point]>();
  for (const { symbol, from, to } of spans) {
    if (!isPlain(symbol)) continue;
    const length = dist(from, to);
    const direction = norm(sub(to, from));
    const at = (p: Point) => dot(sub(p, from), direction);
    let [start, end] = [0, length];
    for (const other of near(boxOfLine(from, to), 0.1)) {
      if (other.symbol === symbol) continue;
      if ([other.from, other.to].some((p) => Math.abs(dot(sub(p, from), perp(direction))) > 0.15)) continue;
      const [low, high] = [at(other.from), at(other.to)].sort((p, q) => p - q);
      const shared = Math.min(length, high) - Math.max(0, low);
      if (shared <= 0 || shared > MOST_SHARED * Math.min(length, high - low)) continue;
      // Jambs stay where they are.
      const give = isPlain(other.symbol) ? shared / 2 : shared;
      if (low > 0) end = Math.min(end, length - give - MULLION / 2);
      else start = Math.max(start, give + MULLION / 2);
    }
    if (start > 0 || end < length) parted.set(symbol, [along(from, direction, start), along(from, direction, end)]);
  }
  return symbols.map((symbol) => {
    const jambs = parted.get(symbol);
    return jambs ? { ...symbol, jambs } : symbol;
  });
}

/** The middle line of a symbol, along its longer side. */
export function spanOf(points: readonly Point[]): Segment {
  const [a, b, c, d] = orientedBBox(points).corners;
  return dist(a, b) >= dist(b, c) ? { a: midpoint(a, d), b: midpoint(b, c) } : { a: midpoint(a, b), b: midpoint(d, c) };
}

/** Glazing that turns corners was taken for one symbol. */
function isOneOpening({ kind, points, blockName }: OpeningCluster): boolean {
  const box = kind === "window" && !blockName ? bboxOfPoints(points) : null;
  return !box || Math.min(box.maxX - box.minX, box.maxY - box.minY) < 1.5 || isStraight(points);
}

function isStraight(points: readonly Point[]): boolean {
  const far = points.reduce((best, p) => (dist(p, points[0]) > dist(best, points[0]) ? p : best), points[0]);
  const other = points.reduce((best, p) => (dist(p, far) > dist(best, far) ? p : best), far);
  return points.every((p) => distPointSeg(p, far, other) < 0.4);
}

/** The swing says where a door is, however far its symbol reaches into the room. */
function withJambs(symbols: readonly OpeningCluster[], doors: readonly ClosedDoor[]): OpeningCluster[] {
  const spare = new Set<OpeningCluster>();
  const moved = new Map<OpeningCluster, ClosedDoor>();
  for (const door of doors) {
    const { a, b, arcs } = door;
    const width = dist(a, b);
    const reach = arcs.length > 0 ? FLUSH : Math.min(0.7, 0.5 * width);
    const own = symbols.filter(
      (symbol) =>
        arcs.some((arc) => symbol.sourceIds.includes(arc.id) && isPartOf(arc, symbol)) ||
        (symbol.kind === "door" &&
          symbol.arcRadii.length === 0 &&
          symbol.points.every((p) => distPointSeg(p, a, b) < reach)),
    );
    own.forEach((symbol, i) => {
      if (arcs.length === 0 && i > 0) spare.add(symbol);
      else if (!symbol.jambs && !moved.has(symbol)) moved.set(symbol, door);
    });
  }
  return symbols
    .filter((symbol) => !spare.has(symbol))
    .map((symbol) => {
      const door = moved.get(symbol);
      return door ? { ...symbol, jambs: [door.a, door.b] } : symbol;
    });
}

/** All placements of a block carry the same ids. */
const isPartOf = ({ ends }: DoorArc, { points }: OpeningCluster): boolean =>
  Boolean(ends?.every((end) => points.some((p) => dist(p, end) < 0.01)));
