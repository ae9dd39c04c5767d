import type { Point } from "../../shared/geometry/vector";
import type { Plan3DSheet, SheetFix } from "../../shared/plan3d/types";
import type { PlanPiece } from "../../shared/reading/furniture/labels";
import type { Wall } from "../../shared/reading/plan/openingsOnWalls";
import type { PlanTrace, WallReview } from "../../shared/reading/plan/planTrace";

/**
 * What the reading of a sheet asks of the assistant, who puts answers of its own in. Until then every answer is null:
 * layers are built from as they are, and the user says what the drawn objects are.
 */
export interface SheetReader {
  /** Reads the walls by sight. `tell` says what is being done. Throws when the plan can't be read. */
  readWalls(sheet: Plan3DSheet, tell: (doing: string) => void): Promise<ReadWalls | null>;
  /** Looks at the model over its drawing. Null ends the rounds. */
  check(sheet: Plan3DSheet, round: number): Promise<{ fix: SheetFix; changed: boolean } | null>;
  nameFurniture(
    sheet: Plan3DSheet,
    walls: readonly Wall[],
    rooms: readonly { name: string; position: Point }[],
  ): Promise<NamedFurniture | null>;
}

export interface ReadWalls {
  reading: PlanTrace;
  review: WallReview | null;
  /** Why there is no review. */
  reviewNote?: string;
}

export interface NamedFurniture {
  labels: Record<string, string>;
  extraFurniture: PlanPiece[];
  note: string;
}

export const sheetReader: SheetReader = {
  readWalls: async () => null,
  check: async () => null,
  nameFurniture: async () => null,
};
