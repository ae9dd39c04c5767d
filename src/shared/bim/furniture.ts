import { type BBox, bboxSize } from "../geometry/box";
import type { FurnitureKind, PlanFurnitureKind } from "./furnitureHeights";
import { type FurniturePlace, kindOfPiece } from "./furnitureNames";
import type { Furniture } from "./model";

/** What a furniture block is: by the words of its name and its place, else by the space it takes. */
export function classifyFurniture(
  name: string,
  role: string,
  box: Readonly<BBox>,
  place?: FurniturePlace,
): PlanFurnitureKind {
  if (role === "tree") return place && place !== "garden" ? "plant" : "tree";
  const sides = bboxSize(box);
  const [long, short] = [Math.max(...sides), Math.min(...sides)];
  return (
    kindOfPiece(name, long, place) ?? (role === "fixture" ? fixtureBySize(long, short) : furnitureBySize(long, short))
  );
}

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
