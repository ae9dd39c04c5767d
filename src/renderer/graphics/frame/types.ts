import type { Point3 } from "../../../shared/bim/model";
import type { MaterialSlot } from "../../../shared/scene/material";

/** What the image AI gets of a view: PNG files in base64, all of one size. */
export interface GuidanceMaps {
  base: string;
  /** Near is white, far and empty black. */
  depth: string;
  /** White edges on black. */
  line: string;
}

export interface PickResult {
  /** Drawing space. */
  point: Point3;
  /** Of the scene element; empty when it has none. */
  name: string;
  /** The setup's material that dresses the face; absent when it is none of them. */
  slot?: MaterialSlot;
  /** From the eye, metres. */
  distance: number;
}

/** Where a point of the model lies in the current picture. */
export interface ProjectedPoint {
  /** Percent of the picture's width from the left, and of its height from the top. */
  u: number;
  v: number;
  inFrame: boolean;
  occluded: boolean;
  /** From the eye, metres. */
  distance: number;
}

/** The sides that a building is drawn from; "top" is its plan. */
export type OrthoSide = "N" | "S" | "E" | "W" | "top";

export interface PathTraceOptions {
  width: number;
  height: number;
  samples: number;
  bounces: number;
  renderScale?: number;
  /** The image is drawn in so many times so many pieces, 1 to 8. */
  tiles?: number;
  filterGlossy?: number;
  /** Gives depth of field. */
  fStop?: number;
  /** Metres; else the point that the camera turns round is sharp. */
  focusDistance?: number;
  /** The sun's width in the sky; 0 casts hard shadows. */
  sunAngularDeg?: number;
  denoise?: boolean;
  onProgress?(samples: number, target: number): void;
}

export interface SequenceOptions {
  width: number;
  height: number;
  mode: "realtime" | "pathtrace";
  /** Of each frame. */
  samples?: number;
  bounces?: number;
  sunAngularDeg?: number;
  denoise?: boolean;
  /** The next frame waits for it. The image is the canvas, or the data URL of a PNG. */
  onFrame(image: HTMLCanvasElement | string, index: number): unknown;
  /** `samples` only while a frame is traced. */
  onProgress?(done: number, total: number, samples?: number): void;
  shouldStop?(): boolean;
}

export const NO_SCENE = "Δεν υπάρχει σκηνή.";
export const CANCELLED = "Ακυρώθηκε";
export const NO_GRAPHICS = "αυτός ο υπολογιστής δεν δείχνει 3D. Ενημέρωσε τον οδηγό της κάρτας γραφικών.";
export const GRAPHICS_LOST = "Η κάρτα γραφικών διέκοψε τη σχεδίαση. Δοκίμασε ξανά σε λίγο.";
