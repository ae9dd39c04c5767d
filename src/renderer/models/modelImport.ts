import type { BimModel, Space } from "../../shared/bim/model";
import type { BuildParams } from "../../shared/bim/params";
import type { Point3 } from "../../shared/geometry/vector3";

/** How a file is to be read. */
export interface ModelImportOptions {
  /** Metres a unit; without it the size tells. */
  unitScale?: number;
  upAxis?: "auto" | "y" | "z";
  /** Turns the plan by 90°. */
  swapXY?: boolean;
  /** Materials by the names of the meshes, in place of the file's colours. */
  useSceneMaterials?: boolean;
  /** False leaves the shapes of an IFC uncut, which is quicker. */
  csg?: boolean;
  /** The beginning of an OBJ, which may name the program that wrote it. */
  headerHint?: string;
  /** Where the origin of the version before lay in its file. */
  last?: Partial<Point3>;
  /** The rooms of that version, which tell it in a file with other coordinates. */
  lastRooms?: readonly Space[];
  /** Is told which share of the work is done. */
  onProgress?(share: number): void;
}

export interface ModelImportResult {
  bim: BimModel;
  params: Partial<BuildParams>;
  source: "ifc" | "mesh";
  /** One line for the user. */
  summary: string;
  warnings: string[];
}
