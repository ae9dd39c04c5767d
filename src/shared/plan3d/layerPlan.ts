import { analyzePlan } from "../bim/analysis/analyzePlan";
import type { PlanAnalysis } from "../bim/analysis/types";
import { outlines } from "../bim/assembly/outlines";
import type { PlanInput } from "../bim/params";
import type { DxfModel } from "../dxf/model";
import { unitsOfScale } from "../dxf/units";
import { polygonArea } from "../geometry/polygon";
import { add, type Point, sub } from "../geometry/vector";
import { LAYER_ROLES, type LayerRole } from "../interpretation/layerRoles";
import type { Interpretation } from "../interpretation/record";
import { perRecord } from "../perRecord";
import { homeFrom, isFar } from "../project/placeFloors";
import { readRoles } from "../project/readRoles";
import type { CadGeometry } from "../reading/plan/cadGeometry";
import { drawnBase } from "../reading/plan/drawnBase";
import { withFoundPlan } from "../reading/plan/foundPlan";
import type { PlanBase } from "../reading/plan/weldedPlan";

/** A drawing whose layers give its plan. */
export interface LayerProbe {
  interp: Interpretation;
  /** How many were found. */
  walls: number;
  /** Closed ones of at least 2 m². */
  rooms: number;
}

const SMALLEST_ROOM = 2;
/** A role that rests on no more than the layer's lines is no surer than this. */
const UNNAMED = 0.5;
/** And one that nothing speaks for, than this. */
const GUESSED = 0.4;

/**
 * Whether the drawing's layers are good enough to build from: wall bodies explain most of the wall lines, the walls pair
 * well and close real rooms. Null when they are not. Without a factor, the drawing's own guess of its unit counts.
 */
export function layersGivePlan(dxf: DxfModel, toMeters?: number): LayerProbe | null {
  const interp = toMeters === undefined ? readRoles(dxf) : rolesOf(dxf, toMeters);
  if (!interp.layers.some(({ role, confidence }) => role === "wall" && confidence > UNNAMED)) return null;
  try {
    const analysis = analyzePlan({ id: "plan", dxf, interp });
    const { axes, pairCoverage, regionWalls } = analysis;
    const rooms = closedRooms(analysis);
    if (!regionWalls || regionWalls.coverage < 0.6 || pairCoverage < 0.7 || axes.length < 4) return null;
    return rooms > 0 ? { interp, walls: axes.length, rooms } : null;
  } catch {
    return null;
  }
}

/** How many rooms fill the outline of a plan; 0 where most of it lies open. */
function closedRooms(analysis: PlanAnalysis): number {
  const { faceSpaces } = analysis;
  const rooms = faceSpaces.filter(({ area }) => area >= SMALLEST_ROOM).length;
  const inside = faceSpaces.reduce((sum, { area }) => sum + area, 0);
  const outline = outlines(analysis).reduce((sum, ring) => sum + Math.abs(polygonArea(ring)), 0);
  return rooms >= 2 && outline > 0 && inside >= 0.55 * outline ? rooms : 0;
}

/** The same answer, found once for each drawing. */
export const strong = perRecord(layersGivePlan);

/** What gives a plan its walls when nobody reads it by sight. */
export type OwnWalls = "layers" | "lines";

/**
 * Whether a plan can be built as it is drawn: from good layers, or where its lines close rooms that doors lead into. Null
 * when it had better be read by sight.
 */
export const ownWalls = perRecord((dxf: DxfModel, toMeters: number): OwnWalls | null => {
  if (strong(dxf, toMeters)) return "layers";
  try {
    const analysis = analyzePlan({ id: "plan", dxf, interp: interpretationOf(dxf, toMeters) });
    const rooms = closedRooms(analysis);
    const doors = analysis.placed.filter(({ kind }) => kind === "door").length;
    return rooms > 0 && doors >= rooms / 2 ? "lines" : null;
  } catch {
    return null;
  }
});

/** What the drawing's names and lines say of its layers, in the unit that its plan is built with. */
export const rolesOf = perRecord(
  (dxf: DxfModel, toMeters: number): Interpretation => readRoles(dxf, { ...unitsOfScale(toMeters), source: "user" }),
);

/** What the drawing means for its 3D plan, as for a building. */
export const interpretationOf = perRecord(
  (dxf: DxfModel, toMeters: number): Interpretation => withFoundPlan(dxf, rolesOf(dxf, toMeters)),
);

/** The drawing as the plan of a building model; one in survey coordinates is brought to the origin. */
export function drawnPlan(dxf: DxfModel, toMeters: number) {
  const [minX, minY] = cornerOf(dxf, toMeters);
  const offset: Point = isFar({ minX, minY }) ? homeFrom({ minX, minY }) : [0, 0];
  return { id: "plan", dxf, interp: interpretationOf(dxf, toMeters), offset } satisfies PlanInput;
}

const cornerOf = ({ bbox }: DxfModel, toMeters: number): Point =>
  bbox ? [bbox.minX * toMeters, bbox.minY * toMeters] : [0, 0];

/** What the drawing shows, in local metres. */
export function layerBase(dxf: DxfModel, toMeters: number, { doorArcs }: CadGeometry): PlanBase {
  const plan = drawnPlan(dxf, toMeters);
  const origin = add(cornerOf(dxf, toMeters), plan.offset);
  return drawnBase(analyzePlan(plan), (p) => sub(p, origin), doorArcs);
}

/** The roles of layers that may hold furniture; what nobody named may be anything. */
const FURNISHED: readonly LayerRole[] = ["furniture", "fixture", "kitchen", "wardrobe", "planter", "ignore"];
const NOT_FURNITURE: ReadonlySet<LayerRole> = new Set(LAYER_ROLES.filter((role) => !FURNISHED.includes(role)));

const BUILDING_BLOCKS: ReadonlySet<string> = new Set(["door", "window", "column"]);

/** The filters of a search for furniture. Layers that can't be trusted may hold some, whatever their names say. */
export function notFurniture({ blocks, layers }: Interpretation, trustLayers: boolean) {
  const skippedBlocks = new Set(blocks.filter(({ role }) => BUILDING_BLOCKS.has(role)).map(({ name }) => name));
  const skippedLayers = new Set(
    layers.filter(({ role, confidence }) => NOT_FURNITURE.has(role) && confidence > GUESSED).map(({ name }) => name),
  );
  return {
    skipBlocks: (name: string) => skippedBlocks.has(name),
    skipLayers: (name: string) => trustLayers && skippedLayers.has(name),
  };
}

/** Names of spaces that nobody furnishes: stairwells, lifts, shafts, light wells, common areas. */
export const NOT_A_ROOM =
  /ΚΛΙΜΑΚ|ΣΚΑΛΑ|ΠΛΑΤΥΣΚ|ΑΝΕΛΚ|ΑΣΑΝΣ|LIFT|ELEV|ΦΡΕΑΤ|ΑΓΩΓ|ΦΩΤΑΓΩΓ|ΚΟΙΝΟΧΡ|SHAFT|STAIR|DUCT|^ASC$/iu;
