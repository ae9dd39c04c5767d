import type { RoofParams } from "../../bim/params";

/** What the drawings tell of the building as a whole. Heights and levels are metres, ±0.00 the ground floor. */
export interface StudyBuilding {
  /** What was found where, for the user. */
  evidence: string[];
  storeys?: number;
  /** Ground floor first, as the heights. */
  floorLevels?: number[];
  storeyHeights?: number[];
  /** The highest basement first. */
  basementHeights?: number[];
  roof?: StudyRoof;

  // Only the assistant reads these.
  slabThickness?: number;
  doorHeight?: number;
  windowSill?: number;
  windowHeight?: number;
  northAngleDeg?: number;
  buildingType?: string;
  locationName?: string;
  finishes?: string;
}

/** A pitched roof is a "gable" one until its plan shows more. */
export type StudyRoof = Partial<Pick<RoofParams, "type" | "pitchDeg" | "overhang" | "parapet" | "ridges">>;
