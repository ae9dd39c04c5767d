import type { Annotation } from "../../../shared/bim/annotation";
import type { BimModel } from "../../../shared/bim/model";
import type { SceneSetup } from "../../../shared/scene/setup";
import type { SurroundingsSheet } from "../../../shared/scene/surroundings";
import { ensureHdri, getHdri, skyImage } from "../environment/hdri";
import type { SceneExtras } from "../kit/types";
import { library } from "../library";

/** Loads all that a scene is built with, so that the build itself needn't wait. */
export async function loadSceneExtras(
  setup: SceneSetup,
  annotations: readonly Annotation[],
  surroundings: SurroundingsSheet | null,
  bim: BimModel,
): Promise<SceneExtras> {
  const path = setup.environment?.hdriPath;
  await Promise.all([
    path && ensureHdri(path),
    library.preloadTextureSets(textureSetIds(setup)),
    preloadModels(setup, [...bim.furniture, ...annotations]),
  ]);
  return extrasAtHand(setup, annotations, surroundings);
}

/** The same with what is loaded already. */
export function extrasAtHand(
  { environment }: SceneSetup,
  annotations: readonly Annotation[],
  surroundings: SurroundingsSheet | null,
): SceneExtras {
  const sky = environment?.hdriPath ? getHdri(environment.hdriPath) : null;
  return { annotations, surroundings, hdri: sky && skyImage(sky) };
}

export const textureSetIds = ({ materials, spaceFloorOverrides }: SceneSetup): string[] =>
  [...Object.values(materials), ...Object.values(spaceFloorOverrides)].flatMap(({ textureSet }) => textureSet ?? []);

/** Looks that are drawn without a model of the library. */
const DRAWN_LOOKS = ["", "volume", "plain"];

/** Without them the scene has its own simpler furniture. */
async function preloadModels(
  { furnitureModels, furnitureVolumes }: SceneSetup,
  pieces: readonly { kind: string; id: string; look?: string }[],
): Promise<void> {
  const chosen = pieces.flatMap(({ look = "" }) => (DRAWN_LOOKS.includes(look) ? [] : look));
  await library.preloadModelsByIds([...new Set(chosen)]);
  if (furnitureModels === false) return;
  const lookOf = ({ look = furnitureVolumes ? "volume" : "" }: { look?: string }) => look;
  await library.preloadModelsFor(
    pieces.filter(
      (piece) => lookOf(piece) === "" || !(DRAWN_LOOKS.includes(lookOf(piece)) || library.getModelById(lookOf(piece))),
    ),
  );
}
