import type { AnnotationKind } from "../bim/notes/kinds";

/** How the sentences of a prompt name an object of each kind. */
export const KIND_WORDS: Readonly<Partial<Record<AnnotationKind, RegExp>>> = {
  bed: /\bbed|headboard|mattress|bedding|duvet/i,
  sofa: /\bsofa|couch|sectional|settee/i,
  armchair: /armchair|lounge chair|accent chair/i,
  table: /\btable\b|dining table|coffee table/i,
  desk: /\bdesk/i,
  chair: /\bchairs?\b|stool/i,
  wardrobe: /wardrobe|closet|armoire/i,
  kitchen: /kitchen|cabinet|worktop|countertop|island/i,
  fridge: /fridge|refrigerator/i,
  wc: /\btoilet|\bwc\b/i,
  basin: /basin|washbasin|vanity|sink/i,
  bath: /bathtub|\bbath\b|tub/i,
  shower: /shower/i,
  tree: /\btree|olive|cypress|pine/i,
  fireplace: /fireplace|hearth|chimney|stove/i,
  hood: /\bhood|extractor/i,
  tv: /\btv\b|television|screen/i,
  lamp: /lamp|pendant|chandelier|sconce|light fixture/i,
  plant: /plant|monstera|fig|olive|pot/i,
  artwork: /artwork|painting|mirror|frame|print|poster/i,
  person: /person|people|woman|man\b|child/i,
  car: /\bcar\b|vehicle|suv/i,
};

/** Words of a name that say where a thing is, not what it is. */
const PLACE_WORDS = new Set(
  "with from against along near wall room the and that this side left right centre center".split(" "),
);

/** The first sentences of an earlier prompt that speak of an object; "" when none does. */
export function promptFragmentFor(prompt: string, kind: string | undefined, name: string, max = 2): string {
  const kindWords = kind && Object.hasOwn(KIND_WORDS, kind) ? KIND_WORDS[kind as AnnotationKind] : undefined;
  const nameWords = name
    .toLowerCase()
    .split(/[^a-zα-ωάέήίόύώϊϋΐΰ]+/)
    .filter((word) => word.length >= 4 && !PLACE_WORDS.has(word));
  return sentencesOf(prompt)
    .filter((sentence) => {
      const text = sentence.toLowerCase();
      return kindWords?.test(sentence) || nameWords.some((word) => text.includes(word));
    })
    .slice(0, max)
    .join(" ");
}

const sentencesOf = (prompt: string): string[] =>
  prompt
    .split(/(?<=[.;])\s+|[\r\n]+/)
    .map((sentence) => sentence.trim())
    .filter((sentence) => sentence.length > 12);
