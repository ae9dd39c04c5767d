import type { PlanFurnitureKind } from "../../bim/furnitureHeights";

/** What a drawn object can be called, in the order of every list. */
export const FURNITURE_LABELS = [
  "bed",
  "nightstand",
  "sofa",
  "armchair",
  "chair",
  "stool",
  "table",
  "round_table",
  "coffee_table",
  "desk",
  "wardrobe",
  "shelf",
  "tv_unit",
  "kitchen",
  "fridge",
  "appliance",
  "wc",
  "basin",
  "bath",
  "shower",
  "rug",
  "plant",
  "part",
  "none",
] as const satisfies readonly (PlanFurnitureKind | "part" | "none")[];

export type FurnitureLabel = (typeof FURNITURE_LABELS)[number];
/** The labels that make a piece: "part" belongs to the piece beside it, "none" is no furniture. */
export type NamedKind = Exclude<FurnitureLabel, "part" | "none">;

/** What only the user says: a piece that is none of the kinds, with words of his own. */
export const OTHER_LABEL = "other";

/** The kind of piece that each label makes. */
export const KIND_OF: ReadonlyMap<string, NamedKind> = new Map(
  FURNITURE_LABELS.filter((label) => label !== "part" && label !== "none").map((kind) => [kind, kind]),
);

/** The side that stands against a wall: the -x end, or the +y side. The 3D furniture stands the same way. */
export const BACK: ReadonlyMap<string, "short" | "long"> = new Map([
  ["bed", "short"],
  ["sofa", "long"],
  ["armchair", "long"],
  ["wardrobe", "long"],
  ["shelf", "long"],
  ["tv_unit", "long"],
  ["kitchen", "long"],
  ["wc", "short"],
  ["basin", "long"],
  ["bath", "long"],
  ["desk", "long"],
  ["nightstand", "long"],
  ["fridge", "long"],
  ["appliance", "long"],
]);
