import { ownName } from "../../interpretation/heuristic";
import { withoutAccents } from "../../text/withoutAccents";
import type { FurnitureCandidate } from "./candidates";
import type { NamedKind } from "./vocabulary";

/**
 * Words of block names in Greek, Greek in Latin letters and English, lower-cased and without accents. The first match
 * decides: what a word is part of stands before it (the bedside table before the bed, the water closet before the closet).
 */
const KIND_WORDS: readonly (readonly [NamedKind, RegExp])[] = [
  ["wc", /toilet|water.?closet|urinal|bidet|(?<![a-z])wc(?![a-z])|λεκαν|lekan|μπιντε/],
  ["nightstand", /night.?(stand|table)|bed.?side|κομοδιν|komodin/],
  ["bed", /(?<![a-z])bed(?!.?room)|(single|double|twin|queen|king|bunk).?bed(?!.?room)|κρεβατ|kre[bv]at/],
  ["armchair", /arm.?chair|easy.?chair|lounge.?chair|(single|(?<!\d)1).?seat|πολυθρον|pol[yi]thron/],
  ["sofa", /sofa|couch|settee|love.?seat|(double|triple|(?<!\d)[23]).?seat|καναπ|kanape/],
  ["stool", /stool|σκαμπο|skampo/],
  // One alone: a desk's or a dining chair. A table may come with its chairs.
  ["chair", /chair(?!s)|καρεκλα|karekla/],
  ["coffee_table", /(coffee|side|end|tea).?table|τραπεζακ|trapezak/],
  ["round_table", /round.?table|table.?round|στρογγυλ|ροτοντ|rotonta/],
  ["table", /(?<!turn)table|dining|τραπεζ|trapez/],
  ["desk", /desk|γραφει|grafei/],
  ["chair", /chair|καρεκλ|karekl/],
  ["fridge", /fridge|refrig|(?<![a-z])(sng|dbl)?ref(?![a-z])|ψυγει|ps[iy]gei/],
  ["appliance", /dish.?wash|washer|washing.?mach|dryer|microwave|πλυντηρ|pl[iy]nt[hi]r|στεγνωτ/],
  [
    "kitchen",
    /kitchen|cook.?top|cktop|stove|(?<![a-z])(hob|range|oven)(?![a-z])|dblkit|sngkit|κουζιν|ko[yu]zin|νεροχυτ|nero[hx][iy]t/,
  ],
  ["basin", /basin|lavator|vanity|(?<![a-z])sink(?![a-z])|νιπτηρ|nipt[hi]r/],
  ["shower", /shower|ντουζ|(nt|d)o[uy]z/],
  ["bath", /bath(?!.?room)|(?<![a-z])tub(?![a-z])|μπανιερ|(mp|b)anier/],
  ["kitchen", /counter|work.?top|base.?cab|παγκο|pagko/],
  ["tv_unit", /(?<![a-z])tv(?![a-z])|television|τηλεορασ/],
  ["shelf", /book.?(case|shel)|shel(f|v)|βιβλιοθηκ|[bv]i[bv]lioth/],
  ["wardrobe", /wardrobe|closet|armoire|ντουλαπ|nto[uy]lap/],
  ["rug", /(?<![a-z])rug(?![a-z])|carpet|χαλι(?![α-ω])/],
  ["plant", /plant|(?<![a-z])tree|γλαστρ|φυτο/],
];

/** What the size says more exactly: [the word, metres of the longer side, the kind of shorter and of longer ones]. */
const SIZED: readonly (readonly [NamedKind, number, NamedKind, NamedKind])[] = [
  // Fixture libraries call an oval basin a bath.
  ["bath", 1, "basin", "bath"],
  ["chair", 0.7, "chair", "armchair"],
];

/** What the names of its blocks say of a drawing's furniture. Most offices call a bed a bed. */
export function labelsOfNames(candidates: readonly FurnitureCandidate[]): Record<number, NamedKind> {
  const labels: Record<number, NamedKind> = {};
  for (const { n, name, size } of candidates) {
    const kind = name && kindOfName(name);
    if (!kind) continue;
    const [, limit, shorter, longer] = SIZED.find(([word]) => word === kind) ?? [kind, 0, kind, kind];
    labels[n] = size[0] < limit ? shorter : longer;
  }
  return labels;
}

function kindOfName(name: string): NamedKind | undefined {
  const words = withoutAccents(ownName(name).toLowerCase());
  return KIND_WORDS.find(([, pattern]) => pattern.test(words))?.[0];
}
