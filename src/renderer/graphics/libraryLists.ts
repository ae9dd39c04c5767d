import { create } from "zustand";
import type { LibraryModel, TextureSet } from "../../shared/channels/library";

interface LibraryLists {
  /** Null until they are first read. */
  sets: readonly TextureSet[] | null;
  models: readonly LibraryModel[] | null;
  /** Grows when a list that was known is found changed: scenes built before may lack something that is here now. */
  changes: number;
}

/** What the material library has on this machine, as it was last read. */
export const useLibraryLists = create<LibraryLists>()(() => ({ sets: null, models: null, changes: 0 }));

const lists = useLibraryLists.getState;

export const knownTextureSets = (): readonly TextureSet[] => lists().sets ?? [];
export const knownModels = (): readonly LibraryModel[] => lists().models ?? [];

export async function refreshTextureSets(): Promise<readonly TextureSet[]> {
  const sets = await window.tirva.textures.list().catch(() => []);
  useLibraryLists.setState(({ sets: before, changes }) => ({
    sets,
    changes: changes + Number(before !== null && marks(before, editionOf) !== marks(sets, editionOf)),
  }));
  return sets;
}

export async function refreshModels(): Promise<readonly LibraryModel[]> {
  const models = await window.tirva.library.models().catch(() => []);
  useLibraryLists.setState(({ models: before, changes }) => ({
    models,
    changes: changes + Number(before !== null && marks(before, pathOf) !== marks(models, pathOf)),
  }));
  return models;
}

/** The same set may come again from another folder, or sharper. */
export const editionOf = ({ color, resolution = "" }: TextureSet): string => `${color} ${resolution}`;
const pathOf = ({ path }: LibraryModel): string => path;
const marks = <Item>(items: readonly Item[], markOf: (item: Item) => string): string => items.map(markOf).join("\n");
