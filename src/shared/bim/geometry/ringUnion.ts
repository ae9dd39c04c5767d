import { type BBox, bboxOfPoints } from "../../geometry/box";
import { clipRing } from "../../geometry/clipRing";
import { pointInPolygon, polygonArea, type Ring } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import { Latest } from "../../latest";
import { type AxisLines, axisLines, snap, snapRing } from "./axisLines";
import { BitGrid } from "./bitGrid";
import { fitGrid, type GridFrame } from "./gridFrame";
import { dominantSegAngle, rot } from "./mainDirection";
import { simplify, traceOutlines } from "./outlines";
import { ringEdges } from "./ringEdges";
import { square } from "./shapes";

/** Square metres; smaller pieces of a union are scraps. */
const MIN_AREA = 0.5;
const MAX_CELLS = 8_000_000;

/**
 * The outlines that several rings cover together, counter-clockwise and without their holes. They are united on a
 * raster in the direction of most edges, and straight edges are put back exactly where the rings had them.
 */
export function unionRings(rings: readonly Ring[], startCell = 0.02): Ring[] {
  const areas = rings.filter((ring) => ring.length >= 3);
  if (areas.length < 2) return copyOf(areas);
  return copyOf(knownUnions.find(JSON.stringify([startCell, areas]), () => unite(areas, startCell)));
}

interface Limits {
  /** Take their areas away. */
  without?: readonly Ring[];
  /** Nothing counts beyond it. */
  within?: Ring;
  /** Gaps up to so many metres wide count, too. */
  gap?: number;
}

/** The same for a part of what the rings cover. */
export const unionWithin = (rings: readonly Ring[], limits: Limits): Ring[] =>
  copyOf(knownUnions.find(JSON.stringify([limits, rings]), () => unite(rings, 0.02, limits)));

/** What two rings share. */
export function sharedRings(ring: Ring, other: Ring): Ring[] {
  const clipped = clipRing(ring, other);
  // Neither of them is convex.
  return clipped === ring ? unionWithin([ring], { within: other }) : [clipped];
}

/** Storeys repeat their plans, and a model is rebuilt at every change of a height: the same rings come again and again. */
export const knownUnions = new Latest<Ring[]>(30);

const copyOf = (rings: readonly Ring[]): Ring[] => rings.map((ring) => ring.map(([x, y]) => [x, y]));

/** Holes run clockwise, so their area is below 0. */
const unite = (rings: readonly Ring[], startCell: number, limits?: Limits): Ring[] =>
  tracedExactly(rings, startCell, limits).filter((ring) => polygonArea(ring) >= MIN_AREA);

/** Cells: outlines of two storeys that differ by so little are the same. */
const STRIP = square(1);

/**
 * What one storey covers and the one above it doesn't, found as a union is: areas, each with its outline first and then
 * its holes. Strips of a few centimetres don't count.
 */
export function uncovered(below: readonly Ring[], above: readonly Ring[], startCell = 0.02): Ring[][] {
  if (below.length === 0) return [];
  const rings = tracedExactly(below, startCell, { without: above });
  return rings
    .filter((ring) => polygonArea(ring) >= MIN_AREA)
    .map((outline) => [
      outline,
      ...rings.filter((ring) => polygonArea(ring) <= -MIN_AREA && pointInPolygon(ring[0], outline)),
    ]);
}

/** The outlines of all that the rings cover, but for what others take away. */
function tracedExactly(
  rings: readonly Ring[],
  startCell: number,
  { without = [], within, gap = 0 }: Limits = {},
): Ring[] {
  const angle = dominantSegAngle(rings.flatMap(ringEdges));
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  const turned = (ring: Ring) => ring.map((p) => rot(p, cos, -sin));
  const [local, taken, limit] = [rings, without, within ? [within] : []].map((some) => some.map(turned));
  const frame = fitGrid(bboxOfPoints(local.flat()) as BBox, 0.1 + gap, startCell, MAX_CELLS);
  const { x0, y0, cell, width, height } = frame;

  let covered = new BitGrid(width, height);
  for (const ring of local) fillRing(covered, ring, frame);
  if (gap > 0) {
    const half = square(Math.ceil(gap / 2 / cell));
    covered = covered.dilate(half).erode(half);
  }
  if (taken.length > 0) {
    const free = new BitGrid(width, height);
    for (const ring of taken) fillRing(free, ring, frame);
    covered = covered.and(free.inverted()).open(STRIP);
  }
  for (const ring of limit) {
    const inside = new BitGrid(width, height);
    fillRing(inside, ring, frame);
    covered = covered.and(inside);
  }
  // A corner takes its coordinates only from the edges it lies on.
  const lines = { ...axisLines([...local, ...taken, ...limit].flatMap(ringEdges)), anyX: [], anyY: [] };
  return traceOutlines(covered).map((outline) => {
    const corners = simplify([...outline, outline[0]], STEPS).slice(1);
    const ring = corners.map(([x, y]): Point => [x0 + x * cell, y0 + y * cell]);
    return snapRing(straightened(ring, lines, cell), lines, 1.6 * cell).map((p) => rot(p, cos, sin));
  });
}

/** Cells. The corners along a slanted edge lie in a band so wide. */
const STEPS = Math.SQRT2 + 0.01;

/** An edge that runs between two rows of cells may begin in one and end in the other: it goes back onto its line. */
const straightened = (ring: Ring, { x: upright, y: level }: AxisLines, cell: number): Ring =>
  ring.map(([x, y], i) => {
    const next = [ring[(i || ring.length) - 1], ring[(i + 1) % ring.length]];
    const runsOn = (along: number, across: number) => Math.abs(across) < 1.5 * cell && Math.abs(along) > 20 * cell;
    return [
      next.some((p) => runsOn(p[1] - y, p[0] - x)) ? snap(upright, x, 1.6 * cell) : x,
      next.some((p) => runsOn(p[0] - x, p[1] - y)) ? snap(level, y, 1.6 * cell) : y,
    ];
  });

/** Sets the cells whose centres lie in the ring, row by row between its edges. */
function fillRing(covered: BitGrid, ring: Ring, { x0, y0, cell, width, height }: GridFrame): void {
  const edges = ringEdges(ring);
  for (let row = 0; row < height; row++) {
    const y = y0 + (row + 0.5) * cell;
    const crossings: number[] = [];
    for (const { a, b } of edges) {
      if (a[1] > y !== b[1] > y) crossings.push(a[0] + ((b[0] - a[0]) * (y - a[1])) / (b[1] - a[1]));
    }
    crossings.sort((p, q) => p - q);
    for (let i = 0; i + 1 < crossings.length; i += 2) {
      const first = Math.max(0, Math.ceil((crossings[i] - x0) / cell - 0.5));
      const last = Math.min(width - 1, Math.floor((crossings[i + 1] - x0) / cell - 0.5));
      if (first <= last) covered.fill({ y: row, from: first, to: last + 1 });
    }
  }
}
