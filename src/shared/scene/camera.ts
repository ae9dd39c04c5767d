import type { Point3 } from "../bim/model";

export type CameraType = "interior" | "exterior" | "aerial";

/** A stored view: metres, drawing space, z up. */
export interface Camera {
  /** Generated cameras: "ext-<n>", "int-<n>", "aerial" and "plan-<side>". Any other id is the user's. */
  id: string;
  name: string;
  type: CameraType;
  position: Point3;
  target: Point3;
  /** Vertical, degrees. */
  fov: number;
  /** Name of the space that an interior camera shows. */
  room?: string;
  /** The user fixed the type. */
  typeLocked?: boolean;
  /** The user has changed a generated view: it isn't made anew while what it shows is there. */
  isOwn?: true;
}
