import type { TextureSet } from "../../shared/channels/library";
import { categoryName, type LibraryCategory } from "../../shared/library/categories";
import type { LibraryMaterial, LibrarySource } from "../../shared/library/libraryMaterial";
import { withoutAccents } from "../../shared/text/withoutAccents";

/** What a material's name makes one look for. The first that is found decides; wooden floors come before wood. */
const SUGGESTIONS: readonly (readonly [RegExp, LibraryCategory])[] = [
  [/σοβ|plaster|stucco|επίχρ/, "plaster"],
  [/βαφ|χρώμ|paint/, "paint"],
  [/μπετ|σκυρ|concrete|εμφαν/, "concrete"],
  [/τούβλ|τουβλ|brick/, "bricks"],
  [/μάρμ|μαρμ|marble/, "marble"],
  [/πλακάκ|πλακακ|tile|κεραμικ/, "tiles"],
  [/μωσαϊκ|terrazzo/, "terrazzo"],
  [/παρκέ|παρκε|parquet|ξύλιν.*δάπ|wood.?floor|laminate/, "wood-floor"],
  [/επένδ.*ξύλ|siding|deck|ξύλ.*επένδ/, "wood-siding"],
  [/ξύλ|ξυλ|wood|oak|δρυ|πεύκ/, "wood"],
  [/κεραμίδ|κεραμιδ|στέγ|roof|shingle/, "roofing"],
  [/πλακόστρ|κυβόλ|paving|cobble|paver/, "paving"],
  [/γκαζόν|γρασίδ|χλόη|grass|lawn/, "grass"],
  [/χαλίκ|gravel/, "gravel"],
  [/άσφαλτ|ασφαλτ|asphalt|δρόμ/, "asphalt"],
  [/χώμα|έδαφ|ground|soil|dirt/, "ground"],
  [/πέτρ|πετρ|stone|rock|λιθ/, "stone"],
  [/μέταλ|μεταλ|metal|steel|αλουμ|σίδ|χάλ/, "metal"],
  [/ύφασ|υφασ|fabric|λινό|βελού|μοκέτ|carpet|χαλί/, "fabric"],
  [/δέρμ|leather/, "leather"],
];

export function suggestCategory(name: string, pattern = ""): LibraryCategory {
  const subject = `${name} ${pattern}`.toLowerCase();
  return SUGGESTIONS.find(([words]) => words.test(subject))?.[1] ?? "other";
}

export interface MaterialFilter {
  text: string;
  category: string;
  source: LibrarySource | "all";
  /** What can be had without a connection. */
  onlyHere: boolean;
}

/** Materials that are on this machine, by their keys. */
export interface LocalMaterials {
  installed: Readonly<Record<string, string>>;
  sets: ReadonlyMap<string, TextureSet>;
}

const isInstalled = ({ installed }: LocalMaterials, key: string): boolean => Object.hasOwn(installed, key);

/** Those on this machine first, then the most popular. `unseen`: keys whose picture couldn't be loaded. */
export function filterMaterials(
  items: readonly LibraryMaterial[],
  { text, category, source, onlyHere }: MaterialFilter,
  local: LocalMaterials,
  unseen: ReadonlySet<string>,
): LibraryMaterial[] {
  const wanted = folded(text.trim());
  const here = ({ key }: LibraryMaterial) => Number(isInstalled(local, key));
  return items
    .filter((item) => {
      if (category !== "all" && item.category !== category) return false;
      if (source !== "all" && item.source !== source) return false;
      if (onlyHere && !here(item)) return false;
      if (unseen.has(item.key) && !local.sets.get(item.key)?.preview) return false;
      return !wanted || folded(wordsOf(item)).includes(wanted);
    })
    .sort((a, b) => here(b) - here(a) || (b.rank ?? 0) - (a.rank ?? 0));
}

const folded = (text: string): string => withoutAccents(text).toLowerCase();

/** Also in Greek, as the lists show it. */
const wordsOf = ({ id, name, tags, category }: LibraryMaterial): string =>
  [id, name, ...tags, category, categoryName(category)].join(" ");
