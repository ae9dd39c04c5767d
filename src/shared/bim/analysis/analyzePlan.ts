import type { DxfModel } from "../../dxf/model";
import { type BBox, bboxCenter, bboxOfPoints } from "../../geometry/box";
import { pointInPolygon, polygonCentroid, type Ring } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import type { Interpretation } from "../../interpretation/record";
import { perRecord } from "../../perRecord";
import { counted } from "../../text/counted";
import { ringEdges } from "../geometry/ringEdges";
import { isManual, placeOpenings } from "../openings/placeOpenings";
import type { PlanInput } from "../params";
import { collect } from "../plan/collect";
import type { PlanCollection, StairCluster } from "../plan/types";
import { withDrawnFoot } from "../stairs/drawnFoot";
import { looseStairs } from "../stairs/looseStairs";
import { isColumnSized } from "../walls/throughColumns";
import { wallPolygon } from "../walls/wallAxis";
import { houseAround } from "./aroundRooms";
import { balconiesRound } from "./balconiesRound";
import { besideHouse } from "./besideHouse";
import { withClearWalls } from "./clearWalls";
import { correctedFloor, correctedPlan } from "./correctedPlan";
import { corrected } from "./corrections";
import { drawnWalls, type FoundWalls } from "./drawnWalls";
import { findOpenings, windowsOf } from "./findOpenings";
import { entered, floorRooms, withoutGarden } from "./floorRooms";
import { gardenWalls } from "./gardenWalls";
import { knownWalls, withoutLinework } from "./knownWalls";
import { missingWalls } from "./missingWalls";
import { type PlanOutline, planOutline } from "./outline";
import { thicknessHints } from "./readWalls";
import { knownButFurniture, remember } from "./remember";
import { findRooms } from "./rooms";
import type { FaceSpace, PlanAnalysis } from "./types";
import { yardTest } from "./yards";

export const NO_ROOMS = "Δεν εντοπίστηκαν κλειστοί χώροι (δωμάτια) — ίσως λείπουν τοίχοι ή υπάρχουν κενά στις γωνίες.";

/**
 * What one plan tells about its storey: walls, openings, rooms, outline and stairs. A poor drawing gives empty lists
 * and warnings, never an error. The answer is remembered and shared: don't change it.
 */
export function analyzePlan(plan: PlanInput): PlanAnalysis {
  const analysis = correctedBy(foundIn(plan), plan.interp);
  return analysis.id === plan.id ? analysis : { ...analysis, id: plan.id };
}

const correctedBy = perRecord(corrected);

/** What the drawing tells, before the user's word on single openings and rooms. */
export const foundIn = (plan: PlanInput): PlanAnalysis =>
  remember(plan, (fresh) => refurnished(fresh) ?? analyze(fresh));

/** The plan as it is known, with the furniture that it has now. */
function refurnished(plan: PlanInput): PlanAnalysis | null {
  const known = plan.interp.furnitureItems && knownButFurniture(plan);
  if (!known) return null;
  const { furnitureItems } = collect(plan.dxf, plan.interp, plan);
  return { ...known, col: { ...known.col, furnitureItems } };
}

/** The middle of a floor's outline, by which floors are laid over each other; null without an outline. */
export function footprintCenter(dxf: DxfModel, interp: Interpretation): Point | null {
  const { slabRing } = analyzePlan({ id: "tmp", dxf, interp });
  return slabRing && polygonCentroid(slabRing);
}

/** The order of the passes matters: each rests on what those before it have cleaned. */
function analyze(plan: PlanInput): PlanAnalysis {
  const { id, dxf, interp, offset, rotationDeg } = plan;
  const warnings: string[] = [];
  const thickness = thicknessHints(interp);
  const all = collect(dxf, interp, { offset, rotationDeg });
  const known = all.corrected && correctedPlan(foundIn(asDrawn(plan)), all.corrected);
  const col = known ? { ...known.col, furnitureItems: all.furnitureItems } : onlyWalls(all, interp);

  const found =
    known?.found ?? (col.plan ? knownWalls(col.plan, col.doorArcs) : drawnWalls(col, { dxf, interp }, warnings));
  const { openings, doorArcs } = found.symbols;
  if (found.axes.length === 0) {
    warnings.push("Δεν βρέθηκαν τοίχοι. Έλεγξε τους ρόλους των layers στο στάδιο «Ερμηνεία».");
  }
  const garden = gardenWalls(found.axes, () => windowsOf(found));
  const walled = outlineWithout(garden, found, thickness.exterior, warnings);
  const faces = findRooms(walled.faces, found.axes, col, thickness.interior);
  const findFloor = () => floorRooms(faces, withoutGarden(found, garden), col, dxf);
  const floor = known ? correctedFloor(known, faces, col, findFloor) : findFloor();
  const axes = [...found.axes, ...floor.masonry, ...floor.fronts.keys()];
  if (floor.rooms.length === 0 && axes.length > 0) warnings.push(NO_ROOMS);

  const columns = [
    ...col.columnPolys.map(({ points }) => points).filter(isColumnSized),
    ...found.piers.map(wallPolygon),
  ];
  const house = houseAround(walled, floor.rooms, axes, columns, yardTest(found, floor.rooms));
  const { outline, entrances, balconies: areas, porches, yards } = house;
  const rooms = floor.rooms.filter((room) => !porches.includes(room) && !yards.includes(room));
  const places = { axes, facades: entrances, fronts: floor.fronts, rooms };
  const drawn = known?.openingsOn(axes) ?? findOpenings(col, found, places, warnings);
  // What the user placed changes none of them, and may lie over some.
  const placed = [...drawn, ...placeOpenings(col.openings.filter(isManual), axes, warnings)];

  const outlines = outline.slabRings ?? (outline.slabRing ? [outline.slabRing] : []);
  const missing = known?.missing ?? (outline.footprintClosed ? missingWalls(rooms, axes, columns, outlines) : []);

  const { balconies, steps } = besideHouse(areas, outlines, col);
  const named = [...col.roomTexts.map(({ position }) => position), ...(known?.rooms ?? [])];
  const isRoom = (room: FaceSpace) => balconies.includes(room) || ![...areas, ...yards].includes(room);
  const stairs =
    known?.stairs ??
    stairsBeforeSteps([...col.stairs, ...findLooseStairs(col, outline, warnings), ...steps], outlines).map((stair) =>
      withDrawnFoot(stair, col.allTexts),
    );
  const drawnBalconies = [...col.balconyPolys, ...balconiesRound(col.balconyEdges, outlines)];
  const isDrawn = ({ centroid }: FaceSpace) => drawnBalconies.some(({ points }) => pointInPolygon(centroid, points));
  const balconyPolys = [
    ...drawnBalconies,
    ...balconies.filter((room) => !isDrawn(room)).map(({ polygon }) => ({ points: polygon, ids: [] })),
  ];
  return {
    id,
    col: { ...col, openings, doorArcs, stairs, balconyPolys },
    axes: [...axes, ...missing],
    reading: { col, found, floor, missing },
    piers: found.piers,
    exteriorRefs: new Set([...outline.exteriorRefs, ...missing.map((_, i) => axes.length + i)]),
    ...(garden.size > 0 && { gardenWalls: garden }),
    slabRing: outline.slabRing,
    ...(outline.slabRings && { slabRings: outline.slabRings }),
    ...(found.regionCoverage !== undefined && { regionWalls: { coverage: found.regionCoverage } }),
    footprintClosed: outline.footprintClosed,
    faceSpaces: entered({ ...floor, rooms: floor.rooms.filter(isRoom) }, placed, axes, named),
    placed,
    pairCoverage: found.pairCoverage,
    thicknessModes: found.thicknessModes,
    warnings,
  };
}

/** Whether the walls of a plan were found before: with them, corrections and furniture take no more than a blink. */
export const isRead = (plan: PlanInput): boolean =>
  [plan, asDrawn(plan)].some((one) => knownButFurniture(one) !== undefined);

function asDrawn({ interp, ...plan }: PlanInput): PlanInput {
  const { corrected: _, furnitureItems: __, ...drawn } = interp;
  return { ...plan, interp: drawn };
}

/** A plan that states its walls has none to be found; axes are taken as they are drawn. */
function onlyWalls(col: PlanCollection, interp: Interpretation): PlanCollection {
  if (col.plan) return withoutLinework(col, Boolean(interp.plan?.found));
  return interp.axisWalls ? col : withClearWalls(col, interp);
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

/** The steps before the front door come after the stair of the house, wherever the drawing has them. */
function stairsBeforeSteps(stairs: readonly StairCluster[], houses: readonly Ring[]): StairCluster[] {
  const rank = ({ points, segments }: StairCluster) => {
    const middle = bboxCenter(bboxOfPoints(points) as BBox);
    return houses.some((house) => pointInPolygon(middle, house)) ? Number.POSITIVE_INFINITY : segments.length;
  };
  // Equal ones stay as they are drawn.
  return stairs.toSorted((a, b) => (rank(a) === rank(b) ? 0 : rank(b) - rank(a)));
}

/** Stairs on layers without a role, in a plan that has no stair of its own. */
function findLooseStairs(
  { stairs, roles, looseSegments, clutter, wallSegments }: PlanCollection,
  { slabRing, slabRings }: PlanOutline,
  warnings: string[],
): StairCluster[] {
  if (stairs.length > 0 || !slabRing || [...roles.values()].includes("stair")) return [];
  const rings = [slabRing, ...(slabRings ?? [])];
  const isInside = (p: Point) => rings.some((ring) => pointInPolygon(p, ring));
  // Where a window is, only the outline tells that there is a wall.
  const outer = rings.flatMap(ringEdges).map((edge) => ({ ...edge, ids: [], layer: "" }));
  const found = looseStairs([...looseSegments, ...clutter], isInside, [...wallSegments, ...outer]);
  if (found.length > 0) {
    const stairs = counted(found.length, "κλίμακα", "κλίμακες");
    warnings.push(`${stairs} από σειρά ισαπεχόντων πατημάτων σε layer χωρίς ρόλο.`);
  }
  return found;
}
