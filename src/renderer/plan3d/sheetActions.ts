import { midpoint } from "../../shared/bim/walls/measures";
import { pointInPolygon } from "../../shared/geometry/polygon";
import type { Segment } from "../../shared/geometry/segment";
import { add, dist, type Point, sub } from "../../shared/geometry/vector";
import type { InterpretationOverrides, OpeningKind } from "../../shared/interpretation/record";
import {
  addOpening,
  cleanPieceEdit,
  editedExtra,
  editOpening,
  namedRoom,
  type OpeningChange,
  OTHER_HEIGHT,
  objectOf,
  withPieceKind,
  withPieceReset,
} from "../../shared/plan3d/sheetEdits";
import type { Plan3DSheet } from "../../shared/plan3d/types";
import type { Floor } from "../../shared/project/project";
import { furnitureFromLabels, type PieceEdit } from "../../shared/reading/furniture/labels";
import { isInTheWay, openingOn } from "../../shared/reading/plan/openingStretches";
import type { ReadOpening } from "../../shared/reading/plan/planTrace";
import { THINNEST_EXTERIOR } from "../../shared/reading/plan/wallRuns";
import type { WeldedOpening } from "../../shared/reading/plan/weldedPlan";
import { refuse } from "../store/refusal";
import { inOneStep, withoutStep } from "../store/steps";
import { store } from "../store/store";
import { assemblyOf } from "./sheetCache";
import { type SheetFrame, sheetFrame } from "./sheetFrame";

export { furnitureLookOf, setFurnitureLook } from "../store/furnitureLook";

interface CommitOptions {
  /** Whether the model is built anew when the sheet's plan is the one shown. */
  rebuild?: boolean;
  /** What the change leaves of corrections that were made in the model. Its places are model metres. */
  overrides?: (corrections: InterpretationOverrides, frame: SheetFrame) => InterpretationOverrides;
}

/**
 * Changes a sheet as it is at this moment, with its floor and, if it is shown, the model: one step back. What the user
 * has corrected in the model stays, and so does the floor's place.
 */
export function commitSheet(
  sheetId: string,
  change: (sheet: Plan3DSheet) => Plan3DSheet,
  { rebuild = true, overrides }: CommitOptions = {},
): void {
  const { plan3d, floors } = store().project;
  const old = plan3d?.sheets.find(({ id }) => id === sheetId);
  if (!plan3d || !old) return;
  const sheet = change(old);
  if (sheet === old) return;
  const renewed = (before: Floor): Floor => {
    const { floor } = assemblyOf(sheet);
    const kept = before.interpretation.overrides;
    const corrections = kept && overrides ? overrides(kept, sheetFrame(sheet, before)) : kept;
    const next: Floor = {
      ...floor,
      interpretation: { ...floor.interpretation, ...(corrections && { overrides: corrections }) },
      offset: before.offset,
      rotationDeg: before.rotationDeg,
    };
    if (sheet.mode === old.mode) return next;
    // Its drawing begins elsewhere now, but the plan stays where it lies.
    const moved = sub(sheetFrame(old, before).toModel([0, 0]), sheetFrame(sheet, next).toModel([0, 0]));
    return { ...next, offset: add(before.offset, moved) };
  };
  inOneStep(() => {
    const sheets = plan3d.sheets.map((one) => (one === old ? sheet : one));
    store().updatePlan3D(
      { ...plan3d, sheets },
      floors.map((floor) => (floor.id === sheetId ? renewed(floor) : floor)),
    );
    if (rebuild && store().project.activeFloorId === sheetId) store().rebuildBim();
  });
}

export const setWallChoice = (sheetId: string, n: number, on: boolean): void =>
  commitSheet(sheetId, (sheet) => ({ ...sheet, wallChoice: { ...sheet.wallChoice, [n]: on } }));

export const setFurnitureLabel = (sheetId: string, n: number, label: string): void =>
  commitSheet(sheetId, (sheet) => ({ ...sheet, labels: { ...sheet.labels, [n]: label } }));

/** The ends are local metres, as every place and size below. */
export const addWall = (sheetId: string, a: Point, b: Point, thickness: number): void =>
  commitSheet(sheetId, (sheet) => ({
    ...sheet,
    extraWalls: [...sheet.extraWalls, { a, b, thickness, exterior: thickness >= THINNEST_EXTERIOR }],
  }));

export const removeLastWall = (sheetId: string): void =>
  commitSheet(sheetId, (sheet) => ({ ...sheet, extraWalls: sheet.extraWalls.slice(0, -1) }));

export const removeExtraFurniture = (sheetId: string, id: string): void =>
  commitSheet(sheetId, (sheet) => ({
    ...sheet,
    extraFurniture: sheet.extraFurniture.filter((piece) => piece.id !== id),
  }));

export const setPieceKind = (sheetId: string, id: string, choice: string): void =>
  commitSheet(sheetId, (sheet) => withPieceKind(sheet, id, choice));

export const resetPiece = (sheetId: string, n: number): void =>
  commitSheet(sheetId, (sheet) => withPieceReset(sheet, n));

/** An opening as it is drawn on its wall. */
export type DrawnOpening = Pick<ReadOpening, "kind" | "position" | "width">;

export const changeOpening = (sheetId: string, { position, ...drawn }: DrawnOpening, change: OpeningChange): void => {
  let ended: EndedWord | undefined;
  commitSheet(
    sheetId,
    (sheet) => {
      const { openings } = assemblyOf(sheet).welded;
      const opening = openingOn(openings, position);
      ended = { opening, openings };
      const userOpenings = editOpening(sheet.userOpenings, opening?.own ?? { position, ...drawn }, change);
      const next = { ...sheet, userOpenings };
      return opening?.own && change === "remove" ? withoutOpeningsAt(opening, next) : next;
    },
    { overrides: (corrections, frame) => withoutWord(ended, corrections, frame) },
  );
};

/** What one had taken the place of doesn't come back when it goes. */
function withoutOpeningsAt(place: Segment, sheet: Plan3DSheet): Plan3DSheet {
  const under = assemblyOf(sheet).welded.openings.filter((opening) => isInTheWay(place, opening));
  const userOpenings = under.reduce(
    (own, { own: said, kind, a, b }) =>
      editOpening(own, said ?? { kind, position: midpoint(a, b), width: dist(a, b) }, "remove"),
    sheet.userOpenings,
  );
  return { ...sheet, userOpenings };
}

/** Answers whether there is a wall for it. */
export function putOpening(sheetId: string, kind: OpeningKind, position: Point, width: number): boolean {
  const own = { kind, position, width };
  let ended: EndedWord | undefined;
  commitSheet(
    sheetId,
    (sheet) => {
      const next = { ...sheet, userOpenings: addOpening(sheet.userOpenings, own) };
      const { openings } = assemblyOf(next).welded;
      const opening = openings.find((one) => one.own === own);
      if (!opening) return sheet;
      ended = { opening, openings };
      return next;
    },
    { overrides: (corrections, frame) => withoutWord(ended, corrections, frame) },
  );
  if (!ended) refuse("Δεν χώρεσε άνοιγμα εκεί: κάνε κλικ πάνω σε τοίχο.");
  return ended !== undefined;
}

/** One opening of a plan, of which the user says something new. */
interface EndedWord {
  opening: WeldedOpening | undefined;
  openings: readonly WeldedOpening[];
}

/** Metres within which a correction in the model finds its opening. */
const CORRECTION_REACH = 0.5;

/** The newer word on an opening ends the older one, which was said in the model. */
function withoutWord(
  ended: EndedWord | undefined,
  corrections: InterpretationOverrides,
  { toSheet }: SheetFrame,
): InterpretationOverrides {
  if (!ended?.opening) return corrections;
  const isOfOther = ({ x, y }: { x: number; y: number }) =>
    openingOn(ended.openings, toSheet([x, y]), CORRECTION_REACH) !== ended.opening;
  const { extraOpenings, removedOpenings, openingKinds } = corrections;
  return {
    ...corrections,
    extraOpenings: extraOpenings.filter(isOfOther),
    removedOpenings: removedOpenings.filter(isOfOther),
    ...(openingKinds && { openingKinds: openingKinds.filter(isOfOther) }),
  };
}

/** Answers the new piece's id; null for an unknown kind or an impossible size. */
export function addFurniture(
  sheetId: string,
  kind: string,
  center: Point,
  size: Point,
  angle: number,
  own: Pick<PieceEdit, "label" | "height"> = {},
): string | null {
  let id: string | null = null;
  commitSheet(sheetId, (sheet) => {
    const extra = { kind, center, size, angleDeg: (angle * 180) / Math.PI };
    const [piece] = furnitureFromLabels([], [], assemblyOf(sheet).walls, [extra]);
    if (!piece) return sheet;
    id = newPieceId(sheet);
    const words = piece.kind === "generic" ? { label: own.label, height: own.height || OTHER_HEIGHT } : {};
    const added = { ...piece, ...cleanPieceEdit(words), id, from: "user" as const };
    return { ...sheet, extraFurniture: [...sheet.extraFurniture, added] };
  });
  return id;
}

/** Its time, or the next one that is free. */
function newPieceId({ extraFurniture }: Plan3DSheet): string {
  let time = Date.now();
  while (extraFurniture.some(({ id }) => id === `u${time.toString(36)}`)) time++;
  return `u${time.toString(36)}`;
}

/** Moves, turns, resizes or names a piece; `id` as in the sheet's assembly. What the patch empties goes. */
export const editPiece = (sheetId: string, id: string, patch: PieceEdit): void =>
  commitSheet(sheetId, (sheet) => {
    const n = objectOf(sheet, id);
    if (n === null) {
      const extraFurniture = sheet.extraFurniture.map((piece) => (piece.id === id ? editedExtra(piece, patch) : piece));
      return { ...sheet, extraFurniture };
    }
    const edit = sheet.pieces?.[n] ?? placeOfPiece(sheet, id);
    return { ...sheet, pieces: { ...sheet.pieces, [n]: cleanPieceEdit({ ...edit, ...patch }) } };
  });

/** The first change of a drawn piece fixes its place as it is shown. */
function placeOfPiece(sheet: Plan3DSheet, id: string): PieceEdit {
  const piece = assemblyOf(sheet).furniture.find((one) => one.id === id);
  return piece ? { center: piece.center, size: piece.size, angle: piece.angle } : {};
}

/** `replaces`: the places of the drawing's own names in the room. */
export const nameRoom = (sheetId: string, at: Point, name: string, replaces: readonly Point[]): void =>
  commitSheet(sheetId, (sheet) => ({ ...sheet, roomNames: namedRoom(sheet.roomNames, at, name, replaces) }), {
    overrides: (corrections, { toModel }) => {
      const place = toModel(at);
      const room = store().project.bim?.spaces.find(({ boundary }) => pointInPolygon(place, boundary));
      const isElsewhere = ({ x, y }: { x: number; y: number }) => !room || !pointInPolygon([x, y], room.boundary);
      return { ...corrections, roomNames: corrections.roomNames.filter(isElsewhere) };
    },
  });

/** Metres: walls at full height. A step beyond it the rooms get a ceiling. */
export const FULL_WALL_HEIGHT = 2.8;
const LOWEST_CUT = 0.2;
const STEPS_PER_METRE = 20;

/** Cuts every plan of the project at one height. */
export function setWallHeight(height: number): void {
  const { plan3d } = store().project;
  if (!plan3d) return;
  const { ceiling: _, ...data } = plan3d;
  const stepped = Math.round(height * STEPS_PER_METRE) / STEPS_PER_METRE;
  const wallHeight = Math.min(FULL_WALL_HEIGHT, Math.max(LOWEST_CUT, stepped));
  inOneStep(() => {
    store().updatePlan3D({ ...data, wallHeight, ...(height > FULL_WALL_HEIGHT + 0.01 && { ceiling: true }) });
    store().rebuildBim();
  });
}

/** Shows another plan of the project, with its model. Looking is nothing to take back. */
export const showSheet = (sheetId: string): void => withoutStep(() => store().setPlan3DFloor(sheetId));
