import type { LibraryModel } from "../../shared/channels/library";
import { knownModels } from "../graphics/libraryLists";

/** The library sorts its models into fewer kinds than plans have; the nearest kind comes first. */
const MODEL_KINDS_FOR = new Map([
  ["sofa", ["sofa", "armchair"]],
  ["armchair", ["armchair", "chair", "sofa"]],
  ["chair", ["chair", "armchair"]],
  ["stool", ["chair"]],
  ["table", ["table", "desk"]],
  ["round_table", ["table"]],
  ["coffee_table", ["table"]],
  ["desk", ["desk", "table"]],
  ["nightstand", ["table", "wardrobe"]],
  ["shelf", ["wardrobe"]],
  ["tv_unit", ["wardrobe", "table", "tv"]],
]);

/** The models that suit a piece, and all others. */
export function modelChoices(kind: string): { near: LibraryModel[]; rest: LibraryModel[] } {
  const kinds = MODEL_KINDS_FOR.get(kind) ?? [kind];
  const models = knownModels();
  return {
    near: kinds.flatMap((own) => models.filter((model) => model.kind === own)),
    rest: models.filter((model) => !kinds.includes(model.kind)),
  };
}
