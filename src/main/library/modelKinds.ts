/** The first that finds one of its words decides. */
const RULES: readonly (readonly [words: RegExp, kind: string, not?: RegExp])[] = [
  [/\b(sofa|couch)\b/, "sofa"],
  [/\b(armchair|arm chair|lounge chair)\b/, "armchair"],
  [/\b(bed|mattress)\b/, "bed"],
  [/\b(wardrobe|closet|cabinet|cupboard|dresser)\b/, "wardrobe", /kitchen/],
  [/\bdesk\b/, "desk"],
  [/\btable\b/, "table"],
  [/\b(chair|stool)\b/, "chair"],
  [/\b(toilet|wc)\b/, "wc"],
  [/\b(sink|basin|washbasin)\b/, "basin"],
  [/\b(bathtub|bath tub|tub)\b/, "bath"],
  [/\bshower\b/, "shower"],
  [/\b(fridge|refrigerator)\b/, "fridge"],
  [/\btree\b/, "tree"],
  [/\b(plant|potted|flower|cactus|fern|bush|shrub)\b/, "plant"],
  [/\b(lamp|light|lantern|chandelier)\b/, "lamp"],
  [/\b(car|vehicle|van|truck)\b/, "car"],
  [/\b(tv|television|monitor|screen)\b/, "tv"],
  [/\b(painting|picture frame|artwork|poster|canvas)\b/, "artwork"],
];

/** The kind of furniture that a model of the catalogue is; null for what no plan has. */
export function modelKindFor(id: string, tags: readonly string[], categories: readonly string[]): string | null {
  const subject = [id, ...tags, ...categories].join(" ").toLowerCase();
  return RULES.find(([words, , not]) => words.test(subject) && !not?.test(subject))?.[1] ?? null;
}
