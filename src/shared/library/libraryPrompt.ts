import { byCategoryOf, LIBRARY_CATEGORIES } from "./categories";
import type { LibraryMaterial } from "./libraryMaterial";

/** The library as the assistant reads it: one line a category, a star behind what is on this machine already. */
export function libraryForPromptMarked(
  items: readonly LibraryMaterial[],
  local: ReadonlySet<string>,
  perCategory = 10,
): string {
  const byCategory = byCategoryOf(items);
  const isLocal = ({ key }: LibraryMaterial) => Number(local.has(key));
  return LIBRARY_CATEGORIES.flatMap(({ id }) => {
    const own = byCategory.get(id);
    if (!own) return [];
    const best = own.toSorted((a, b) => isLocal(b) - isLocal(a) || (b.rank ?? 0) - (a.rank ?? 0)).slice(0, perCategory);
    return `${id}: ${best.map(({ key }) => (local.has(key) ? `${key}*` : key)).join(", ")}`;
  }).join("\n");
}

export const hdrisForPrompt = (skies: readonly { id: string; time?: string }[]): string =>
  skies.map(({ id, time }) => (time ? `${id} (${time})` : id)).join(", ");
