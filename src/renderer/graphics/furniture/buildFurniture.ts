import { Group } from "three";
import type { Furniture } from "../../../shared/bim/model";
import { bboxCenter, bboxSize } from "../../../shared/geometry/box";
import type { SceneSetup } from "../../../shared/scene/setup";
import type { GeometryList, MaterialPool } from "../kit/types";
import { library } from "../library";
import type { LoadedModel } from "../libraryModels";
import { assemble } from "./assemblies";
import { partMeshes } from "./partMeshes";
import { box } from "./parts";
import { placeModel } from "./placeModel";

/** Kinds that would stand out of a plan that is cut. */
const TALL = new Set(["wardrobe", "fridge", "shower", "kitchen", "shelf"]);

/**
 * A piece of furniture where it stands: a plain volume, a model of the library or an assembly of simple parts. Nothing
 * reaches above `cutZ`, the height at which a plan is cut. Null for a piece that is a mere line.
 */
export function buildFurniture(
  piece: Furniture,
  pool: MaterialPool,
  setup: Pick<SceneSetup, "materials" | "furnitureVolumes" | "furnitureModels">,
  geometries: GeometryList,
  cutZ = Number.POSITIVE_INFINITY,
): Group | null {
  const { bbox, kind, id, elevation, height } = piece;
  if (Math.min(...bboxSize(bbox)) < 0.05) return null;

  const { long, deep, center, angle } = placeOf(piece);
  const group = new Group();
  group.name = `furniture:${kind}:${id}`;
  group.position.set(...center, elevation);
  group.rotation.z = angle;

  const isCut = Number.isFinite(cutZ);
  const upTo = (top: number) => Math.min(top, cutZ);
  const look = piece.look ?? (setup.furnitureVolumes ? "volume" : undefined);
  if (look === "volume") {
    const top = Math.max(0.02, upTo(height));
    return group.add(...partMeshes([box("volume", [long, deep, top], [0, 0, top / 2])], pool, setup, geometries));
  }
  // Models can't be cut, so a tall one is shown in a cut plan only where the user chose it.
  const mayBeModel = look !== "plain" && (look !== undefined || !isCut || !TALL.has(kind));
  const model = mayBeModel ? libraryModel(look, kind, id, setup) : null;
  if (model) return group.add(placeModel(model, [long, deep, height], pool, geometries));

  const parts = assemble(kind, { long, deep, height, upTo, isCut, counter: piece.part });
  return group.add(...partMeshes(parts, pool, setup, geometries));
}

/** The sides of a piece on the floor, its middle, and how far its longer side is turned from x. */
export function placeOf({ bbox, placed }: Pick<Furniture, "bbox" | "placed">) {
  const [width, depth] = bboxSize(bbox);
  const [long, deep] = placed?.size ?? [Math.max(width, depth), Math.min(width, depth)];
  const angle = placed?.angle ?? (depth > width ? Math.PI / 2 : 0);
  return { long, deep, center: placed?.center ?? bboxCenter(bbox), angle };
}

/** The model chosen for a piece, else one of its kind. */
export function libraryModel(
  look: string | undefined,
  kind: string,
  id: string,
  { furnitureModels }: Pick<SceneSetup, "furnitureModels">,
): LoadedModel | null {
  const chosen = look ? library.getModelById(look) : null;
  return chosen ?? (furnitureModels === false ? null : library.getModel(kind, id));
}
