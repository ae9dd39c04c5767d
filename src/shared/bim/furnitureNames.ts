import { ownName } from "../interpretation/heuristic";
import { wordsOf } from "../text/words";
import type { PlanFurnitureKind } from "./furnitureHeights";

/** Where a piece stands, as far as it tells what the piece is. */
export type FurniturePlace = "bath" | "kitchen" | "room" | "garden";

/** Things that are another piece of furniture in another place; "else" also where nobody knows it. */
const BY_PLACE = {
  hob: { else: "kitchen" },
  kitchenSink: { else: "kitchen" },
  sink: { kitchen: "kitchen", else: "basin" },
  counter: { bath: "basin", else: "kitchen" },
  cupboard: { kitchen: "kitchen", else: "wardrobe" },
  greenery: { garden: "tree", else: "plant" },
} as const satisfies Record<string, KindsByPlace>;

type KindsByPlace = Partial<Record<FurniturePlace, PlanFurnitureKind>> & { else: PlanFurnitureKind };

type Thing = PlanFurnitureKind | keyof typeof BY_PLACE;

/**
 * Words of names in Greek, Greek in Latin letters and English, as `wordsOf` writes them. The first match decides: what a
 * word is part of stands before it (the bedside table before the bed, the water closet before the closet), and what may
 * only name the thing's room stands last.
 */
const KIND_WORDS: readonly (readonly [Thing, RegExp])[] = [
  ["wc", /toilet|water ?closet|urinal|bidet|\bwc\b|λεκαν|lekan|μπιντε/],
  ["nightstand", /night ?(stand|table)|bed ?side|κομοδιν|komodin/],
  ["bed", /\bbeds?\b(?! ?room)|(single|double|twin|queen|king|bunk) ?bed(?! ?room)|κρεβατ(?!οκ)|kre[bv]at(?!ok)/],
  ["armchair", /arm ?chair|easy ?chair|lounge ?chair|(single|\b1) ?seat|πολυθρον|pol[yi]thron/],
  ["sofa", /sofa|couch|settee|love ?seat|(double|triple|\b[23]) ?seat|καναπ|[ck]anape/],
  ["stool", /stool|σκαμπ|skamp/],
  // One alone: a desk's or a dining chair. A table may come with its chairs.
  ["chair", /chair(?!s)|καρεκλα|karekla/],
  ["coffee_table", /(coffee|side|end|tea) ?table|τραπεζακ|trapezak/],
  ["round_table", /round ?table|table ?round|στρογγυλ|ροτοντ|rotonta/],
  ["table", /(?<!turn|adjus|por)tables?\b|τραπεζ(?!αρ)|trapez(?!ar)/],
  ["desk", /desk/],
  ["chair", /chair|καρεκλ|karekl/],
  ["fridge", /fridge|refrig|freezer|\b(sng|dbl)?ref\b|ψυγει|ps[iy]gei/],
  ["appliance", /dish ?wash|washer|washing ?mach|dryer|microwave|πλυντηρ|pl[iy]nt[hi]r|στεγνωτ/],
  ["hob", /cook ?top|\bcktop\b|cooker|stove|\b(hob|range|oven)\b|φουρν/],
  ["kitchenSink", /dblkit|sngkit|νεροχυτ|nero[hx][iy]t/],
  ["basin", /basin|lavator|lavabo|vanity|νιπτηρ|nipt[hi]r/],
  ["sink", /\bsinks?\b/],
  ["shower", /shower|ντου[ζσ]|(nt|d)o[uy]z/],
  ["bath", /bath ?tub|\btub\b|μπανιερ|(mp|b)anier/],
  ["kitchen", /base ?cab/],
  ["counter", /counter|work ?top|παγκο|pagko/],
  ["tv_unit", /\btv\b|television|τηλεορασ/],
  ["shelf", /book ?(case|shel)|shel(f|v)|βιβλιοθηκ|[bv]i[bv]lioth/],
  ["wardrobe", /wardrobe|closet|armoire|ντουλαπα|nto[uy]lapa/],
  ["cupboard", /cupboard|cabinet|ντουλαπ|nto[uy]lap/],
  ["rug", /\brugs?\b|carpet|χαλι(?!\p{L})/u],
  ["greenery", /plant|\btrees?\b|shrub|δεν[τδ]ρ|den[dt]r|γλαστρ|glastr|φυτ/],
  ["kitchen", /kitchen|κουζιν|ko[yu]zin/],
  ["bath", /bath(?! ?room)/],
  ["table", /dining|τραπεζαρ|trapezar/],
  ["desk", /γραφει|grafei/],
];

/** The rooms that a name may tell beside the thing: a "bathroom sink". */
const PLACE_WORDS: readonly (readonly [FurniturePlace, RegExp])[] = [
  ["kitchen", /kitchen|κουζιν|ko[yu]zin/],
  ["bath", /bath|restroom|μπανι|λουτρ/],
];

/** What the name of a block or a note says a piece of furniture is. Most offices call a bed a bed. */
export function kindOfName(name: string, place?: FurniturePlace): PlanFurnitureKind | undefined {
  const words = wordsOf(ownName(name));
  const thing = thingIn(words);
  if (!thing || !isByPlace(thing)) return thing;
  const kinds: KindsByPlace = BY_PLACE[thing];
  const where = PLACE_WORDS.find(([, pattern]) => pattern.test(words))?.[0] ?? place;
  return (where && kinds[where]) ?? kinds.else;
}

/** What a kitchen's piece of this name carries, when that is all it is. */
export function counterPart(name: string): "sink" | "hob" | undefined {
  const thing = thingIn(wordsOf(ownName(name)));
  return thing === "hob" ? thing : thing === "sink" || thing === "kitchenSink" ? "sink" : undefined;
}

const thingIn = (words: string): Thing | undefined => KIND_WORDS.find(([, pattern]) => pattern.test(words))?.[0];

const isByPlace = (thing: Thing): thing is keyof typeof BY_PLACE => Object.hasOwn(BY_PLACE, thing);

/** What the size says more exactly: [the word, metres of the longer side, the kind of shorter and of longer ones]. */
const SIZED: readonly (readonly [word: PlanFurnitureKind, limit: number, PlanFurnitureKind, PlanFurnitureKind])[] = [
  // Fixture libraries call an oval basin a bath.
  ["bath", 1, "basin", "bath"],
  ["chair", 0.7, "chair", "armchair"],
];

/** The same for a piece whose longer side is known. */
export function kindOfPiece(name: string, long: number, place?: FurniturePlace): PlanFurnitureKind | undefined {
  const kind = kindOfName(name, place);
  const sized = SIZED.find(([word]) => word === kind);
  if (!sized) return kind;
  const [, limit, shorter, longer] = sized;
  return long < limit ? shorter : longer;
}
