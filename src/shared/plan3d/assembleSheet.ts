import type { DxfModel } from "../dxf/model";
import { parseDxf } from "../dxf/parse";
import type { Point } from "../geometry/vector";
import { heuristicInterpretation } from "../interpretation/heuristic";
import type { Interpretation } from "../interpretation/record";
import type { Floor } from "../project/project";
import { furnitureFromLabels, type PlanPiece } from "../reading/furniture/labels";
import { type BuiltStats, buildPlan } from "../reading/plan/buildPlan";
import { type CadGeometry, cadGeometry } from "../reading/plan/cadGeometry";
import { inDrawingUnits, pieceInDrawing, toExplicit } from "../reading/plan/explicitPlan";
import type { Wall } from "../reading/plan/openingsOnWalls";
import { roomLabel } from "../reading/plan/traceToDxf";
import { type WallNetwork, wallNetwork } from "../reading/plan/wallNetwork";
import type { PlanBase, PlanFix, WeldedPlan } from "../reading/plan/weldedPlan";
import { weldPlan } from "../reading/plan/weldPlan";
import { drawnPlan, layerBase } from "./layerPlan";
import { renamedRooms } from "./sheetEdits";
import { withUserSteps } from "./sheetReview";
import type { Plan3DSheet } from "./types";

/** A sheet as the floor that the building model is made of, with what its plan shows on the screen. */
export interface SheetAssembly {
  floor: Floor;
  /** In local metres, as all but the floor. */
  walls: Wall[];
  /** The numbered objects that are furniture, then the added pieces. */
  furniture: PlanPiece[];
  geo: CadGeometry;
  /** Of a plan that was read by sight. */
  net: WallNetwork | null;
  stats: BuiltStats | null;
  welded: WeldedPlan;
}

/** What is known of a sheet from before; each part saves the work of making it. */
export interface KnownParts {
  geo?: CadGeometry;
  net?: WallNetwork | null;
  layerBase?: PlanBase;
  structure?: SheetStructure;
}

/** Walls, openings and stairs of a sheet, with the drawing that its floor gets. Furniture and names change none of it. */
export interface SheetStructure {
  dxf: DxfModel;
  /** Without the sheet's own rooms and furniture. */
  interpretation: Interpretation;
  /** Where local metres begin in that drawing. */
  origin: Point;
  /** Where its building model has the drawing's own origin. */
  offset: Point;
  welded: WeldedPlan;
  geo: CadGeometry;
  net: WallNetwork | null;
  stats: BuiltStats | null;
}

/** Always begins with what the drawing says, then lays over it what was read, corrected, and said by the user. */
export function assembleSheet(sheet: Plan3DSheet, known: KnownParts = {}): SheetAssembly {
  const structure = known.structure ?? structureOf(sheet, known);
  const { dxf, interpretation, origin, offset, welded, geo, net, stats } = structure;
  const walls = welded.walls.map(({ a, b, thickness }): Wall => ({ a, b, thickness }));
  const labels = Object.entries(sheet.labels).map(([n, is]) => ({ n: Number(n), is }));
  const furniture = [...furnitureFromLabels(sheet.cands, labels, walls, [], sheet.pieces), ...sheet.extraFurniture];
  const scale = interpretation.units.toMeters;
  const toLocal = ([x, y]: Point): Point => [(x - origin[0]) * scale, (y - origin[1]) * scale];
  const fromLocal = ([x, y]: Point): Point => [origin[0] + x / scale, origin[1] + y / scale];
  const floor: Floor = {
    id: sheet.id,
    name: sheet.title,
    dxf,
    interpretation: {
      ...interpretation,
      rooms: renamedRooms(interpretation.rooms, sheet.roomNames, toLocal, fromLocal),
      furnitureItems: furniture.map(({ from: _, ...piece }) => pieceInDrawing(piece, { origin, toMeters: scale })),
      notes: sheet.notes.join(" "),
    },
    offset,
    rotationDeg: 0,
  };
  return { floor, walls, furniture, geo, net, stats, welded };
}

export const structureOf = (sheet: Plan3DSheet, known: KnownParts = {}): SheetStructure => {
  const geo = known.geo ?? cadGeometry(sheet.src, sheet.toMeters || 1);
  const { mode, reading } = sheet;
  return mode === "claude" && reading
    ? readStructure(sheet, reading, geo, known.net ?? wallNetwork(geo, reading))
    : layerStructure(sheet, geo, known.layerBase);
};

/** The traced drawing lies in local metres already. */
function readStructure(
  sheet: Plan3DSheet,
  reading: NonNullable<Plan3DSheet["reading"]>,
  geo: CadGeometry,
  net: WallNetwork,
): SheetStructure {
  const built = buildPlan(reading, geo, net, sheet.review ?? null, withUserSteps(sheet, net));
  const dxf = parseDxf(built.dxf, `${sheet.title}.dxf`);
  const thicknesses = net.stats.thicknesses.length > 0 ? net.stats.thicknesses : [0.25, 0.1];
  const interpretation: Interpretation = {
    ...heuristicInterpretation(dxf),
    wallThicknessHints: { exterior: Math.max(...thicknesses), interior: Math.min(...thicknesses) },
    rooms: built.trace.rooms.map(({ name, position }) => ({ name: roomLabel(name), position })),
    source: "claude",
    model: reading.model,
    plan: built.plan,
  };
  return { dxf, interpretation, origin: [0, 0], offset: [0, 0], welded: built.welded, geo, net, stats: built.stats };
}

/** The sheet's own drawing, and what was corrected of its plan. */
function layerStructure(sheet: Plan3DSheet, geo: CadGeometry, known?: PlanBase): SheetStructure {
  const scale = sheet.toMeters || 1;
  const { dxf, interp, offset } = drawnPlan(sheet.src, scale);
  const fix = withUserSteps(sheet, null);
  const welded = weldPlan([], { openings: [] }, geo, fix, null, known ?? layerBase(sheet.src, scale, geo));
  return {
    dxf,
    interpretation: { ...interp, ...corrections(fix, welded, geo) },
    origin: geo.origin,
    offset,
    welded,
    geo,
    net: null,
    stats: null,
  };
}

/** A plan that nobody has corrected is the drawing's own, and so are stairs that no correction names. */
function corrections({ steps, own }: PlanFix, welded: WeldedPlan, geo: CadGeometry): Pick<Interpretation, "corrected"> {
  if (steps.length === 0 && !own) return {};
  const { stairs, ...plan } = inDrawingUnits(toExplicit(welded), geo);
  const hasStairs = steps.some(({ addStairs = [], removeStairs = [] }) => addStairs.length + removeStairs.length > 0);
  return { corrected: { ...plan, ...(hasStairs && { stairs }) } };
}
