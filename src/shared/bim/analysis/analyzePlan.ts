import type { DxfModel } from "../../dxf/model";
import { bboxOfPoints } from "../../geometry/box";
import type { OrientedBox } from "../../geometry/hull";
import type { Ring } from "../../geometry/polygon";
import { pointInPolygon, polygonArea, polygonCentroid } from "../../geometry/polygon";
import { distPointSeg } from "../../geometry/segment";
import { dist, type Point, perp } from "../../geometry/vector";
import { emptyOverrides, type Interpretation } from "../../interpretation/record";
import { distToRing, ringEdges } from "../geometry/ringEdges";
import { doorsInWalls } from "../openings/doorsInWalls";
import { openingsInWalls } from "../openings/openingsInWalls";
import { type PlacedOpening, placeOpenings } from "../openings/placeOpenings";
import { withoutLeaves } from "../openings/swingDoors";
import type { PlanInput } from "../params";
import { collect } from "../plan/collect";
import { onPlanLayers } from "../plan/layerFilter";
import type { OpeningCluster, PlanCollection, PlanSegment, StairCluster } from "../plan/types";
import { looseStairs } from "../stairs/looseStairs";
import { along, midpoint, wallDirection } from "../walls/measures";
import { isColumnSized } from "../walls/throughColumns";
import { type WallAxis, wallPolygon } from "../walls/wallAxis";
import { aroundRooms, facades, isBalcony, openShare } from "./aroundRooms";
import { correctKinds, correctNames, withoutRemoved } from "./corrections";
import { drawnWalls, type FoundWalls } from "./drawnWalls";
import { axisRing } from "./faceRing";
import { fillGaps } from "./fillGaps";
import { floorAreas } from "./floorAreas";
import { gardenWalls } from "./gardenWalls";
import { knownOpenings, knownWalls, withoutLinework } from "./knownWalls";
import { type PlanOutline, planOutline } from "./outline";
import { thicknessHints } from "./readWalls";
import { remember } from "./remember";
import { findRooms, nameRooms } from "./rooms";
import type { FaceSpace, PlanAnalysis } from "./types";

export const NO_ROOMS = "Δεν εντοπίστηκαν κλειστοί χώροι (δωμάτια) — ίσως λείπουν τοίχοι ή υπάρχουν κενά στις γωνίες.";

/**
 * What one plan tells about its storey: walls, openings, rooms, outline and stairs. A poor drawing gives empty lists
 * and warnings, never an error. The answer is remembered and shared: don't change it.
 */
export function analyzePlan(plan: PlanInput): PlanAnalysis {
  const analysis = remember(plan, analyze);
  return analysis.id === plan.id ? analysis : { ...analysis, id: plan.id };
}

/** The middle of a floor's outline, by which floors are laid over each other; null without an outline. */
export function footprintCenter(dxf: DxfModel, interp: Interpretation): Point | null {
  const { slabRing } = analyzePlan({ id: "tmp", dxf, interp });
  return slabRing && polygonCentroid(slabRing);
}

/** The order of the passes matters: each rests on what those before it have cleaned. */
function analyze({ id, dxf, interp, offset, rotationDeg }: PlanInput): PlanAnalysis {
  const warnings: string[] = [];
  const overrides = interp.overrides ?? emptyOverrides();
  const thickness = thicknessHints(interp);
  const collected = collect(dxf, interp, { offset, rotationDeg });
  const col = collected.plan ? withoutLinework(collected, Boolean(interp.plan?.found)) : collected;

  const found = col.plan ? knownWalls(col.plan, col.doorArcs) : drawnWalls(col, interp, warnings);
  const { gaps, regionCoverage } = found;
  const { openings, doorArcs } = found.symbols;
  if (found.axes.length === 0) {
    warnings.push("Δεν βρέθηκαν τοίχοι. Έλεγξε τους ρόλους των layers στο στάδιο «Ερμηνεία».");
  }
  const garden = gardenWalls(found.axes, openings);
  const walled = outlineWithout(garden, found, thickness.exterior, warnings);
  const faces = findRooms(walled.faces, found.axes, col, thickness.interior);
  const { rooms, masonry, doorless } = found.lines
    ? allRooms(faces, withoutGarden(found, garden), col)
    : { rooms: faces, masonry: [], doorless: new Set<Ring>() };
  const axes = [...found.axes, ...masonry];
  if (rooms.length === 0 && axes.length > 0) {
    warnings.push(NO_ROOMS);
  }

  const columns = [
    ...col.columnPolys.map(({ points }) => points).filter(isColumnSized),
    ...found.piers.map(wallPolygon),
  ];
  const balconies = found.lines ? rooms.filter((room) => isBalcony(room, axes, columns)) : [];
  const indoors = rooms.filter((room) => !balconies.includes(room));
  const outline = found.lines ? aroundRooms(walled, indoors, axes, columns) : walled;
  // A bare gap to a porch or to the next room is a door.
  const outer =
    outline === walled ? walled.exteriorRefs : facades({ ...outline, exteriorRefs: walled.exteriorRefs }, axes);

  const named = col.plan
    ? [...knownOpenings(col.plan), ...col.openings]
    : fillGaps(openings, gaps, axes, outer, doorArcs);
  const isTaken = takenTest(named);
  const clusters = col.plan
    ? named
    : [
        ...named,
        ...openingsInWalls(
          axes,
          col.looseSegments.filter(onPlanLayers(/perigr|περιγρ|constr|κατασκ/i)),
          (found.lines ?? []) as PlanSegment[],
          outer,
          isTaken,
          !openings.some(({ kind, blockName }) => kind === "window" && blockName !== "loose"),
        ),
      ];
  if (gaps.length > 0) {
    warnings.push(`${gaps.length} ανοίγματα αναγνωρίστηκαν από διακοπές στις γραμμές τοίχων.`);
  }
  const symbols = placeOpenings(withoutRemoved(clusters, overrides), axes, warnings);
  const arcs = col.plan ? [] : doorsInWalls(axes, col.swings, (found.lines ?? []) as PlanSegment[], symbols);
  const closed = rooms.filter((room) => !isPorch(axes)(room));
  const eitherIds = new Set(openings.flatMap(({ mayBeDoor, sourceIds }) => (mayBeDoor ? sourceIds : [])));
  const placed = [...symbols, ...placeOpenings(withoutRemoved(arcs, overrides), axes, warnings)].map((opening) => {
    const { kind, sourceIds, wallIndex } = opening;
    if (kind !== "window" || col.plan || !sourceIds.every((id) => eitherIds.has(id))) return opening;
    const isWindow = sourceIds.length === 0 && isGlazed(opening, axes[wallIndex], col.glazing);
    const isIndoors = !outer.has(wallIndex) || isInside(opening, axes[wallIndex], closed);
    return isWindow || !isIndoors ? opening : { ...opening, kind: "door" as const };
  });

  const stairs = [...col.stairs, ...findLooseStairs(col, outline, warnings)];
  const isDrawn = ({ centroid }: FaceSpace) => col.balconyPolys.some(({ points }) => pointInPolygon(centroid, points));
  const balconyPolys = [
    ...col.balconyPolys,
    ...balconies.filter((room) => !isDrawn(room)).map(({ polygon }) => ({ points: polygon, ids: [] })),
  ];
  return {
    id,
    col: { ...col, openings, doorArcs, stairs, balconyPolys },
    axes,
    piers: found.piers,
    exteriorRefs: outline === walled ? walled.exteriorRefs : facades(outline, axes, indoors.filter(isPorch(axes))),
    ...(garden.size > 0 && { gardenWalls: garden }),
    slabRing: outline.slabRing,
    ...(outline.slabRings && { slabRings: outline.slabRings }),
    ...(regionCoverage !== undefined && { regionWalls: { coverage: regionCoverage } }),
    footprintClosed: outline.footprintClosed,
    faceSpaces: correctNames(
      rooms.filter((room) => {
        const mustOpen = doorless.has(room.polygon) || (placed.length >= SOME_OPENINGS && room.area < SMALLEST_CLOSED);
        return !mustOpen || canEnter(room, placed, axes, col);
      }),
      overrides,
    ),
    placed: correctKinds(placed, overrides),
    pairCoverage: found.pairCoverage,
    thicknessModes: found.thicknessModes,
    warnings,
  };
}

const isPorch = (walls: readonly WallAxis[]) => (room: FaceSpace) => openShare(room, walls) > 0.2;

/** Square metres. Smaller ones without a door are shafts, chimneys and the eyes of stairs. */
const SMALLEST_CLOSED = 2.5;
/** A plan with fewer may not show them at all. */
const SOME_OPENINGS = 4;

/** A room has a door, a window or a name. The closed shapes of elevations and diagrams have none. */
function canEnter(
  { polygon, boundary }: FaceSpace,
  placed: readonly PlacedOpening[],
  axes: readonly WallAxis[],
  { roomTexts }: PlanCollection,
): boolean {
  return (
    roomTexts.some(({ position }) => pointInPolygon(position, boundary)) ||
    placed.some(({ wallIndex, offset, width }) => {
      const wall = axes[wallIndex];
      const middle = along(wall.start, wallDirection(wall), offset + width / 2);
      return distToRing(middle, polygon) < wall.thickness / 2 + 0.1;
    })
  );
}

function isGlazed({ offset, width }: PlacedOpening, wall: WallAxis, glazing: readonly PlanSegment[]): boolean {
  const middle = along(wall.start, wallDirection(wall), offset + width / 2);
  return glazing.some(({ a, b }) => distPointSeg(middle, a, b) < wall.thickness / 2 + 0.1 && dist(a, b) > 0.3 * width);
}

/** Rooms on both sides: no window that the drawing doesn't name one. */
function isInside({ offset, width }: PlacedOpening, wall: WallAxis, rooms: readonly FaceSpace[]): boolean {
  const direction = wallDirection(wall);
  const middle = along(wall.start, direction, offset + width / 2);
  return [-1, 1].every((side) => {
    const p = along(middle, perp(direction), side * (wall.thickness / 2 + 0.25));
    return rooms.some((room) => pointInPolygon(p, room.polygon));
  });
}

function takenTest(clusters: readonly OpeningCluster[]): (from: Point, to: Point) => boolean {
  return (from, to) => {
    const mid: Point = [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2];
    const reach = dist(from, to) / 2;
    return clusters.some(({ points, jambs }) => {
      const box = bboxOfPoints(jambs ?? points);
      return (
        box &&
        mid[0] > box.minX - 0.3 - 0 * reach &&
        mid[0] < box.maxX + 0.3 &&
        mid[1] > box.minY - 0.3 &&
        mid[1] < box.maxY + 0.3
      );
    });
  };
}

/** A garden is no room, whatever walls are round it. */
function withoutGarden(found: FoundWalls, garden: ReadonlySet<number>): FoundWalls {
  if (garden.size === 0) return found;
  const walls = [...garden].map((i) => found.axes[i]);
  return {
    ...found,
    axes: found.axes.filter((_, i) => !garden.has(i)),
    lines: found.lines?.filter(
      ({ a, b }) =>
        !walls.some((wall) => [a, b].every((p) => distPointSeg(p, wall.start, wall.end) < wall.thickness + 0.1)),
    ),
  };
}

/** The rooms between the axes, and what else lies within the walls. */
function allRooms(
  faces: FaceSpace[],
  { axes, lines = [], doors = [] }: FoundWalls,
  col: PlanCollection,
): { rooms: FaceSpace[]; masonry: WallAxis[]; doorless: Set<Ring> } {
  const doorless = new Set<Ring>();
  if (axes.length === 0) return { rooms: faces, masonry: [], doorless };
  const areas = floorAreas({
    walls: axes,
    columns: col.columnPolys.map((c) => c.points).filter(isColumnSized),
    closings: [...doors, ...withoutLeaves(col.glazing, col.swings)],
    lines,
  });
  const kept = new Set<FaceSpace>();
  const fresh: { ring: Ring; size: number; isLinked: boolean }[] = [];
  areas.rings.forEach((ring, i) => {
    const same = faces.find((face) => !kept.has(face) && areas.match(i, face.polygon) > 0.85);
    if (same) kept.add(same);
    else fresh.push({ ring, size: areas.sizes[i], isLinked: areas.isLinked[i] });
  });
  const rest = faces.filter(
    (face) => kept.has(face) || (areas.covered(face.polygon) < 0.5 && widthOf(face.polygon) > NARROWEST_ROOM),
  );
  const masonry = areas.masonry.map(blockWall);
  if (fresh.length === 0 && rest.length === faces.length) return { rooms: faces, masonry, doorless };
  for (const { ring, isLinked } of fresh) if (!isLinked) doorless.add(ring);
  // Of a room inside another the inner one has the name.
  fresh.sort((p, q) => p.size - q.size);
  const walls = [...axes, ...masonry];
  const rooms = nameRooms(
    [
      ...rest.map(({ polygon, boundary, area }) => ({ polygon, boundary, area })),
      ...fresh.map(({ ring, size }) => ({ polygon: ring, boundary: axisRing(ring, walls), area: size })),
    ],
    col,
  );
  return { rooms, masonry, doorless };
}

/** Metres. Between a wall and its lining there is no room. */
const NARROWEST_ROOM = 0.4;

/** Of a rectangle its shorter side, of other shapes a little more. */
function widthOf(ring: Ring): number {
  const half = ringEdges(ring).reduce((sum, { a, b }) => sum + dist(a, b), 0) / 2;
  return (half - Math.sqrt(Math.max(0, half * half - 4 * polygonArea(ring)))) / 2;
}

/** A wall along the longer side of a solid block. */
function blockWall({ corners: [a, b, c, d], width, height }: OrientedBox): WallAxis {
  const [start, end] = width >= height ? [midpoint(a, d), midpoint(b, c)] : [midpoint(a, b), midpoint(c, d)];
  return { start, end, thickness: Math.min(width, height), ids: [], partition: false, startExt: 0, endExt: 0 };
}

/** The outline of all other walls. */
function outlineWithout(
  garden: ReadonlySet<number>,
  { axes, links }: FoundWalls,
  exteriorThickness: number,
  warnings: string[],
): PlanOutline {
  if (garden.size === 0) return planOutline(axes, links, exteriorThickness, warnings);
  const places = [...axes.keys()].filter((wall) => !garden.has(wall));
  const house = places.map((wall) => axes[wall]);
  const outline = planOutline(house, links, exteriorThickness, warnings);
  return {
    ...outline,
    faces: outline.faces.map((face) => ({ ...face, refs: face.refs.map((wall) => places[wall]) })),
    exteriorRefs: new Set([...outline.exteriorRefs].map((wall) => places[wall])),
  };
}

/** Stairs on layers without a role, in a plan that has no stair of its own. */
function findLooseStairs(
  { stairs, roles, looseSegments }: PlanCollection,
  { slabRing, slabRings }: PlanOutline,
  warnings: string[],
): StairCluster[] {
  if (stairs.length > 0 || !slabRing || [...roles.values()].includes("stair")) return [];
  const rings = [slabRing, ...(slabRings ?? [])];
  const found = looseStairs(looseSegments, (p) => rings.some((ring) => pointInPolygon(p, ring)));
  if (found.length === 1) warnings.push("1 κλίμακα από σειρά ισαπεχόντων πατημάτων σε layer χωρίς ρόλο.");
  if (found.length > 1) {
    warnings.push(`${found.length} κλίμακες από σειρά ισαπεχόντων πατημάτων σε layer χωρίς ρόλο.`);
  }
  return found;
}
