import type { DxfModel } from "../../dxf/model";
import { pointInPolygon, polygonCentroid } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import { emptyOverrides, type Interpretation } from "../../interpretation/record";
import { placeOpenings } from "../openings/placeOpenings";
import type { PlanInput } from "../params";
import { collect } from "../plan/collect";
import type { PlanCollection, StairCluster } from "../plan/types";
import { looseStairs } from "../stairs/looseStairs";
import { correctKinds, correctNames, withoutRemoved } from "./corrections";
import { drawnWalls, type FoundWalls } from "./drawnWalls";
import { fillGaps } from "./fillGaps";
import { gardenWalls } from "./gardenWalls";
import { knownOpenings, knownWalls, withoutLinework } from "./knownWalls";
import { type PlanOutline, planOutline } from "./outline";
import { thicknessHints } from "./readWalls";
import { remember } from "./remember";
import { findRooms } from "./rooms";
import type { PlanAnalysis } from "./types";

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
  const col = collected.plan ? withoutLinework(collected) : collected;

  const found = col.plan ? knownWalls(col.plan, col.doorArcs) : drawnWalls(col, interp, warnings);
  const { axes, gaps, regionCoverage } = found;
  const { openings, doorArcs } = found.symbols;
  if (axes.length === 0) {
    warnings.push("Δεν βρέθηκαν τοίχοι. Έλεγξε τους ρόλους των layers στο στάδιο «Ερμηνεία».");
  }
  const garden = gardenWalls(axes, openings);
  const outline = outlineWithout(garden, found, thickness.exterior, warnings);
  const rooms = findRooms(outline.faces, axes, col, thickness.interior);
  if (rooms.length === 0 && axes.length > 0) {
    warnings.push("Δεν εντοπίστηκαν κλειστοί χώροι (δωμάτια) — ίσως λείπουν τοίχοι ή υπάρχουν κενά στις γωνίες.");
  }

  const clusters = col.plan ? knownOpenings(col.plan) : fillGaps(openings, gaps, axes, outline.exteriorRefs, doorArcs);
  if (gaps.length > 0) {
    warnings.push(`${gaps.length} ανοίγματα αναγνωρίστηκαν από διακοπές στις γραμμές τοίχων.`);
  }
  const placed = placeOpenings(withoutRemoved(clusters, overrides), axes, warnings);

  const stairs = [...col.stairs, ...findLooseStairs(col, outline, warnings)];
  return {
    id,
    col: { ...col, openings, doorArcs, stairs },
    axes,
    piers: found.piers,
    exteriorRefs: outline.exteriorRefs,
    ...(garden.size > 0 && { gardenWalls: garden }),
    slabRing: outline.slabRing,
    ...(outline.slabRings && { slabRings: outline.slabRings }),
    ...(regionCoverage !== undefined && { regionWalls: { coverage: regionCoverage } }),
    footprintClosed: outline.footprintClosed,
    faceSpaces: correctNames(rooms, overrides),
    placed: correctKinds(placed, overrides),
    pairCoverage: found.pairCoverage,
    thicknessModes: found.thicknessModes,
    warnings,
  };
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
