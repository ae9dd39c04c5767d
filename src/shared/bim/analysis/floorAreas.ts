import { bboxOfPoints } from "../../geometry/box";
import { type OrientedBox, orientedBBox } from "../../geometry/hull";
import { ccw, cleanRing, polygonArea, type Ring } from "../../geometry/polygon";
import { closestPointOnSeg, type Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { type Area, areasOf } from "../geometry/areas";
import { axisLines, snapRing } from "../geometry/axisLines";
import { BitGrid, type Run } from "../geometry/bitGrid";
import { DisjointSets } from "../geometry/disjointSets";
import { fitGrid, type GridFrame } from "../geometry/gridFrame";
import { dominantSegAngle, rot } from "../geometry/mainDirection";
import { offsetPolygon } from "../geometry/offsetPolygon";
import { simplify, traceOutlines } from "../geometry/outlines";
import { octagon, square } from "../geometry/shapes";
import { SlantedLines } from "../walls/slantedLines";
import { type WallAxis, wallPolygon } from "../walls/wallAxis";

export interface Barriers {
  walls: readonly WallAxis[];
  columns: readonly Ring[];
  /** Closed doors and glazing: they part rooms like walls. */
  closings: readonly Segment[];
  /** All lines drawn as walls. Alone, such a line parts rooms only where it runs from wall to wall. */
  lines: readonly Segment[];
}

export interface FloorAreas {
  /** Clear outlines. */
  rings: Ring[];
  /** Square metres, without what stands inside. */
  sizes: number[];
  /** Whether an open passage leads there. */
  isLinked: boolean[];
  /** Chimneys and the like: closed shapes between rooms, or a room and the open. */
  masonry: OrientedBox[];
  /** Share of both that a ring and the area have in common. */
  match: (area: number, ring: Ring) => number;
  /** Share of a ring that areas cover. */
  covered: (ring: Ring) => number;
}

const CELL = 0.025;
const MAX_CELLS = 8_000_000;
/** Metres. Narrower passages between walls part two rooms without any sign of a door. */
const PASSAGE = 1;
/** Square metres. */
const SMALLEST_ROOM = 1;
const SMALL_POCKET = 2.5;
const CORRIDOR = 1.5;
/** Metres. */
const BESIDE = 4;

export function floorAreas({ walls, columns, closings, lines }: Barriers): FloorAreas {
  const all = [...lines, ...closings];
  const angle = dominantSegAngle(all.length ? all : walls.map(({ start, end }) => ({ a: start, b: end })));
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  const toLocal = (p: Readonly<Point>) => rot(p, cos, -sin);
  const local = (s: Readonly<Segment>) => ({ a: toLocal(s.a), b: toLocal(s.b) });
  const solids = [...walls.map((wall) => wallPolygon(wall) as Ring), ...columns].map((ring) => ring.map(toLocal));
  const shut = closings.map(local);
  const drawn = lines.map(local);
  const core = bboxOfPoints([...solids.flat(), ...shut.flatMap((s) => [s.a, s.b])]);
  // Balconies and terraces beside the walls, but not the whole site.
  const isBeside = ([x, y]: Point) =>
    core && x > core.minX - BESIDE && x < core.maxX + BESIDE && y > core.minY - BESIDE && y < core.maxY + BESIDE;
  const box =
    core &&
    bboxOfPoints([
      [core.minX, core.minY],
      [core.maxX, core.maxY],
      ...drawn.flatMap((s) => (isBeside(s.a) && isBeside(s.b) ? [s.a, s.b] : [])),
    ]);
  if (!box) return { rings: [], sizes: [], isLinked: [], masonry: [], match: () => 0, covered: () => 0 };
  const frame = fitGrid(box, 1.2, CELL, MAX_CELLS);
  const { width, height, cell } = frame;
  const perCell = cell * cell;

  const hard = new BitGrid(width, height);
  for (const ring of solids) fillRing(hard, ring, frame);
  drawLines(hard, shut, frame);
  const soft = new BitGrid(width, height);
  drawLines(soft, drawn, frame);
  // Breaks of up to 5 cm in a line are none.
  const free = hard.or(soft).dilate(square(1)).inverted();

  const labels = new Int32Array(width * height);
  const sizes: number[] = [0];
  const hasCore: boolean[] = [false];
  const isOutside: boolean[] = [true];
  const paint = (area: Area, core: boolean): number => {
    const id = sizes.length;
    sizes.push(area.size);
    hasCore.push(core);
    isOutside.push(false);
    for (const { y, from, to } of area.runs) labels.fill(id, y * width + from, y * width + to);
    return id;
  };
  const atRim = (area: Area, margin: number) =>
    area.runs.some(
      ({ y, from, to }) => y <= margin || y >= height - 1 - margin || from <= margin || to >= width - margin,
    );

  // Narrow passages part a free area into rooms: each core grows back, all at one pace.
  const reach = Math.max(1, Math.round(PASSAGE / 2 / cell) - 1);
  const wide = free.erode(octagon(reach));
  const areas = areasOf(free).filter((area) => area.size * perCell > 0.01);
  areas.forEach((area, i) => {
    for (const { y, from, to } of area.runs) labels.fill(i + 1, y * width + from, y * width + to);
  });
  const coresOf = areas.map((): Area[] => []);
  for (const core of areasOf(wide)) {
    const [{ y, from }] = core.runs;
    const area = labels[y * width + from];
    if (area > 0 && core.size * perCell >= 0.02) coresOf[area - 1].push(core);
  }
  labels.fill(0);
  const shared = new BitGrid(width, height);
  const front: number[] = [];
  areas.forEach((area, i) => {
    const cores = coresOf[i];
    if (cores.length < 2) {
      const id = paint(area, cores.length > 0);
      isOutside[id] = atRim(area, 0);
      return;
    }
    for (const run of area.runs) shared.fill(run);
    for (const core of cores) {
      const id = paint(core, true);
      isOutside[id] = atRim(core, reach + 1);
    }
  });
  const isShared = front.length === 0 && shared.count() > 0;
  if (isShared) {
    const cores = wide.and(shared);
    const addRim = (grid: BitGrid) => {
      for (const { y, from, to } of grid.and(grid.erode(square(1)).inverted()).runs()) {
        for (let x = from; x < to; x++) if (labels[y * width + x] > 0) front.push(y * width + x);
      }
    };
    addRim(cores);
    const grow = (within: BitGrid) => {
      for (let i = 0; i < front.length; i++) {
        const at = front[i];
        const id = labels[at];
        for (const to of [at - 1, at + 1, at - width, at + width]) {
          if (labels[to] !== 0 || !within.has(to % width, (to / width) | 0)) continue;
          labels[to] = id;
          sizes[id]++;
          front.push(to);
        }
      }
    };
    const opened = cores.dilate(octagon(reach + 1)).and(shared);
    grow(opened);
    // What is too narrow for a core and leads from one room to others is a corridor.
    for (const area of areasOf(shared.and(opened.inverted()))) {
      if (area.size * perCell < CORRIDOR) continue;
      const beside = new Set<number>();
      for (const { y, from, to } of area.runs) {
        beside.add(labels[y * width + from - 1]).add(labels[y * width + to]);
        for (let x = from; x < to; x++) beside.add(labels[(y - 1) * width + x]).add(labels[(y + 1) * width + x]);
      }
      beside.delete(0);
      if (beside.size < 2) continue;
      paint(area, true);
      for (const { y, from, to } of area.runs) for (let x = from; x < to; x++) front.push(y * width + x);
    }
    grow(shared);
  }
  const count = sizes.length - 1;

  // What touches over a line that is no wall.
  const contact = new Map<number, Map<number, number>>();
  const touch = (p: number, q: number) => {
    if (p === q || p === 0 || q === 0) return;
    for (const [i, j] of [
      [p, q],
      [q, p],
    ]) {
      const of = contact.get(i) ?? new Map<number, number>();
      of.set(j, (of.get(j) ?? 0) + 1);
      contact.set(i, of);
    }
  };
  for (const { y, from, to } of soft.and(hard.inverted()).runs()) {
    if (y < 3 || y >= height - 3) continue;
    for (let x = Math.max(3, from); x < Math.min(width - 3, to); x++) {
      const at = y * width + x;
      touch(labels[at - 2] || labels[at - 3], labels[at + 2] || labels[at + 3]);
      touch(labels[at - 2 * width] || labels[at - 3 * width], labels[at + 2 * width] || labels[at + 3 * width]);
    }
  }
  const sets = new DisjointSets(count + 1);
  // A doorway has a wall on either side. What is narrow only beside a line or a thing in the room is none.
  const passages = new Map<number, number[]>();
  for (const { y, from, to } of shared.runs()) {
    for (let x = from; x < to; x++) {
      const at = y * width + x;
      if (labels[at + 1] === labels[at] && labels[at + width] === labels[at]) continue;
      for (const next of [x + 1 < to ? at + 1 : at, free.has(x, y + 1) ? at + width : at]) {
        const [p, q] = [labels[at], labels[next]];
        if (p === q || p === 0 || q === 0) continue;
        const key = Math.min(p, q) * (count + 1) + Math.max(p, q);
        const cells = passages.get(key);
        if (cells) cells.push(at);
        else passages.set(key, [at]);
      }
    }
  }
  // The outline of the house may be a line.
  const outside = new BitGrid(width, height);
  if (passages.size > 0) {
    for (const { y, from, to } of free.runs()) {
      for (let x = from; x < to; ) {
        const id = labels[y * width + x];
        let end = x + 1;
        while (end < to && labels[y * width + end] === id) end++;
        if (isOutside[id]) outside.fill({ y, from: x, to: end });
        x = end;
      }
    }
  }
  const atWall = hard.dilate(square(5)).or(outside.dilate(square(7)));
  const linked = new Set<number>();
  for (const [key, cells] of passages) {
    const [p, q] = [Math.floor(key / (count + 1)), key % (count + 1)];
    const isDoorway = piecesOf(cells, width).every((piece) => {
      const [one, other] = extremes(piece, width);
      const isNarrow = Math.hypot(one[0] - other[0], one[1] - other[1]) * cell <= 1.25 * PASSAGE;
      return isNarrow && atWall.has(...one) && atWall.has(...other);
    });
    if (isDoorway || isOutside[p] || isOutside[q]) linked.add(p).add(q);
    else sets.join(p, q);
  }
  const joinAlike = (core: boolean) => {
    for (const [id, others] of contact) {
      for (const [other, cells] of others) {
        if (other < id || isOutside[id] || isOutside[other] || hasCore[id] !== core || hasCore[other] !== core)
          continue;
        if (cells * cell >= 0.3) sets.join(id, other);
      }
    }
  };
  // A single line parts no rooms. Pockets side by side are one thing: treads, tiles, a cupboard.
  joinAlike(true);
  joinAlike(false);
  // What lies on either side of a door.
  const entered = new Set<number>();
  for (const { a, b } of shut) {
    const length = dist(a, b);
    if (length < 0.5) continue;
    for (const side of [-0.3, 0.3]) {
      const x = Math.round(((a[0] + b[0]) / 2 - ((b[1] - a[1]) / length) * side - frame.x0) / cell);
      const y = Math.round(((a[1] + b[1]) / 2 + ((b[0] - a[0]) / length) * side - frame.y0) / cell);
      if (x >= 0 && y >= 0 && x < width && y < height) entered.add(labels[y * width + x]);
    }
  }
  const isSolid = new Set<number>();
  const groups = sets.groups().filter(([first]) => first > 0);
  const joins: [number, number][] = [];
  for (const group of groups) {
    if (hasCore[group[0]]) continue;
    const around = new Map<number, number>();
    for (const id of group) {
      for (const [other, cells] of contact.get(id) ?? []) {
        if (!isOutside[other] && !hasCore[other]) continue;
        const root = isOutside[other] ? 0 : sets.lowest(other);
        around.set(root, (around.get(root) ?? 0) + cells);
      }
    }
    const neighbours = [...around].filter(([, cells]) => cells * cell >= 0.3).map(([root]) => root);
    const size = group.reduce((sum, id) => sum + sizes[id], 0) * perCell;
    // A counter, a cupboard, a bed; but not a corridor with a cupboard at its end.
    const isOpen =
      size < SMALL_POCKET ||
      !group.some((id) => entered.has(id)) ||
      (around.get(neighbours[0]) ?? 0) * cell > 0.4 * 4 * Math.sqrt(size);
    if (neighbours.length === 1 && neighbours[0] !== 0 && isOpen) joins.push([group[0], neighbours[0]]);
    // Between two rooms, or a room and the open: a chimney, a shaft, the inside of a wall.
    else if (neighbours.length > 1 && size < SMALL_POCKET && !group.some((id) => entered.has(id)))
      isSolid.add(group[0]);
  }
  for (const [pocket, room] of joins) sets.join(pocket, room);

  const rings: Ring[] = [];
  const rooms: number[] = [];
  const links: boolean[] = [];
  const roomOf = new Int32Array(count + 1);
  const snapLines = axisLines([
    ...drawn,
    ...solids.flatMap((ring) => ring.map((a, i) => ({ a, b: ring[(i + 1) % ring.length] }))),
  ]);
  const slanted = new SlantedLines(drawn, cell);
  const runsOfRoom = new Map<number, Run[]>();
  const rootOf = Int32Array.from({ length: count + 1 }, (_, id) => (id === 0 || isOutside[id] ? 0 : sets.lowest(id)));
  for (const root of rootOf) if (root > 0) runsOfRoom.set(root, []);
  for (const { y, from, to } of free.runs()) {
    for (let x = from; x < to; ) {
      const id = labels[y * width + x];
      let end = x + 1;
      while (end < to && labels[y * width + end] === id) end++;
      runsOfRoom.get(rootOf[id])?.push({ y, from: x, to: end });
      x = end;
    }
  }
  const hardRows = new Map<number, Run[]>();
  for (const run of hard.runs()) {
    const row = hardRows.get(run.y);
    if (row) row.push(run);
    else hardRows.set(run.y, [run]);
  }
  const masonry: OrientedBox[] = [];
  for (const [root, runs] of runsOfRoom) {
    const size = runs.reduce((sum, run) => sum + run.to - run.from, 0);
    if (isSolid.has(root)) {
      const block = blockOf(runs, size, frame);
      if (block) masonry.push({ ...block, corners: block.corners.map((p) => rot(p, cos, sin)) as Corners });
      continue;
    }
    if (size * perCell < SMALLEST_ROOM * 0.9) continue;
    // A grid of its own, as large as the room.
    const left = runs.reduce((v, run) => Math.min(v, run.from), width) - 6;
    const right = runs.reduce((v, run) => Math.max(v, run.to), 0) + 6;
    const low = runs[0].y - 6;
    const high = runs[runs.length - 1].y + 7;
    const grid = new BitGrid(right - left, high - low);
    for (const { y, from, to } of runs) grid.fill({ y: y - low, from: from - left, to: to - left });
    const around = new BitGrid(right - left, high - low);
    for (let y = low; y < high; y++) {
      for (const { from, to } of hardRows.get(y) ?? []) {
        if (to > left && from < right)
          around.fill({ y: y - low, from: Math.max(0, from - left), to: Math.min(right, to) - left });
      }
    }
    // Over the lines inside, and back to the walls.
    const whole = grid.dilate(square(3)).erode(square(3)).or(grid).and(around.inverted());
    if (whole.erode(octagon(Math.round(0.25 / cell))).count() === 0) continue;
    const room = whole.dilate(square(1)).and(around.inverted());
    const outlines = traceOutlines(room).filter((ring) => polygonArea(ring) > 0);
    const outline = outlines.sort((p, q) => polygonArea(q) - polygonArea(p))[0];
    if (!outline) continue;
    const corners = onDrawnCells(outline.map(([x, y]): Point => [x + left, y + low]));
    const ring = simplify([...corners, corners[0]], 1.5)
      .slice(1)
      .map(([x, y]): Point => [frame.x0 + x * cell, frame.y0 + y * cell]);
    const snapped = cleanRing(
      snapRing(ring, snapLines, 2 * cell).map((p, i, list) => {
        const line = slanted.under(list[(i || list.length) - 1], p) ?? slanted.under(p, list[(i + 1) % list.length]);
        return line ? closestPointOnSeg(p, line.a, line.b).point : p;
      }),
      0.01,
    );
    if (snapped.length < 3 || polygonArea(snapped) < SMALLEST_ROOM) continue;
    links.push(rootOf.some((of, id) => of === root && linked.has(id)));
    rings.push(ccw(snapped).map((p) => rot(p, cos, sin)));
    rooms.push(size);
    for (let id = 1; id <= count; id++) if (rootOf[id] === root) roomOf[id] = rings.length;
  }

  const cellsIn = (ring: Ring): { size: number; by: Map<number, number> } => {
    const by = new Map<number, number>();
    let size = 0;
    for (const { y, from, to } of ringRuns(ring.map(toLocal), frame)) {
      for (let x = Math.max(0, from); x < Math.min(width, to); x++) {
        size++;
        const room = roomOf[labels[y * width + x]];
        if (room) by.set(room - 1, (by.get(room - 1) ?? 0) + 1);
      }
    }
    return { size, by };
  };
  const known = new Map<Ring, ReturnType<typeof cellsIn>>();
  const cells = (ring: Ring) => {
    const found = known.get(ring) ?? cellsIn(ring);
    known.set(ring, found);
    return found;
  };
  return {
    rings,
    sizes: rings.map((ring, i) =>
      Math.min(polygonArea(ring), rooms[i] * perCell * 1.02 + 0.05 * Math.sqrt(polygonArea(ring))),
    ),
    isLinked: links,
    masonry,
    match: (area, ring) => {
      const { size, by } = cells(ring);
      const common = by.get(area) ?? 0;
      return common / (size + rooms[area] - common);
    },
    covered: (ring) => {
      const { size, by } = cells(ring);
      return [...by.values()].reduce((sum, n) => sum + n, 0) / Math.max(1, size);
    },
  };
}

type Corners = OrientedBox["corners"];

/** The rectangle that an area fills, out to the lines round it; null when it is no block. */
function blockOf(runs: readonly Run[], size: number, { x0, y0, cell }: GridFrame): OrientedBox | null {
  const ends = runs.flatMap(({ y, from, to }): Point[] => [
    [from, y],
    [to - 1, y],
  ]);
  const { width, height, corners } = orientedBBox(ends);
  if (Math.min(width, height) * cell < 0.15 || size < 0.7 * (width + 1) * (height + 1)) return null;
  return orientedBBox(offsetPolygon(corners, 2).map(([x, y]): Point => [x0 + x * cell, y0 + y * cell]));
}

/** Cells that hang together, with breaks of up to two cells. */
function piecesOf(cells: readonly number[], width: number): number[][] {
  const rest = new Set(cells);
  const pieces: number[][] = [];
  for (const first of cells) {
    if (!rest.delete(first)) continue;
    const piece = [first];
    for (let i = 0; i < piece.length; i++) {
      for (let dy = -3; dy <= 3; dy++)
        for (let dx = -3; dx <= 3; dx++)
          if (rest.delete(piece[i] + dy * width + dx)) piece.push(piece[i] + dy * width + dx);
    }
    pieces.push(piece);
  }
  return pieces;
}

/** The two cells farthest apart, or nearly. */
function extremes(cells: readonly number[], width: number): [number, number][] {
  const at = (i: number): [number, number] => [i % width, Math.floor(i / width)];
  const farthest = ([x, y]: [number, number]) =>
    cells.reduce<[number, number]>(
      (best, i) => {
        const c = at(i);
        return Math.hypot(c[0] - x, c[1] - y) > Math.hypot(best[0] - x, best[1] - y) ? c : best;
      },
      [x, y],
    );
  const one = farthest(at(cells[0]));
  return [one, farthest(one)];
}

/** Free areas begin a cell after the line on their left and below. */
const onDrawnCells = (ring: Ring): Ring =>
  ring.map(([x, y], i) => {
    const [beforeX, beforeY] = ring[(i || ring.length) - 1];
    const [afterX, afterY] = ring[(i + 1) % ring.length];
    const onLeftSide = y < beforeY || afterY < y;
    const onLowerSide = x > beforeX || afterX > x;
    return [onLeftSide ? x - 1 : x, onLowerSide ? y - 1 : y];
  });

function drawLines(grid: BitGrid, lines: readonly Segment[], { x0, y0, cell, width, height }: GridFrame): void {
  for (const { a, b } of lines) {
    const ax = (a[0] - x0) / cell;
    const ay = (a[1] - y0) / cell;
    const dx = (b[0] - x0) / cell - ax;
    const dy = (b[1] - y0) / cell - ay;
    const steps = Math.ceil(2 * Math.max(Math.abs(dx), Math.abs(dy))) + 1;
    for (let i = 0; i <= steps; i++) {
      const x = Math.round(ax + (dx * i) / steps);
      const y = Math.round(ay + (dy * i) / steps);
      if (x >= 0 && y >= 0 && x < width && y < height) grid.set(x, y);
    }
  }
}

function* ringRuns(ring: Ring, { x0, y0, cell, height }: GridFrame) {
  const ys = ring.map((p) => (p[1] - y0) / cell);
  const first = Math.max(0, Math.ceil(Math.min(...ys) - 0.001));
  const last = Math.min(height - 1, Math.floor(Math.max(...ys) + 0.001));
  for (let y = first; y <= last; y++) {
    const hits: number[] = [];
    for (let i = 0; i < ring.length; i++) {
      const [px, py] = ring[i];
      const [qx, qy] = ring[(i + 1) % ring.length];
      const p = (py - y0) / cell;
      const q = (qy - y0) / cell;
      const at = Math.min(y + 1e-6, last + 1);
      if (p <= at === q <= at) continue;
      hits.push((px - x0) / cell + (((qx - px) / cell) * (at - p)) / (q - p));
    }
    hits.sort((a, b) => a - b);
    for (let i = 0; i + 1 < hits.length; i += 2)
      yield { y, from: Math.ceil(hits[i] - 0.001), to: Math.floor(hits[i + 1] + 0.001) + 1 };
  }
}

function fillRing(grid: BitGrid, ring: Ring, frame: GridFrame): void {
  for (const { y, from, to } of ringRuns(ring, frame)) {
    const run = { y, from: Math.max(0, from), to: Math.min(frame.width, to) };
    if (run.to > run.from) grid.fill(run);
  }
}
