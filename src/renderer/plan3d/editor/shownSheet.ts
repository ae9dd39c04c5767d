import type { BimModel } from "../../../shared/bim/model";
import { wallPolygon } from "../../../shared/bim/walls/wallAxis";
import { type BBox, bboxOfPoints } from "../../../shared/geometry/box";
import type { Point } from "../../../shared/geometry/vector";
import { outlineOf } from "../../../shared/plan3d/roomsToFurnish";
import { wallIsOn } from "../../../shared/plan3d/sheetReview";
import type { Plan3DSheet } from "../../../shared/plan3d/types";
import type { Floor } from "../../../shared/project/project";
import type { FurnitureCandidate } from "../../../shared/reading/furniture/candidates";
import type { PlanPiece } from "../../../shared/reading/furniture/labels";
import type { Wall } from "../../../shared/reading/plan/openingsOnWalls";
import type { TraceWall } from "../../../shared/reading/plan/planTrace";
import type { WallRun } from "../../../shared/reading/plan/wallRuns";
import type { WeldedOpening } from "../../../shared/reading/plan/weldedPlan";
import { assemblyOf, geometryOf, networkOf } from "../sheetCache";
import { sheetFrame } from "../sheetFrame";

/** What the editor shows of a sheet and lets one touch, in the sheet's local metres. */
export interface ShownSheet {
  /** The walls of the model. */
  walls: Wall[];
  /** Of a plan that was read by sight: the walls that a click puts in or takes out. */
  numbered: NumberedWall[];
  userWalls: TraceWall[];
  openings: WeldedOpening[];
  pieces: PlanPiece[];
  /** Drawn objects that are no furniture so far. */
  objects: FurnitureCandidate[];
  rooms: ShownRoom[];
}

export interface NumberedWall {
  run: WallRun;
  isProposal: boolean;
  /** Whether it stands in the model. */
  isOn: boolean;
}

export interface ShownRoom {
  id: string;
  name: string;
  /** Square metres. */
  area: number;
  outline: Point[];
  middle: Point;
}

export function shownSheet(sheet: Plan3DSheet, rooms: ShownRoom[]): ShownSheet {
  const { walls, furniture, welded } = assemblyOf(sheet);
  const net = networkOf(sheet);
  const numbered = (runs: readonly WallRun[], isProposal: boolean): NumberedWall[] =>
    runs.map((run) => ({ run, isProposal, isOn: wallIsOn(sheet, run, isProposal) }));
  return {
    walls,
    numbered: net ? [...numbered(net.runs, false), ...numbered(net.proposals, true)] : [],
    userWalls: sheet.extraWalls,
    openings: welded.openings,
    pieces: furniture,
    objects: sheet.cands.filter(({ n }) => (sheet.labels[n] ?? "none") === "none"),
    rooms,
  };
}

/** The rooms of the model that stands on the sheet's floor. */
export function roomsOf(sheet: Plan3DSheet, floor: Floor, { spaces }: BimModel): ShownRoom[] {
  const { toSheet } = sheetFrame(sheet, floor);
  return spaces.map((space) => {
    const { id, name, area, centroid } = space;
    return { id, name, area, outline: outlineOf(space).map(toSheet), middle: toSheet(centroid) };
  });
}

/** Whether a numbered wall stands in the model. */
export const isOn = ({ numbered }: ShownSheet, n: number): boolean =>
  numbered.some((wall) => wall.run.n === n && wall.isOn);

/** The four corners of a wall. */
export const bandOf = ({ a, b, thickness }: Wall): Point[] =>
  wallPolygon({ start: a, end: b, thickness, startExt: 0, endExt: 0 });

/** Metres. */
const AIR = 1;

/** The plan without what else its drawing holds: walls and objects, with a metre of air. */
export function extentOf(sheet: Plan3DSheet): BBox {
  const net = networkOf(sheet);
  const lines = [...assemblyOf(sheet).walls, ...(net?.runs ?? []), ...(net?.proposals ?? [])];
  const box = bboxOfPoints([...lines.flatMap(({ a, b }) => [a, b]), ...sheet.cands.flatMap(({ corners }) => corners)]);
  if (!box) {
    const { widthM, depthM } = geometryOf(sheet);
    return { minX: 0, minY: 0, maxX: widthM, maxY: depthM };
  }
  return { minX: box.minX - AIR, minY: box.minY - AIR, maxX: box.maxX + AIR, maxY: box.maxY + AIR };
}
