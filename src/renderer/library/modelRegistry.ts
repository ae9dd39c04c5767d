import type { LibraryModel } from "../../shared/channels/library";

let known: readonly LibraryModel[] | null = null;

/** The library's models on this machine, as they were last read; null when no library answers. */
export const knownModels = (): readonly LibraryModel[] | null => known;

export async function refreshModels(): Promise<readonly LibraryModel[] | null> {
  known = await window.tirva.library.models().catch(() => null);
  return known;
}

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
  const models = known ?? [];
  return {
    near: kinds.flatMap((own) => models.filter((model) => model.kind === own)),
    rest: models.filter((model) => !kinds.includes(model.kind)),
  };
}
