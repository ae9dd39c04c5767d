/*
 * Applies the assistant's patches to the building parameters and the 3D scene, and answers with
 * the fields that took effect and those that did not. Both tools first sort out what cannot apply,
 * then make the change through hasChanged, so a patch that repeats what holds is reported as no
 * change. A patch that is no record counts as empty.
 */
import type { ParamsPatch } from "../../../shared/bim/mergeParams";
import { withinRanges } from "../../../shared/bim/paramRanges";
import { isRecord } from "../../../shared/isRecord";
import type { MaterialDef } from "../../../shared/scene/material";
import type { ScenePatch } from "../../../shared/scene/setup";
import { wordsOf } from "../../../shared/text/words";
import { store } from "../../store/store";
import { fieldNames, hasChanged, type Tool } from "./asked";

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
    // In a project that does not come from a DXF, only the names in OF_ANY_MODEL get through:
    // northAngleDeg is taken, a wall or storey parameter is held back and named in the answer.
    const isOfFile = (name: string) => source !== "dxf" && !OF_ANY_MODEL.has(name);
    const taken = Object.fromEntries(Object.entries(possible).filter(([name]) => !isOfFile(name)));
    const isDone = hasChanged("params", () => store().updateParams(taken));
    const built = Object.keys(possible).filter(isOfFile);
    const told = [
      `Παράμετροι: ${fieldNames(isDone && taken)}`,
      refused.length > 0 && `δεν γίνεται: ${refused.join(", ")}`,
      built.length > 0 && `το εισαγόμενο μοντέλο τα έχει από το αρχείο του: ${built.join(", ")}`,
    ];
    return told.filter(Boolean).join(" · ");
  },

  update_scene({ patch }) {
    if (!store().ensureScene()) return "Δεν υπάρχει σκηνή: χρειάζεται πρώτα μοντέλο BIM.";
    const { spaceFloorOverrides = {}, ...others } = (isRecord(patch) ? patch : {}) as ScenePatch;
    const [floors, unknown] = floorsOfRooms(spaceFloorOverrides);
    // The room floors are put in only if at least one room was recognised, so a patch of unknown
    // names alone does not list the field as changed.
    const asked = { ...others, ...(Object.keys(floors).length > 0 && { spaceFloorOverrides: floors }) };
    const isDone = hasChanged("scene", () => store().patchScene(asked));
    const told = unknown.map((name) => `δεν υπάρχει χώρος «${name}»`);
    return [`Σκηνή: ${fieldNames(isDone && asked)}`, ...told].join(" · ");
  },
};

/** Under the names that the model's rooms have, however the assistant writes them; and the names that no room has. */
function floorsOfRooms(given: Readonly<Record<string, MaterialDef>>): [Record<string, MaterialDef>, string[]] {
  // Both sides go through wordsOf, so the match is on words and the result carries the model's own
  // spelling. Without a model the map is empty and every name given is unknown.
  const names = new Map(store().project.bim?.spaces.map(({ name }) => [wordsOf(name), name]));
  const known: Record<string, MaterialDef> = {};
  const unknown: string[] = [];
  for (const [written, floor] of Object.entries(given)) {
    const name = names.get(wordsOf(written));
    if (name === undefined) unknown.push(written);
    else known[name] = floor;
  }
  return [known, unknown];
}
