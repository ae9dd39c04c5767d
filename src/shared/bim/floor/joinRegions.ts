import { add, dist, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import { BitGrid } from "../geometry/bitGrid";
import { DisjointSets } from "../geometry/disjointSets";
import type { GridFrame } from "../geometry/gridFrame";
import { square } from "../geometry/shapes";
import type { Barriers, FloorRaster } from "./floorRaster";
import { type Regions, regionRuns } from "./regions";
import { otherUseTest } from "./roomUses";

/** Which regions are one room. */
export interface JoinedRegions {
  /** For each region the lowest one of its room; 0 outside. */
  roomOf: Int32Array;
  /** Regions to which an open passage leads. */
  linked: ReadonlySet<number>;
  /** Rooms that are none but solid: chimneys, shafts, the inside of a wall. */
  solid: ReadonlySet<number>;
}

/** Metres over which two regions touch, at least. */
const CONTACT = 0.3;
const THICKEST_WALL = 0.4;
/** Metres. A nib beside a door may be drawn as one line, which is no wall. */
const LINE_NIB = 0.225;
/** Metres by which a wall reaches into a doorway. */
const NIB = 0.25;
/** Metres from the middle of a doorway to either side of its wall. */
const DEEPEST = 0.5;
/** Square metres. */
const SMALL_POCKET = 2.5;
const LARGEST_CHIMNEY = 1.5;

export function joinRegions(
  raster: FloorRaster,
  regions: Regions,
  { doors, names }: Pick<Barriers, "doors" | "names">,
): JoinedRegions {
  const { cell } = raster.frame;
  const { sizes, hasCore, isOutside } = regions;
  const sets = new DisjointSets(sizes.length);
  const contacts = contactsOverLines(raster, regions);
  const linked = new Set<number>();
  const doorways: [number, number][] = [];
  for (const { pair, isDoorway } of passages(raster, regions)) {
    if (isDoorway || pair.some((region) => isOutside[region])) {
      for (const region of pair) linked.add(region);
      doorways.push(pair);
    } else sets.join(...pair);
  }
  const areOfOtherUse = otherUseTest(raster, regions, names);
  const sidesOfDoors = regionsAtDoors(raster, regions, doors);
  const hasDoorBetween = (...pair: [number, number]) =>
    sidesOfDoors.some((sides) => pair.every((one) => sides.includes(one)));
  // A single line parts no rooms but those that can't be one, or have a door in it. Pockets side by side are one thing:
  // treads, tiles, a cupboard.
  for (const [region, others] of contacts) {
    for (const [other, cells] of others) {
      const areAlike = !isOutside[region] && !isOutside[other] && hasCore[region] === hasCore[other];
      if (!areAlike || cells * cell < CONTACT) continue;
      if (!areOfOtherUse(region, other) && !hasDoorBetween(region, other)) sets.join(region, other);
    }
  }

  joinRoundabouts(sets, regions, doorways);

  const entered = new Set(sidesOfDoors.flat());
  const solid = new Set<number>();
  const parts: [number, number][] = [];
  for (const pocket of sets.groups()) {
    if (pocket[0] === 0 || hasCore[pocket[0]]) continue;
    const around = new Map<number, number>();
    for (const region of pocket) {
      for (const [other, cells] of contacts.get(region) ?? []) {
        if (!isOutside[other] && !hasCore[other]) continue;
        const room = isOutside[other] ? 0 : sets.lowest(other);
        around.set(room, (around.get(room) ?? 0) + cells);
      }
    }
    const neighbours = [...around.keys()].filter((room) => (around.get(room) ?? 0) * cell >= CONTACT);
    const size = pocket.reduce((sum, region) => sum + sizes[region], 0) * cell * cell;
    const hasDoor = pocket.some((region) => entered.has(region));
    // A counter, a cupboard, a bed; but not a corridor with a cupboard at its end.
    const isOpen = size < SMALL_POCKET || !hasDoor || (around.get(neighbours[0]) ?? 0) * cell > 1.6 * Math.sqrt(size);
    if (neighbours.length === 1 && neighbours[0] !== 0 && isOpen) parts.push([pocket[0], neighbours[0]]);
    else if (neighbours.length > 1 && size < SMALL_POCKET && !hasDoor) {
      // Between two rooms, or a room and the open: but there larger ones are steps and planted beds before a porch.
      if (neighbours.includes(0) && size > LARGEST_CHIMNEY) parts.push([pocket[0], 0]);
      else solid.add(pocket[0]);
    }
  }
  for (const pair of parts) sets.join(...pair);
  const roomOf = Int32Array.from(sizes, (_, region) => (isOutside[region] ? 0 : sets.lowest(region)));
  return { roomOf, linked, solid };
}

/**
 * Two flights of a stair lead from one landing to the other, narrow as corridors, and all four are one room. So is what
 * lies round an island.
 */
function joinRoundabouts(sets: DisjointSets, { corridors, isOutside }: Regions, doorways: readonly [number, number][]) {
  const known = new Map<string, number>();
  for (const corridor of corridors) {
    const ends = doorways.filter((pair) => pair.includes(corridor)).map(([p, q]) => (p === corridor ? q : p));
    if (ends.some((region) => isOutside[region])) continue;
    const rooms = [...new Set(ends.map((region) => sets.lowest(region)))].sort((p, q) => p - q);
    const other = rooms.length === 1 ? rooms[0] : known.get(rooms.join());
    if (other === undefined) known.set(rooms.join(), corridor);
    else for (const room of [other, ...rooms]) sets.join(corridor, room);
  }
}

/** How many cells of wall lines that are no walls lie between two regions. */
function contactsOverLines(
  { soft, hard, frame }: FloorRaster,
  { labels, hasCore }: Regions,
): Map<number, Map<number, number>> {
  const { width, height } = frame;
  const deep = Math.round(THICKEST_WALL / frame.cell);
  const contacts = new Map<number, Map<number, number>>();
  const count = (region: number, other: number) => {
    const others = contacts.get(region) ?? new Map<number, number>();
    contacts.set(region, others);
    others.set(other, (others.get(other) ?? 0) + 1);
  };
  /** The regions on both sides of a line, which is one cell wide and free of others by one more. */
  const touch = (at: number, step: number) => {
    const before = labels[at - 2 * step] || labels[at - 3 * step];
    const after = labels[at + 2 * step] || labels[at + 3 * step];
    if (before === after || before === 0 || after === 0) return;
    // A room that runs on between the faces of a wall touches none of those behind it.
    const areRooms = hasCore[before] && hasCore[after];
    if (areRooms && (labels[at - deep * step] !== before || labels[at + deep * step] !== after)) return;
    count(before, after);
    count(after, before);
  };
  for (const { y, from, to } of soft.and(hard.inverted()).runs()) {
    if (y < 3 || y >= height - 3) continue;
    for (let x = Math.max(3, from); x < Math.min(width - 3, to); x++) {
      touch(y * width + x, 1);
      touch(y * width + x, width);
    }
  }
  return contacts;
}

/**
 * Where regions of one free area meet. A doorway has a wall on either side; what is narrow only beside a line or a thing
 * in the room is none, nor is the mouth of a nook that is hardly wider itself.
 */
function passages({ free, hard, frame, passage }: FloorRaster, regions: Regions) {
  const { labels, sizes, isOutside, shared } = regions;
  const { width, cell } = frame;
  const meetings = new Map<number, number[]>();
  const meet = (at: number, next: number) => {
    const p = labels[at];
    const q = labels[next];
    if (p === q || p === 0 || q === 0) return;
    const key = Math.min(p, q) * sizes.length + Math.max(p, q);
    const cells = meetings.get(key);
    if (cells) cells.push(at);
    else meetings.set(key, [at]);
  };
  for (const { y, from, to } of shared.runs()) {
    for (let x = from; x < to; x++) {
      const at = y * width + x;
      if (x + 1 < to) meet(at, at + 1);
      if (free.has(x, y + 1)) meet(at, at + width);
    }
  }
  if (meetings.size === 0) return [];
  // The outline of the house may be a line.
  const outside = new BitGrid(width, frame.height);
  for (const run of regionRuns(free, labels)) if (isOutside[run.region]) outside.fill(run);
  const atWall = hard.dilate(square(Math.round(LINE_NIB / cell))).or(outside.dilate(square(7)));
  const sidesBehind = sidesCounter(frame, labels);
  return [...meetings].map(([key, cells]) => {
    const pair: [number, number] = [Math.floor(key / sizes.length), key % sizes.length];
    const isDoorway = piecesOf(cells, width).every((piece) => {
      const [one, other] = extremes(piece, width);
      const isNarrow = Math.hypot(one[0] - other[0], one[1] - other[1]) * cell <= 1.25 * passage;
      const isWalled = atWall.has(...one) && atWall.has(...other);
      // At the mouth of a nook no wall ends: one turns away.
      const isMouth = Math.max(sidesBehind(one, other, pair), sidesBehind(other, one, pair)) === 1;
      return isNarrow && isWalled && !isMouth;
    });
    return { pair, isDoorway };
  });
}

/** Tells to how many sides the floor of two regions runs on behind one end of the passage between them. */
function sidesCounter({ cell, width }: GridFrame, labels: Regions["labels"]) {
  return (end: Point, opposite: Point, pair: readonly number[]): number => {
    const outward = norm(sub(end, opposite));
    const within = add(end, mul(outward, NIB / cell));
    const isOpen = (side: number) => {
      for (let aside = 0; aside * cell <= DEEPEST; aside++) {
        const [x, y] = add(within, mul(perp(outward), aside * side)).map(Math.round);
        if (pair.includes(labels[y * width + x])) return true;
      }
      return false;
    };
    return [1, -1].filter(isOpen).length;
  };
}

/** The regions on the two sides of each closed door. */
function regionsAtDoors({ frame, toGrid }: FloorRaster, { labels }: Regions, doors: Barriers["doors"]) {
  const { x0, y0, cell, width, height } = frame;
  return doors.flatMap((line) => {
    const [a, b] = [toGrid(line.a), toGrid(line.b)];
    const length = dist(a, b);
    if (length < 0.5) return [];
    const sides = [-0.3, 0.3].flatMap((side) => {
      const x = Math.round(((a[0] + b[0]) / 2 - ((b[1] - a[1]) / length) * side - x0) / cell);
      const y = Math.round(((a[1] + b[1]) / 2 + ((b[0] - a[0]) / length) * side - y0) / cell);
      return x >= 0 && y >= 0 && x < width && y < height ? [labels[y * width + x]] : [];
    });
    return [sides];
  });
}

/** Cells that hang together, with breaks of up to two cells. */
function piecesOf(cells: readonly number[], width: number): number[][] {
  const rest = new Set(cells);
  const pieces: number[][] = [];
  for (const first of cells) {
    if (!rest.delete(first)) continue;
    const piece = [first];
    for (const at of piece) {
      for (let dy = -3; dy <= 3; dy++) {
        for (let dx = -3; dx <= 3; dx++) if (rest.delete(at + dy * width + dx)) piece.push(at + dy * width + dx);
      }
    }
    pieces.push(piece);
  }
  return pieces;
}

/** The two cells farthest apart, or nearly. */
function extremes(cells: readonly number[], width: number): [number, number][] {
  const farthestFrom = ([x, y]: [number, number]) => {
    let farthest: [number, number] = [x, y];
    let longest = 0;
    for (const at of cells) {
      const cell: [number, number] = [at % width, Math.floor(at / width)];
      const length = Math.hypot(cell[0] - x, cell[1] - y);
      if (length <= longest) continue;
      longest = length;
      farthest = cell;
    }
    return farthest;
  };
  const one = farthestFrom([cells[0] % width, Math.floor(cells[0] / width)]);
  return [one, farthestFrom(one)];
}
