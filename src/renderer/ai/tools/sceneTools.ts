import type { ParamsPatch } from "../../../shared/bim/mergeParams";
import { isRecord } from "../../../shared/isRecord";
import type { ScenePatch } from "../../../shared/scene/setup";
import { store } from "../../store/store";
import { fieldNames, type Tool } from "./asked";

export const SCENE_TOOLS: Readonly<Record<string, Tool>> = {
  update_params({ patch }) {
    store().updateParams((isRecord(patch) ? patch : {}) as ParamsPatch);
    return `Παράμετροι: ${fieldNames(patch)}`;
  },

  update_scene({ patch }) {
    if (!store().ensureScene()) return "Δεν υπάρχει σκηνή: χρειάζεται πρώτα μοντέλο BIM.";
    store().patchScene((isRecord(patch) ? patch : {}) as ScenePatch);
    return `Σκηνή: ${fieldNames(patch)}`;
  },
};
