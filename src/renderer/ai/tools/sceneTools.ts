import type { ParamsPatch } from "../../../shared/bim/mergeParams";
import { withinRanges } from "../../../shared/bim/paramRanges";
import { isRecord } from "../../../shared/isRecord";
import type { ScenePatch } from "../../../shared/scene/setup";
import { store } from "../../store/store";
import { fieldNames, type Tool } from "./asked";

/** Parameters that say nothing of walls and storeys. */
const OF_ANY_MODEL: ReadonlySet<string> = new Set([
  "northAngleDeg",
  "location",
  "extra",
] satisfies (keyof ParamsPatch)[]);

export const SCENE_TOOLS: Readonly<Record<string, Tool>> = {
  update_params({ patch }) {
    const { source } = store().project;
    const asked = (isRecord(patch) ? patch : {}) as ParamsPatch;
    const [possible, refused] = withinRanges(asked);
    const isOfFile = (name: string) => source !== "dxf" && !OF_ANY_MODEL.has(name);
    const taken = Object.fromEntries(Object.entries(possible).filter(([name]) => !isOfFile(name)));
    if (Object.keys(taken).length > 0) store().updateParams(taken);
    const built = Object.keys(possible).filter(isOfFile);
    const told = [
      `Παράμετροι: ${fieldNames(taken)}`,
      refused.length > 0 && `δεν γίνεται: ${refused.join(", ")}`,
      built.length > 0 && `το εισαγόμενο μοντέλο τα έχει από το αρχείο του: ${built.join(", ")}`,
    ];
    return told.filter(Boolean).join(" · ");
  },

  update_scene({ patch }) {
    if (!store().ensureScene()) return "Δεν υπάρχει σκηνή: χρειάζεται πρώτα μοντέλο BIM.";
    if (isRecord(patch) && Object.keys(patch).length > 0) store().patchScene(patch as ScenePatch);
    return `Σκηνή: ${fieldNames(patch)}`;
  },
};
