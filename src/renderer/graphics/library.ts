import { getModel, getModelById, instantiateModel, preloadModelsByIds, preloadModelsFor } from "./libraryModels";
import { getTextureSet, preloadTextureSets } from "./textureRegistry";

/** What a scene asks of the material library: first it loads, then it builds without waiting. */
export const library = {
  preloadTextureSets,
  preloadModelsFor,
  preloadModelsByIds,
  getTextureSet,
  getModelById,
  getModel,
  instantiateModel,
};
