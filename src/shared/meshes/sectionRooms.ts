import { offsetPolygon } from "../bim/geometry/offsetPolygon";
import { type PlanarFace, polygonize } from "../bim/geometry/planarFaces";
import type { BimModel, ImportedMesh, Space, Wall } from "../bim/model";
import { withoutCrowds } from "../bim/plan/drawnOnce";
import type { PlanSegment } from "../bim/plan/types";
import { netArea } from "../bim/spaces";
import { bridgeGaps } from "../bim/walls/bridgeGaps";
import { joinWalls } from "../bim/walls/joinWalls";
import { isNear, isOfOneLine, onLineOf, wallLength } from "../bim/walls/measures";
import { mergeCollinearSegments } from "../bim/walls/mergeSegments";
import { centerlineWalls, pairWalls } from "../bim/walls/pairing";
import { regularizeThickness } from "../bim/walls/thickness";
import { splitShortWalls, type WallAxis } from "../bim/walls/wallAxis";
import { bboxSize } from "../geometry/box";
import { ccw, cleanRing, pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../geometry/polygon";
import { dist, type Point, round } from "../geometry/vector";
import { perRecord } from "../perRecord";
import { closeDoorwayGaps } from "./doorwayGaps";
import { buffersOf } from "./meshBuffers";
import { isDoorLeaf, isFurnishing, isPane, isParapet, isSite, type RoomHint, roomHint } from "./meshNames";
import { planSection } from "./planSection";
import { floorLevel, HEADROOM, hasFloor, isCovered, isCrawlSpace } from "./realRooms";

export interface SectionRooms {
  spaces: Space[];
  /** Of the walls that the section shows. */
  axes: number;
  /** Share of the cut lines that found the other face of their wall. */
  coverage: number;
  warnings: string[];
}

/**
 * Metres above the floor; the first one is preferred. Above the doors no open leaf and no doorway joins two rooms. Right
 * under most windows walls are whole: at 0.9 m itself their tops and the sills lie in one plane, which cuts neither.
 */
export const ROOM_SECTION_HEIGHTS: readonly number[] = [1.2, 2.6, 1.6, 2.2, 0.88];

const NO_WALLS = "Δεν βρέθηκαν τοίχοι στην τομή του μοντέλου.";
const NO_ROOMS =
  "Η τομή του μοντέλου δεν έδωσε κλειστούς χώρους (ίσως το μοντέλο είναι μόνο κέλυφος ή οι τοίχοι έχουν κενά).";

/** Adds rooms to every storey that has none. The same record when nothing was found. */
export function withDerivedRooms(bim: BimModel): { bim: BimModel; added: number; warnings: string[] } {
  const warnings: string[] = [];
  const found: Space[] = [];
  if (!bim.imported?.length && bim.walls.length === 0) return { bim, added: 0, warnings };
  for (const { index, name } of bim.storeys) {
    if (bim.spaces.some((space) => space.storey === index)) continue;
    const rooms = bestRoomsFromSection(bim, index);
    found.push(...rooms.spaces.filter((room) => !isOpen(bim, room) && !isCrawlSpace(bim, room)));
    if (rooms.spaces.length === 0) warnings.push(...rooms.warnings.map((text) => `${name}: ${text}`));
    else if (Math.abs(rooms.height - ROOM_SECTION_HEIGHTS[0]) > 0.01) {
      const height = rooms.height.toFixed(1);
      warnings.push(
        `${name}: οι χώροι βρέθηκαν από τομή στο +${height} m (στο +1,20 m οι πόρτες/έπιπλα ένωναν τους χώρους).`,
      );
    }
  }
  // Some models have no floors at all.
  const onFloors = found.filter((room) => hasFloor(bim, room));
  const rooms = (onFloors.length > 0 ? onFloors : found).map((room) => ({
    ...room,
    elevation: round(floorLevel(bim, room), 3),
  }));
  if (rooms.length === 0) return { bim, added: 0, warnings };
  const spaces = [...bim.spaces, ...rooms];
  const totalArea = netArea({ spaces, slabs: bim.slabs });
  const stats = { ...bim.stats, spaces: spaces.length, totalArea, derivedRooms: rooms.length };
  return { bim: { ...bim, spaces, stats }, added: rooms.length, warnings };
}

/**
 * Whether a room lies under the open sky, with nothing higher than a parapet round it. Many models are left without their
 * roof.
 */
export const isOpen = (bim: BimModel, room: Space): boolean =>
  !isCovered(bim, room) && !highRooms(bim, room.storey).some(({ polygon }) => pointInPolygon(room.centroid, polygon));

const highRooms = perRecord(
  (bim: BimModel, storey: number): Space[] => roomsFromSection(bim, storey, { height: HEADROOM }).spaces,
);

/** Cuts a storey at several heights and keeps the cut with the most rooms. */
export function bestRoomsFromSection(
  bim: BimModel,
  storey: number,
  heights: readonly number[] = ROOM_SECTION_HEIGHTS,
): SectionRooms & { height: number } {
  const floor = bim.storeys.find(({ index }) => index === storey) ?? bim.storeys[0];
  // The eaves and gutters of a roof hang below the ceiling of the top storey.
  const isTop = floor === bim.storeys.at(-1);
  const highest = Math.max(1, (floor?.height ?? 3) - (isTop ? 0.5 : 0.3));
  const [width, depth] = bboxSize(bim.bbox);
  const footprint = Math.max(1, width * depth);
  const meshes = cutMeshes(bim);
  let best: (SectionRooms & { height: number; score: number; total: number }) | undefined;
  for (const height of heights.filter((one) => one <= highest)) {
    const rooms = roomsOf(bim, meshes, storey, { height });
    const total = rooms.spaces.reduce((sum, { area }) => sum + area, 0);
    const isSound = rooms.spaces.length > 0 && total <= 1.1 * footprint;
    const share = Math.min(99, Math.round((total / footprint) * 99));
    const score = isSound ? rooms.spaces.length * 100 + share : -1;
    // Doors that stand open join rooms, which a higher cut parts. Between the rafters of a roof it finds only scraps.
    const isAsLarge = !best || best.score < 0 || total > MOST_OF_IT * best.total;
    // Where a glass front has a gap, the one large room behind it is lost, and small ones are left.
    const isMuchLarger = isSound && !!best && best.total < LITTLE_OF_IT * total;
    if (!best || isMuchLarger || (score > best.score && isAsLarge)) best = { ...rooms, height, score, total };
  }
  if (!best) return { spaces: [], axes: 0, coverage: 0, warnings: [NO_WALLS], height: heights[0] };
  const { score: _, total: __, ...rooms } = best;
  return rooms;
}

/** Shares of the area that another cut has found. */
const MOST_OF_IT = 0.8;
const LITTLE_OF_IT = 0.5;

interface SectionOptions {
  /** Metres above the floor. */
  height?: number;
  /** m². */
  minArea?: number;
}

/** The closed rooms of a storey that is known only by its faces, from a level cut through them. */
export const roomsFromSection = (bim: BimModel, storey: number, options?: SectionOptions): SectionRooms =>
  roomsOf(bim, cutMeshes(bim), storey, options);

/** An open door leaf would close its doorway, and what stands round the house or on its roof has no rooms. */
function cutMeshes(bim: BimModel): BimModel {
  const { imported = [] } = bim;
  const isWall = (mesh: ImportedMesh) => !isDoorLeaf(mesh) && !isSite(mesh) && !isParapet(mesh) && !isFurnishing(mesh);
  const meshes = imported.filter(isWall);
  return meshes.length === 0 || meshes.length === imported.length ? bim : { ...bim, imported: meshes };
}

/** Metres: lower ones part no rooms, as counters and the walls of footings. */
const LOWEST_WALL = 1;

function roomsOf(
  bim: BimModel,
  cut: BimModel,
  storey: number,
  { height = ROOM_SECTION_HEIGHTS[0], minArea = 3 }: SectionOptions = {},
): SectionRooms {
  const { axes, coverage } = closedWalls(bim, cut, storey, height);
  const floor = bim.storeys[storey];
  if (axes.length === 0) return { spaces: [], axes: 0, coverage, warnings: [NO_WALLS] };
  const lines = axes.map(({ start, end }, ref) => ({ a: start, b: end, ref }));
  const faces = roomFaces(polygonize(lines, 0.03).faces, minArea);
  const nameOf = roomNamer(bim, storey);
  const spaces = faces.map(({ ring, refs }, k): Space => {
    const thicknesses = refs.map((ref) => axes[ref].thickness || 0.2);
    const mean = thicknesses.reduce((sum, one) => sum + one, 0) / (thicknesses.length || 1);
    const inner = offsetPolygon(ring, -mean / 2);
    const polygon = rounded(inner.length >= 3 && polygonArea(inner) > 0.3 ? inner : ring);
    const [x, y] = polygonCentroid(polygon);
    return {
      id: `S${storey}-${k}`,
      storey,
      name: nameOf(ring) ?? `Χώρος ${k + 1}`,
      polygon,
      boundary: rounded(ring),
      area: round(polygonArea(polygon), 2),
      centroid: [round(x, 3), round(y, 3)],
      elevation: floor?.elevation ?? 0,
      height: floor?.height ?? 3,
      withoutCeiling: true,
    };
  });
  return { spaces, axes: axes.length, coverage, warnings: spaces.length === 0 ? [NO_ROOMS] : [] };
}

/** The walls that a cut through a storey meets, with their corners joined and their doorways closed. */
export const wallsFromSection = (bim: BimModel, storey: number, height = ROOM_SECTION_HEIGHTS[0]): WallAxis[] =>
  closedWalls(bim, cutMeshes(bim), storey, height).axes;

function closedWalls(
  bim: BimModel,
  cut: BimModel,
  storey: number,
  height: number,
): { axes: WallAxis[]; coverage: number } {
  const section = axesOfSection(cut, storey, height);
  const zCut = (bim.storeys[storey]?.elevation ?? 0) + height;
  const isCut = (wall: Wall) =>
    wall.height >= LOWEST_WALL && wall.elevation <= zCut && wall.elevation + wall.height >= zCut;
  const own = bim.walls.filter((wall) => wall.storey === storey && !wall.kind && isCut(wall));
  const found = [...section.walls, ...own.map(axisOf)];
  return { axes: found.length === 0 ? [] : closedAxes(found), coverage: round(section.coverage, 2) };
}

const axisOf = ({ start, end, thickness, isPartition: partition, startExt, endExt }: Wall): WallAxis => ({
  start,
  end,
  thickness,
  partition,
  startExt,
  endExt,
  ids: [],
});

const rounded = (ring: Ring): Ring => ring.map(([x, y]) => [round(x, 3), round(y, 3)]);

/** Metres; shorter cuts are profiles and fittings. */
const SHORTEST_CUT = 0.08;

function axesOfSection(cut: BimModel, storey: number, height: number): { walls: WallAxis[]; coverage: number } {
  const { walls, coverage } = solidWalls(cut, storey, height);
  const glass = glassWalls(cut, storey, height).map((pane) => inLineWith(walls, pane));
  return { walls: [...walls, ...glass], coverage };
}

/** Metres: a shorter pane is a window, which the wall at its sides is led across. */
const SHORTEST_GLASS_WALL = 3.5;
const MULLION = 0.15;

/** Panes are thinner than any wall: their faces show as one line. */
function glassWalls(cut: BimModel, storey: number, height: number): WallAxis[] {
  const panes = cut.imported?.filter(isPane) ?? [];
  if (panes.length === 0) return [];
  const lines = mergeCollinearSegments(segmentsOf({ ...cut, imported: panes }, storey, height), 0.04, MULLION);
  return centerlineWalls(
    lines.filter(({ a, b }) => dist(a, b) > SHORTEST_GLASS_WALL),
    0.05,
    false,
  );
}

/** A pane stands anywhere in the thickness of the wall that goes on beside it. */
function inLineWith(walls: readonly WallAxis[], pane: WallAxis): WallAxis {
  const next = walls.find(
    (wall) =>
      isOfOneLine(wall, pane, { thickness: wall.thickness, angle: 0.02, axis: wall.thickness / 2 }) &&
      [pane.start, pane.end].some((end) => isNear(end, wall, wall.thickness)),
  );
  return next ? { ...pane, start: onLineOf(next, pane.start), end: onLineOf(next, pane.end) } : pane;
}

const segmentsOf = (cut: BimModel, storey: number, height: number): PlanSegment[] =>
  planSection(cut, storey, height)
    .segments.filter(([a, b]) => dist(a, b) > SHORTEST_CUT)
    .map(([a, b]) => ({ a, b, ids: [], layer: "section" }));

function solidWalls(cut: BimModel, storey: number, height: number): { walls: WallAxis[]; coverage: number } {
  const segments = segmentsOf(cut, storey, height);
  const merged = mergeCollinearSegments(withoutCrowds(segments), 0.02, 1);
  const pairs = pairWalls(merged, false);
  // Walls without thickness show one line each.
  const single = segments.length > 0 && pairs.coverage < 0.25;
  return single ? { ...pairs, walls: centerlineWalls(merged, 0.2, false) } : pairs;
}

/** The axes with their corners joined and their doorways closed. */
function closedAxes(found: readonly WallAxis[]): WallAxis[] {
  const long = found.filter((wall) => wallLength(wall) > 0.05);
  const { walls } = splitShortWalls(regularizeThickness(long).walls);
  return joinWalls(closeDoorwayGaps(bridgeGaps(walls, 0.45, 3.5).walls));
}

/** Without what lies in a much larger face, as a closet's own box does. */
function roomFaces(faces: readonly PlanarFace<number>[], minArea: number): PlanarFace<number>[] {
  const rooms = faces
    .filter(({ area }) => area >= minArea)
    .map((face) => ({ ...face, ring: ccw(cleanRing(face.ring)) }));
  return rooms.filter(
    ({ ring, area }) =>
      !rooms.some((other) => other.area > 1.5 * area && ring.every((p) => pointInPolygon(p, other.ring))),
  );
}

/** Names rooms after what stands in them; each name once. */
function roomNamer({ imported = [] }: BimModel, storey: number): (ring: Ring) => string | undefined {
  const hints = imported
    .filter((mesh) => mesh.storey === storey && !isDoorLeaf(mesh) && !isSite(mesh))
    .flatMap((mesh) => {
      const hint = roomHint(mesh.name);
      const at = hint && middleOf(mesh);
      return hint && at ? [{ hint, at }] : [];
    });
  const used = new Set<RoomHint>();
  return (ring) => {
    const inside = hints.filter(({ hint, at }) => !used.has(hint) && pointInPolygon(at, ring));
    const best = inside.reduce<RoomHint | undefined>(
      (a, { hint: b }) => (a && a.priority <= b.priority ? a : b),
      undefined,
    );
    if (best) used.add(best);
    return best?.room;
  };
}

function middleOf(mesh: ImportedMesh): Point | undefined {
  const { positions } = buffersOf(mesh);
  const count = Math.floor(positions.length / 3);
  let [x, y] = [0, 0];
  for (let i = 0; i < count; i++) {
    x += positions[3 * i];
    y += positions[3 * i + 1];
  }
  return count < 3 ? undefined : [x / count, y / count];
}
