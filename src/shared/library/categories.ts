/** The kinds of surface that the library knows, in the order of its lists. `defaultSize`: edge of one tile, metres. */
export const LIBRARY_CATEGORIES = [
  { id: "plaster", gr: "Σοβάς", defaultSize: 2 },
  { id: "paint", gr: "Βαφή / χρώμα", defaultSize: 2 },
  { id: "concrete", gr: "Σκυρόδεμα", defaultSize: 2 },
  { id: "bricks", gr: "Τούβλα", defaultSize: 1.2 },
  { id: "stone", gr: "Πέτρα", defaultSize: 2 },
  { id: "marble", gr: "Μάρμαρο", defaultSize: 1.5 },
  { id: "tiles", gr: "Πλακάκια", defaultSize: 1 },
  { id: "terrazzo", gr: "Μωσαϊκό / terrazzo", defaultSize: 1.2 },
  { id: "wood", gr: "Ξύλο", defaultSize: 1 },
  { id: "wood-floor", gr: "Ξύλινο δάπεδο", defaultSize: 2 },
  { id: "wood-siding", gr: "Ξύλινη επένδυση", defaultSize: 2 },
  { id: "metal", gr: "Μέταλλο", defaultSize: 1 },
  { id: "roofing", gr: "Κεραμίδια / στέγη", defaultSize: 1.5 },
  { id: "paving", gr: "Πλακόστρωση", defaultSize: 2 },
  { id: "ground", gr: "Έδαφος / χώμα", defaultSize: 3 },
  { id: "grass", gr: "Γκαζόν", defaultSize: 2 },
  { id: "gravel", gr: "Χαλίκι", defaultSize: 1.5 },
  { id: "asphalt", gr: "Άσφαλτος / δρόμος", defaultSize: 3 },
  { id: "fabric", gr: "Ύφασμα", defaultSize: 0.5 },
  { id: "leather", gr: "Δέρμα", defaultSize: 0.5 },
  { id: "facade", gr: "Όψη / επένδυση", defaultSize: 2 },
  { id: "other", gr: "Άλλο", defaultSize: 1 },
] as const;
/**
 * Derived from the rows above, whose ids `as const` keeps as literals: a rule that sorts into an
 * id without a row doesn't compile.
 */
export type LibraryCategory = (typeof LIBRARY_CATEGORIES)[number]["id"];

/**
 * Takes any string. An id without a row gives undefined, which the two lookups below turn into
 * their fallbacks.
 */
const rowOf = (category: string) => LIBRARY_CATEGORIES.find(({ id }) => id === category);

/**
 * Metres. An unknown category gets 1, the same as "other".
 */
export const categoryDefaultSize = (category: string): number => rowOf(category)?.defaultSize ?? 1;

/** As the user reads it; an unknown category stands for itself. */
export const categoryName = (category: string): string => rowOf(category)?.gr ?? category;

/** The first that is found decides: cobblestone is paving before it is stone. */
const RULES: readonly (readonly [RegExp, LibraryCategory])[] = [
  [/paintedplaster|painted plaster|paint\b/, "paint"],
  [/plaster|stucco/, "plaster"],
  [/concrete|cement/, "concrete"],
  [/brick/, "bricks"],
  [/marble/, "marble"],
  [/travertine|limestone|slate/, "stone"],
  [/terrazzo/, "terrazzo"],
  [/roofing ?tiles/, "roofing"],
  [/^tiles|tiles\d|tile\b|ceramic|porcelain/, "tiles"],
  [/woodfloor|parquet|herringbone|wood floor|floorboard/, "wood-floor"],
  [/woodsiding|siding|cladding|planks/, "wood-siding"],
  [/wood|oak|pine|plywood|veneer|bark/, "wood"],
  [/roof|shingle|thatch/, "roofing"],
  [/paving|cobble|pavers|flagstone|sidewalk/, "paving"],
  [/grass|lawn|moss/, "grass"],
  [/gravel|pebble/, "gravel"],
  [/asphalt|road|tarmac/, "asphalt"],
  [/ground|soil|dirt|mud|sand|forest|leaves/, "ground"],
  [/rock|stone|cliff|granite|basalt/, "stone"],
  [/metal|steel|iron|rust|aluminium|copper|brass/, "metal"],
  [/fabric|carpet|textile|wool|linen|cotton|velvet|rug/, "fabric"],
  [/leather/, "leather"],
  [/facade|wall panel/, "facade"],
];

/** Sorts an asset of an outside catalogue by its id, or by what the catalogue calls it, and by its tags. */
export function categoryOf(idOrCategory: string, tags: readonly string[] = []): LibraryCategory {
  // In lower case because the patterns are. The id stands first, so `^tiles` can match its start
  // but never a tag: "Tiles074" is sorted as tiles, while "stone_tiles_02" slips past that rule
  // and ends at "stone".
  const subject = `${idOrCategory} ${tags.join(" ")}`.toLowerCase();
  // The patterns have no `g` flag, so `test` remembers no position and the shared rules give the
  // same answer on every call.
  return RULES.find(([pattern]) => pattern.test(subject))?.[1] ?? "other";
}

/**
 * Groups stand in the order in which their categories first appear, and items keep their order
 * within a group. Callers build on the second: a list that is sorted by rank before it comes here
 * gives groups sorted by rank. A category without items has no entry, so `get` gives undefined for
 * it rather than an empty list.
 */
export function byCategoryOf<Item extends { category: string }>(items: readonly Item[]): Map<string, Item[]> {
  const groups = new Map<string, Item[]>();
  for (const item of items) {
    const group = groups.get(item.category);
    if (group) group.push(item);
    else groups.set(item.category, [item]);
  }
  return groups;
}
