/*
 * Asks the assistant what the numbered objects of a sheet are and turns the answer into labels and
 * extra pieces. The objects are marked on pictures of the plan under the same numbers that go into
 * the request, and these numbers tie the answer back to the objects. The result is only returned;
 * the sheet itself is left unchanged.
 */
import type { Point } from "../../shared/geometry/vector";
import type { Plan3DSheet } from "../../shared/plan3d/types";
import { furnitureFromLabels, type PlanPiece } from "../../shared/reading/furniture/labels";
import { toDrawing } from "../../shared/reading/plan/explicitPlan";
import type { Wall } from "../../shared/reading/plan/openingsOnWalls";
import type { AiWork } from "../account/runAiAction";
import { lineworkOf } from "./sheetCache";
import { numberedPictures } from "./sheetPictures";

export interface NamedFurniture {
  /**
   * Keyed by the object's number, written as a string.
   */
  labels: Record<string, string>;
  /** Drawn pieces that have no number. */
  extraFurniture: PlanPiece[];
  notes: string;
}

/**
 * Rooms after the first 40 are left out of the request.
 */
const MOST_ROOMS = 40;

/** Has the assistant say what the numbered objects of a plan are. */
export async function nameSheetFurniture(
  sheet: Plan3DSheet,
  walls: readonly Wall[],
  rooms: readonly { name: string; position: Point }[],
  ai: AiWork,
): Promise<NamedFurniture> {
  const { src, toMeters, cands, file, title } = sheet;
  // A scale of zero or none counts as 1.
  const geo = lineworkOf(src, toMeters || 1);
  // The corners are held in the sheet's metres and go back to the drawing's coordinates for the
  // marks.
  const marks = cands.map(({ n, corners }) => ({ n, corners: corners.map((p) => toDrawing(p, geo)) }));
  // Wall ends and object corners together, so the pictures are given the place of both.
  const around = [...walls.flatMap(({ a, b }) => [a, b]), ...cands.flatMap(({ corners }) => corners)];
  const pictures = await numberedPictures(sheet, around, { marks });
  const answer = await ai.ask(() =>
    window.tirva.claude.nameFurniture({
      name: file,
      title,
      ...pictures,
      candidates: cands.map(({ n, size: [long, short], source, name }) => ({
        n,
        long,
        short,
        ...(source === "block" && name && { block: name }),
      })),
      rooms: rooms.slice(0, MOST_ROOMS).map(({ name, position: [x, y] }) => ({ name, x, y })),
    }),
  );
  // If the answer names a number twice, the later entry wins. The ids of the extra pieces count
  // from m1 in each answer, so they are unique only within it.
  return {
    labels: Object.fromEntries(answer.items.map(({ n, is }) => [n, is])),
    extraFurniture: furnitureFromLabels([], [], walls, answer.missing).map((piece, i) => ({
      ...piece,
      id: `m${i + 1}`,
    })),
    notes: answer.notes,
  };
}
