import { type BBox, bboxOfPoints } from "../../geometry/box";
import type { Ring } from "../../geometry/polygon";
import { closestPointOnSeg, type Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { type AxisLines, axisLines, isSame, snap, snapRing } from "../geometry/axisLines";
import { BitGrid } from "../geometry/bitGrid";
import { fitGrid, type GridFrame } from "../geometry/gridFrame";
import { dominantSegAngle, rot } from "../geometry/mainDirection";
import { simplify, traceOutlines } from "../geometry/outlines";
import type { PlanSegment } from "../plan/types";
import { SlantedLines } from "./slantedLines";
import { SteppedLines } from "./steppedLines";
import { wallBodies } from "./wallBodies";

/** Wall faces that were read from areas instead of lines. */
export interface RegionFaces {
  /** Model metres, without source ids, on the layer "region". */
  faces: PlanSegment[];
  /** Share of the drawn length that lies in or beside a wall body. */
  coverage: number;
  /** Whether a model point lies in a wall body. */
  inBody: (p: Readonly<Point>) => boolean;
  bodies: WallBodies | null;
}

/** The cells of wall bodies, on a grid that lies along the walls. */
export interface WallBodies {
  frame: GridFrame;
  angle: number;
  words: BitGrid["words"];
}

/** Tells of model points whether they lie in one of the bodies. */
export function bodyTest({ frame, angle, words }: WallBodies): RegionFaces["inBody"] {
  const grid = new BitGrid(frame.width, frame.height, words);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return (p) => grid.has(...cellOf(rot(p, cos, -sin), frame));
}

export interface RegionOptions {
  /** Metres; grows until the plan fits into `maxCells`. */
  cell: number;
  maxCells: number;
  /** Half the thickness of the widest pocket between two lines that is still a wall. */
  maxHalf: number;
  /** What is thinner is no wall. */
  minThick: number;
}

const DEFAULTS: RegionOptions = { cell: 0.02, maxCells: 14_000_000, maxHalf: 0.3, minThick: 0.07 };

const NOTHING: RegionFaces = { faces: [], coverage: 0, inBody: () => false, bodies: null };

/** Fewer cells than this are specks. */
const MIN_BODY_CELLS = 50;

/**
 * Reads a plan's wall lines as areas: fills what they enclose closely, traces the filled bodies, and puts their
 * outlines back onto the drawn lines. So faces come out clean however many pieces and stray lines they are drawn with.
 */
export function regionWallFaces(
  segments: readonly Readonly<Segment>[],
  options: Partial<RegionOptions> = {},
): RegionFaces {
  const { cell, maxCells, maxHalf, minThick } = { ...DEFAULTS, ...options };
  const drawn = segments.filter((s) => dist(s.a, s.b) > 1e-4);
  if (drawn.length < 4) return NOTHING;

  // Work in a frame in which the walls run along the axes.
  const angle = dominantSegAngle(drawn);
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  const toLocal = (p: Readonly<Point>) => rot(p, cos, -sin);
  const local = drawn.map((s) => ({ a: toLocal(s.a), b: toLocal(s.b) }));
  const box = bboxOfPoints(local.flatMap((s) => [s.a, s.b]));
  if (!box) return NOTHING;
  const frame = gridOver(box, cell, maxCells);
  if (frame.width < 8 || frame.height < 8) return NOTHING;

  const body = wallBodies(local, frame, maxHalf, minThick);
  if (body.count() < MIN_BODY_CELLS) return NOTHING;
  const bodies = { frame, angle, words: body.words };
  return {
    faces: outlineFaces(body, frame, local).map(({ a, b }) => ({
      a: rot(a, cos, sin),
      b: rot(b, cos, sin),
      ids: [],
      layer: "region",
    })),
    coverage: coverageOf(local, body, frame),
    inBody: bodyTest(bodies),
    bodies,
  };
}

/** Metres. Coarser cells lose thin walls. */
const COARSEST_CELL = 0.05;

/** A site with many buildings may have four times as many cells, if that is enough to show all its walls. */
function gridOver(box: BBox, cell: number, maxCells: number): GridFrame {
  const frame = fitGrid(box, 0.5, cell, maxCells);
  if (frame.cell <= COARSEST_CELL) return frame;
  const finer = fitGrid(box, 0.5, cell, 4 * maxCells);
  return finer.cell <= COARSEST_CELL ? finer : frame;
}

/** The share of the drawn length that lies in a body or beside one. */
function coverageOf(lines: readonly Segment[], body: BitGrid, frame: GridFrame): number {
  let coveredLength = 0;
  let total = 0;
  for (const { a, b } of lines) {
    const length = dist(a, b);
    total += length;
    const [x, y] = cellOf([(a[0] + b[0]) / 2, (a[1] + b[1]) / 2], frame);
    if (AROUND.some(([dx, dy]) => body.has(x + dx, y + dy))) coveredLength += length;
  }
  return total > 0 ? coveredLength / total : 0;
}

/** A cell and those beside it. */
const AROUND = [-1, 0, 1].flatMap((dx) => [-1, 0, 1].map((dy): Point => [dx, dy]));

const cellOf = (p: Point, { x0, y0, cell }: GridFrame): Point => [
  Math.round((p[0] - x0) / cell),
  Math.round((p[1] - y0) / cell),
];

function outlineFaces(body: BitGrid, frame: GridFrame, drawn: readonly Segment[]): Segment[] {
  const { x0, y0, cell } = frame;
  const lines = axisLines(drawn);
  const stepped = new SteppedLines(drawn, cell);
  const slanted = new SlantedLines(drawn, cell);
  return traceOutlines(body).flatMap((outline) => {
    const corners = onDrawnCells(outline);
    const closed = simplify([...corners, corners[0]], 1.2);
    const ring = closed.slice(1).map(([x, y]): Point => [x0 + x * cell, y0 + y * cell]);
    if (ring.length < 2) return [];
    return outlineEdges(snapRing(ring, lines, SNAP_CELLS * cell), slanted)
      .filter(({ a, b }) => dist(a, b) >= 2.5 * cell)
      .flatMap((edge) => edgeFaces(edge, lines, stepped, cell));
  });
}

const SNAP_CELLS = 1.6;

/**
 * A drawn point fills the cell whose lower left corner is nearest to it. So the left and lower outlines of a body run
 * where its lines were drawn, and the right and upper ones a cell beyond: those move back.
 */
const onDrawnCells = (ring: Ring): Ring =>
  ring.map(([x, y], i) => {
    const [beforeX, beforeY] = ring[(i || ring.length) - 1];
    const [afterX, afterY] = ring[(i + 1) % ring.length];
    const onRightSide = y > beforeY || afterY > y;
    const onUpperSide = x < beforeX || afterX < x;
    return [onRightSide ? x - 1 : x, onUpperSide ? y - 1 : y];
  });

/** The edges of a ring; those that were traced from one slanted line make one edge on that line. */
function outlineEdges(ring: Ring, slanted: SlantedLines): Segment[] {
  const next = (i: number) => (i + 1) % ring.length;
  const lines = ring.map((a, i) => slanted.under(a, ring[next(i)]));
  return ring.flatMap((a, i) => {
    const line = lines[i];
    if (!line) return [{ a, b: ring[next(i)] }];
    if (lines[(i || ring.length) - 1] === line) return [];
    let last = i;
    while (lines[next(last)] === line) last = next(last);
    return [{ a: onLine(a, line), b: onLine(ring[next(last)], line) }];
  });
}

const onLine = (p: Point, { a, b }: Segment): Point => closestPointOnSeg(p, a, b).point;

function edgeFaces({ a, b }: Segment, lines: AxisLines, stepped: SteppedLines, cell: number): Segment[] {
  const tolerance = SNAP_CELLS * cell;
  if (isSame(a[1], b[1])) {
    const y = snap(lines.y, a[1], tolerance);
    return [{ a: [a[0], y], b: [b[0], y] }];
  }
  if (isSame(a[0], b[0])) {
    const x = snap(lines.x, a[0], tolerance);
    return [{ a: [x, a[1]], b: [x, b[1]] }];
  }
  const pieces = stepped.under(a, b);
  return pieces.length ? pieces : [{ a, b }];
}
