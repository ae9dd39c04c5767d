import type { Point } from "../geometry/vector";

/** A note or an object that the user pinned on the model. Stored in the project file. */
export interface Annotation {
  id: string;
  storey: number;
  /** Model metres. */
  position: Point;
  /** Height of its base above the storey's floor. */
  z: number;
  text: string;
  kind: string;
  /** Drawn as an object: every kind but "note". */
  placeholder: boolean;
  /** Width along `rotationDeg`, depth across it, height. */
  size: { w: number; d: number; h: number };
  /** Direction of the wall that it stands at, or null. */
  rotationDeg: number | null;
  room?: string;
  createdAt: string;
  source?: "sheet";
  /** "volume", "plain" or a library model; absent: automatic. */
  look?: string;
  established?: EstablishedLook;
}

/** How an accepted AI image shows the object. */
export interface EstablishedLook {
  name: string;
  material?: string;
  placement?: string;
  promptFragment?: string;
  imageId: string;
  at: string;
}
