import type { DxfModel } from "../dxf/model";
import type { UnitGuess } from "../dxf/units";
import type { BBox } from "../geometry/box";
import type { Ring } from "../geometry/polygon";
import type { Point } from "../geometry/vector";

/** What a survey's layer can hold. The geometry of "text" and "ignore" is never read, their numbers may label heights. */
export const SITE_LAYER_ROLES = ["contour", "spot", "boundary", "building", "road", "tree", "text", "ignore"] as const;

export type SiteLayerRole = (typeof SITE_LAYER_ROLES)[number];

export interface SiteLayer {
  name: string;
  role: SiteLayerRole;
  /** 0 to 1; 1 once the user has set the role. */
  confidence?: number;
}

export interface SiteInterpretation {
  layers: SiteLayer[];
  units: UnitGuess;
}

/**
 * Where the survey lies under the building. Survey metres are the drawing's own coordinates times its unit, often
 * hundreds of kilometres from the origin; building metres are those of the model.
 */
export interface Placement {
  /** The building's origin, in survey metres. */
  anchor: Point;
  /** Turns survey directions into building directions, counter-clockwise. */
  rotationDeg: number;
}

/** The attached survey. */
export interface ProjectSite extends Placement {
  name: string;
  dxf: DxfModel;
  dxfText?: string;
  interpretation: SiteInterpretation;
  /** The survey's height of the building's ±0.00; null: by the ground under the building. */
  groundLevel: number | null;
  /** Metres around the building that are levelled. */
  flattenMargin: number;
  /** Absent: "tin". */
  terrainMethod?: "tin" | "idw";
}

/** What was read of a survey, in survey metres; heights as the surveyor gave them. */
export interface SiteData {
  /** `id` is that of the drawing's entity. */
  contours: { z: number; points: Point[]; id: number }[];
  spots: { p: Point; z: number }[];
  boundary: Ring | null;
  /** Of the building on the plot. */
  buildingOutline: Ring | null;
  /** The other buildings, largest first. */
  neighbours: Ring[];
  /** For each neighbour the height that a text inside it tells, or null. */
  neighbourHeights: (number | null)[];
  roads: Point[][];
  trees: { position: Point; radius: number }[];
  /** Of everything but trees and neighbours. */
  bbox: BBox | null;
  warnings: string[];
}

export interface HeightSample {
  x: number;
  y: number;
  z: number;
}
