import type { BBox } from "../geometry/box";
import type { FurnitureKind } from "./furnitureHeights";
import type { Furniture } from "./model";

/** What a furniture block is: by the words of its name, else by the space it takes. */
export function classifyFurniture(name: string, role: string, box: Readonly<BBox>): FurnitureKind {
  if (role === "tree") return "tree";
  const words = name.toLowerCase();
  const named = NAME_RULES.find(([, matches, unless]) => matches.test(words) && !unless?.test(words));
  if (named) return named[0];
  const width = box.maxX - box.minX;
  const depth = box.maxY - box.minY;
  const long = Math.max(width, depth);
  const short = Math.min(width, depth);
  return role === "fixture" ? fixtureBySize(long, short) : furnitureBySize(long, short);
}

/** Greek and English words, found anywhere in the name; the first rule wins. */
const NAME_RULES: readonly [kind: FurnitureKind, matches: RegExp, unless?: RegExp][] = [
  // A street is no tree.
  ["tree", /(?<!s)tree|δεντρ|δένδρ|plant|φυτ/],
  ["bed", /bed|κρεβ|κρεβάτ|double|single/, /side|κομοδ|seat|sofa|sink/],
  ["sofa", /sofa|couch|καναπ|settee|(single|double|triple|[1-3])[ _-]?seat/],
  ["armchair", /armchair|πολυθρ/],
  ["desk", /desk|γραφ/],
  ["table", /table|τραπ|dining/],
  ["chair", /chair|καρεκ|καρέκ|stool|σκαμπ/],
  ["wardrobe", /ward|ντουλ|closet|shelf|βιβλ|cabinet|cupboard|library/, /water.?closet/],
  ["fridge", /fridge|ψυγ|refrig/],
  ["kitchen", /kitchen|κουζ|sink|νεροχ|cook|εστ|hob|oven|φουρν/],
  ["wc", /wc|water.?closet|toilet|λεκαν|λεκάν/],
  ["basin", /basin|νιπτ|wash|lavab/],
  ["bath", /bath|μπανι|μπάνι|tub|λουτρ/],
  ["shower", /shower|ντουζ|ντους/],
];

function fixtureBySize(long: number, short: number): FurnitureKind {
  if (long > 1.4 && short > 0.6 && short < 0.9) return "bath";
  if (short > 0.75 && long - short < 0.25) return "shower";
  if (long < 0.8 && short < 0.5) return "wc";
  if (long <= 0.9 && short <= 0.6) return "basin";
  if (long > 1.5 && short < 0.7) return "kitchen";
  return "generic";
}

function furnitureBySize(long: number, short: number): FurnitureKind {
  const area = long * short;
  if (long > 1.8 && short > 0.8 && short < 2.2 && area > 1.5 && area < 5) return "bed";
  if (long > 1.5 && short > 0.7 && short < 1.1 && area < 3) return "sofa";
  if (long < 0.6 && short < 0.6) return "chair";
  // A flat screen on the wall is none.
  if (short > 0.2 && short < 0.7 && long > 1.2) return "wardrobe";
  if (long > 0.8 && short > 0.7 && area < 3) return "table";
  return "generic";
}

/** Counters closer than this are one kitchen. */
const COUNTER_GAP = 0.2;

/**
 * A kitchen drawn as several counters has one sink and one hob: marks which piece carries which. Writes `part`
 * into the records of one storey; a counter that stands alone carries both and stays unmarked.
 */
export function kitchenParts(furniture: readonly Furniture[]): void {
  let ungrouped = furniture.filter((piece) => piece.kind === "kitchen");
  while (ungrouped.length > 0) {
    const [first, ...others] = ungrouped;
    const kitchen = [first];
    ungrouped = others;
    for (const member of kitchen) {
      kitchen.push(...ungrouped.filter((piece) => boxGap(piece.bbox, member.bbox) < COUNTER_GAP));
      ungrouped = ungrouped.filter((piece) => !kitchen.includes(piece));
    }
    if (kitchen.length < 2) continue;
    const [longest, second, ...rest] = kitchen.sort((a, b) => counterLength(b) - counterLength(a));
    longest.part = "sink";
    second.part = "hob";
    for (const piece of rest) piece.part = "plain";
  }
}

const boxGap = (a: BBox, b: BBox): number =>
  Math.max(0, a.minX - b.maxX, b.minX - a.maxX, a.minY - b.maxY, b.minY - a.maxY);

const counterLength = ({ placed, bbox }: Furniture): number =>
  placed ? placed.size[0] : Math.max(bbox.maxX - bbox.minX, bbox.maxY - bbox.minY);
