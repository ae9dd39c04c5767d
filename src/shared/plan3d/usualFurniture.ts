import { type RoomFunction, roomFunctionOf } from "../bim/roomFunctions";
import { bboxOfPoints } from "../geometry/box";
import { ccw, centreOf, pointInPolygon } from "../geometry/polygon";
import { distPointSeg } from "../geometry/segment";
import { add, dist, dot, mul, norm, type Point, perp, sub } from "../geometry/vector";
import type { ExtraPiece } from "../reading/furniture/labels";
import type { PieceBox } from "../reading/furniture/pieceBox";
import type { NamedKind } from "../reading/furniture/vocabulary";

/** A room that wants furniture, in local metres. */
export interface RoomToFurnish {
  id: string;
  name: string;
  areaM2: number;
  /** Its clear floor. */
  polygon: Point[];
  doors: Point[];
  windows: Point[];
}

interface Need {
  kind: NamedKind;
  /** Along the wall and away from it, in metres; a smaller one where the first finds no place. */
  sizes: readonly Point[];
  /** In the middle of a wall, in a corner, across from the piece before it, or free in the room. */
  stands: "middle" | "corner" | "across" | "free";
  /** Taller than a window's sill. */
  isTall?: true;
  /** What belongs to it, from its middle: along the wall and away from it, and turned by so many degrees. */
  with?: readonly (readonly [kind: NamedKind, size: Point, at: Point, turnDeg: number])[];
  /** Square metres of a room that has one. */
  from?: number;
}

const BED: Need = {
  kind: "bed",
  sizes: [
    [1.6, 2],
    [0.9, 2],
  ],
  stands: "middle",
  with: [-1.05, 1.05].map((x) => ["nightstand", [0.45, 0.4], [x, -0.8], 0] as const),
};
const SINGLE_BED: Need = { kind: "bed", sizes: [[0.9, 2]], stands: "corner" };
const WARDROBE: Need = {
  kind: "wardrobe",
  sizes: [
    [1.8, 0.6],
    [1, 0.6],
  ],
  stands: "corner",
  isTall: true,
};
const DESK: Need = {
  kind: "desk",
  sizes: [[1.3, 0.65]],
  stands: "middle",
  with: [["chair", [0.45, 0.45], [0, 0.65], -90]],
};
const SHELF: Need = { kind: "shelf", sizes: [[1.2, 0.35]], stands: "corner", isTall: true };
const SOFA: Need = {
  kind: "sofa",
  sizes: [
    [2.2, 0.9],
    [1.6, 0.85],
  ],
  stands: "middle",
  with: [["coffee_table", [1.1, 0.6], [0, 1.15], 0]],
};
const TV: Need = { kind: "tv_unit", sizes: [[1.5, 0.4]], stands: "across" };
const PLANT: Need = { kind: "plant", sizes: [[0.45, 0.45]], stands: "corner" };
const TABLE: Need = {
  kind: "table",
  sizes: [[1.5, 0.9]],
  stands: "free",
  with: [-0.38, 0.38].flatMap((x) => [
    ["chair", [0.45, 0.45], [x, 0.7], -90] as const,
    ["chair", [0.45, 0.45], [x, -0.7], 90] as const,
  ]),
};
const COUNTER: Need = {
  kind: "kitchen",
  sizes: [
    [2.4, 0.6],
    [1.5, 0.6],
  ],
  stands: "corner",
};
const FRIDGE: Need = { kind: "fridge", sizes: [[0.7, 0.7]], stands: "corner", isTall: true };
const WC: Need = { kind: "wc", sizes: [[0.4, 0.65]], stands: "corner" };
const BASIN: Need = {
  kind: "basin",
  sizes: [
    [0.6, 0.45],
    [0.45, 0.35],
  ],
  stands: "corner",
};
const SHOWER: Need = { kind: "shower", sizes: [[0.9, 0.9]], stands: "corner" };
const APPLIANCE: Need = { kind: "appliance", sizes: [[0.6, 0.6]], stands: "corner" };

const LIVING = [SOFA, TV, { ...TABLE, from: 20 }, PLANT];
const KITCHEN = [COUNTER, FRIDGE, { ...TABLE, from: 12 }];
const BEDROOM = [BED, WARDROBE];

/** What is looked for first gets the better place. */
const NEEDS: Partial<Record<RoomFunction, readonly Need[]>> = {
  living: LIVING,
  kitchen: KITCHEN,
  "living-kitchen": [COUNTER, FRIDGE, SOFA, TV, TABLE, PLANT],
  dining: [TABLE, SHELF, PLANT],
  bedroom: BEDROOM,
  "master-bedroom": BEDROOM,
  "guest-bedroom": BEDROOM,
  "kids-bedroom": [SINGLE_BED, DESK, WARDROBE],
  bathroom: [SHOWER, WC, BASIN],
  wc: [WC, BASIN],
  office: [DESK, SHELF, PLANT],
  laundry: [APPLIANCE, APPLIANCE],
  closet: [WARDROBE, WARDROBE],
  storage: [SHELF],
};

/** Square metres of a room without a telling name that is taken for a bedroom. */
const BEDROOM_FROM = 8;
/** Metres, as a double bed is drawn. Little else in a flat is as large and as square. */
const DOUBLE_BED: Point = [1.6, 2];

/** What a plan shows already. */
export interface Shown {
  /** Objects of the drawing that nobody has named. */
  drawn?: readonly PieceBox[];
  /** Kinds of its furniture. */
  kinds?: ReadonlySet<string>;
}

/**
 * The furniture that rooms of their kind usually have: where something of its size is drawn, else along the walls, clear
 * of doors.
 */
export function usualFurniture(
  rooms: readonly RoomToFurnish[],
  { drawn = [], kinds = new Set() }: Shown = {},
): (ExtraPiece & { room: string })[] {
  const drawnIn = new Map(
    rooms.map((room) => [room, drawn.filter(({ center }) => pointInPolygon(center, room.polygon))]),
  );
  const uses = usesOf(rooms, drawnIn, kinds);
  return rooms.flatMap((room) => {
    const needs = (NEEDS[uses.get(room) ?? "other"] ?? []).filter(({ from = 0 }) => room.areaM2 >= from);
    return furnished(room, needs, drawnIn.get(room) ?? []).map((piece) => ({ ...piece, room: room.id }));
  });
}

/**
 * Of rooms without a telling name those with a drawn bed are bedrooms. The largest other one is the living room, where
 * there is none yet; the rest are bedrooms only in a plan that shows no beds.
 */
function usesOf(
  rooms: readonly RoomToFurnish[],
  drawnIn: ReadonlyMap<RoomToFurnish, readonly PieceBox[]>,
  kinds: ReadonlySet<string>,
): Map<RoomToFurnish, RoomFunction> {
  const uses = new Map(rooms.map((room) => [room, roomFunctionOf(room.name)]));
  const unnamed = rooms.filter((room) => uses.get(room) === "other" && room.areaM2 >= BEDROOM_FROM);
  const hasBed = (room: RoomToFurnish) => drawnIn.get(room)?.some((box) => isOfSize(box, DOUBLE_BED)) ?? false;
  const others = unnamed.filter((room) => !hasBed(room));
  const isLivingKnown =
    kinds.has("sofa") || [...uses.values()].some((use) => use === "living" || use === "living-kitchen");
  const living = isLivingKnown ? undefined : others.toSorted((a, b) => b.areaM2 - a.areaM2)[0];
  const showsBeds = kinds.has("bed") || others.length < unnamed.length;
  for (const room of unnamed) {
    if (room === living) uses.set(room, "living");
    else if (hasBed(room) || !showsBeds) uses.set(room, "bedroom");
  }
  return uses;
}

/** Metres by which a drawn object may be larger or smaller, at most a quarter of it. */
const LIKE = 0.25;

const isOfSize = ({ size: [long, short] }: PieceBox, size: Readonly<Point>): boolean =>
  [
    [long, Math.max(...size)],
    [short, Math.min(...size)],
  ].every(([is, usual]) => Math.abs(is - usual) <= Math.min(LIKE, usual / 4));

/** A box on the floor, its sides along `u` and across it, which leads away from the wall. */
interface Spot {
  center: Point;
  u: Point;
  size: Point;
}

function furnished(room: RoomToFurnish, needs: readonly Need[], drawn: readonly PieceBox[]): ExtraPiece[] {
  const pieces: ExtraPiece[] = [];
  const taken: Spot[] = [];
  let before: Spot | undefined;
  for (const need of needs) {
    const spot = drawnSpot(need, room, taken, drawn) ?? placeFor(need, room, taken, before);
    if (!spot) continue;
    before = spot;
    taken.push(spot);
    pieces.push(pieceAt(need.kind, spot));
    for (const [kind, size, [x, y], turnDeg] of need.with ?? []) {
      const beside = { ...spot, size, center: add(spot.center, add(mul(spot.u, x), mul(perp(spot.u), y))) };
      if (!isFree(beside, room, taken, CLEAR_OF_DOOR[1])) continue;
      taken.push(beside);
      pieces.push(pieceAt(kind, beside, turnDeg));
    }
  }
  return pieces;
}

/** Where the drawing has an object of the piece's size, its back to the nearer wall. */
function drawnSpot({ sizes }: Need, { polygon }: RoomToFurnish, taken: readonly Spot[], drawn: readonly PieceBox[]) {
  for (const [w, d] of sizes) {
    for (const box of drawn.filter((one) => isOfSize(one, [w, d]))) {
      const [long, short] = box.size;
      const angle = w >= d ? box.angle : box.angle - Math.PI / 2;
      const size: Point = w >= d ? [long, short] : [short, long];
      const ways = [angle, angle + Math.PI].map((way): Point => [Math.cos(way), Math.sin(way)]);
      const toWall = ways.map((u) => distToRing(sub(box.center, mul(perp(u), size[1] / 2)), polygon));
      const spot: Spot = { center: box.center, u: ways[toWall[0] <= toWall[1] ? 0 : 1], size };
      if (taken.every((other) => areApart(spot, other) || areApart(other, spot))) return spot;
    }
  }
  return undefined;
}

const pieceAt = (kind: NamedKind, { center, u, size }: Spot, turnDeg = 0): ExtraPiece => ({
  kind,
  center,
  size,
  angleDeg: (Math.atan2(u[1], u[0]) * 180) / Math.PI + turnDeg,
});

/** Metres from the middle of a door to the next piece; less where a small room has no other place. */
const CLEAR_OF_DOOR = [1, 0.65] as const;
/** Metres from the middle of a window to a tall piece. */
const CLEAR_OF_WINDOW = 0.8;
/** Metres that people pull a chair back from its table. */
const ROUND_TABLE = 0.6;

function placeFor(need: Need, room: RoomToFurnish, taken: readonly Spot[], before?: Spot): Spot | undefined {
  for (const size of need.sizes) {
    const spots = need.stands === "free" ? freeSpots(size, room) : wallSpots(need, size, room, before);
    spots.sort((a, b) => b.score - a.score);
    for (const clear of CLEAR_OF_DOOR) {
      const found = spots.find(({ spot }) => {
        const [w, d] = size;
        const asked = need.stands === "free" ? { ...spot, size: [w, d + 2 * ROUND_TABLE] as Point } : spot;
        const hidesWindow = need.isTall && room.windows.some((at) => distToSpot(at, spot) < CLEAR_OF_WINDOW);
        return !hidesWindow && isFree(asked, room, taken, clear);
      });
      if (found) return found.spot;
    }
  }
  return undefined;
}

interface Scored {
  spot: Spot;
  score: number;
}

/** Metres between the places that are tried, and between a piece and its wall. */
const STEP = 0.1;
const GAP = 0.02;

/** Along every wall; the farther from a door the better. */
function wallSpots({ stands }: Need, size: Point, { polygon, doors }: RoomToFurnish, before?: Spot): Scored[] {
  const ring = ccw(polygon);
  return ring.flatMap((a, i) => {
    const b = ring[(i + 1) % ring.length];
    const u = norm(sub(b, a));
    const slack = dist(a, b) - size[0] - 2 * GAP;
    if (slack < 0) return [];
    return Array.from({ length: Math.floor(slack / STEP) + 1 }, (_, k) => k * STEP)
      .concat(slack / 2, slack)
      .map((along): Scored => {
        const center = add(a, add(mul(u, along + GAP + size[0] / 2), mul(perp(u), size[1] / 2 + GAP)));
        const off = stands === "corner" ? Math.min(along, slack - along) : Math.abs(along - slack / 2);
        const fromDoor = Math.min(3, ...doors.map((door) => dist(door, center)));
        return {
          spot: { center, u, size },
          score: fromDoor - off / 2 - (stands === "across" ? aside(center, before) : 0),
        };
      });
  });
}

/** How far a place is from being right across from the other piece, in front of it. */
function aside(center: Point, other: Spot | undefined): number {
  if (!other) return 0;
  const way = sub(center, other.center);
  return 2 * Math.abs(dot(way, other.u)) + (dot(way, perp(other.u)) < 1.5 ? 10 : 0);
}

/** In the room, along its longest wall or across, the nearer to its middle the better. */
function freeSpots(size: Point, { polygon }: RoomToFurnish): Scored[] {
  const box = bboxOfPoints(polygon);
  if (!box) return [];
  const sides = polygon.map((a, i) => sub(polygon[(i + 1) % polygon.length], a));
  const u = norm(sides.reduce((longest, side) => (dot(side, side) > dot(longest, longest) ? side : longest)));
  const middle = centreOf(polygon);
  const spots: Scored[] = [];
  for (let x = box.minX; x < box.maxX; x += 2 * STEP) {
    for (let y = box.minY; y < box.maxY; y += 2 * STEP) {
      const center: Point = [x, y];
      for (const way of [u, perp(u)]) spots.push({ spot: { center, u: way, size }, score: -dist(center, middle) });
    }
  }
  return spots;
}

function isFree(spot: Spot, { polygon, doors }: RoomToFurnish, taken: readonly Spot[], clear: number): boolean {
  const corners = cornersOf(spot);
  const rim = corners.flatMap((a, i) => [a, mul(add(a, corners[(i + 1) % corners.length]), 0.5)]);
  return (
    rim.every((p) => pointInPolygon(p, polygon)) &&
    !polygon.some((p) => pointInPolygon(p, corners)) &&
    doors.every((door) => distToSpot(door, spot) >= clear) &&
    taken.every((other) => areApart(spot, other) || areApart(other, spot))
  );
}

function cornersOf({ center, u, size: [w, d] }: Spot): Point[] {
  const [x, y] = [mul(u, w / 2), mul(perp(u), d / 2)];
  return [add(x, y), sub(y, x), mul(add(x, y), -1), sub(x, y)].map((corner) => add(center, corner));
}

function distToSpot(p: Point, spot: Spot): number {
  const corners = cornersOf(spot);
  return pointInPolygon(p, corners) ? 0 : distToRing(p, corners);
}

export const distToRing = (p: Point, ring: readonly Point[]): number =>
  Math.min(...ring.map((a, i) => distPointSeg(p, a, ring[(i + 1) % ring.length])));

/** Whether a side of the first box parts the two. */
function areApart(box: Spot, other: Spot): boolean {
  const corners = cornersOf(other).map((corner) => sub(corner, box.center));
  return [box.u, perp(box.u)].some((way, i) => {
    const along = corners.map((corner) => dot(corner, way));
    return Math.min(...along) >= box.size[i] / 2 || Math.max(...along) <= -box.size[i] / 2;
  });
}
