import { FURNITURE_LABELS, OTHER_LABEL } from "./vocabulary";

/** What a piece can be called on the screen, by its label or kind. */
export const FURNITURE_NAMES = {
  bed: "Κρεβάτι",
  nightstand: "Κομοδίνο",
  sofa: "Καναπές",
  armchair: "Πολυθρόνα",
  chair: "Καρέκλα",
  stool: "Σκαμπό",
  table: "Τραπέζι",
  round_table: "Στρογγυλό τραπέζι",
  coffee_table: "Τραπεζάκι σαλονιού",
  desk: "Γραφείο",
  wardrobe: "Ντουλάπα",
  shelf: "Έπιπλο / βιβλιοθήκη",
  tv_unit: "Έπιπλο TV",
  kitchen: "Πάγκος κουζίνας",
  fridge: "Ψυγείο",
  appliance: "Συσκευή",
  wc: "Λεκάνη",
  basin: "Νιπτήρας",
  bath: "Μπανιέρα",
  shower: "Ντουζιέρα",
  rug: "Χαλί",
  plant: "Φυτό",
  other: "Άλλο (γράφεις τι είναι)…",
  generic: "Άλλο",
  part: "Μέρος άλλου επίπλου",
  none: "Δεν είναι έπιπλο",
} as const;

/** What the user can say an object is. The last two hold for numbered objects of the drawing only. */
export type FurnitureChoice = Exclude<keyof typeof FURNITURE_NAMES, "generic">;

export const FURNITURE_CHOICES: readonly FurnitureChoice[] = [
  ...FURNITURE_LABELS.filter((label) => label !== "part" && label !== "none"),
  OTHER_LABEL,
  "part",
  "none",
];

/** The choice that a piece of some kind stands for in the list. */
export const choiceOf = (kind: string): string => (kind === "generic" ? OTHER_LABEL : kind);

export function pieceTitle(piece: { kind: string; label?: string } | null | undefined): string {
  if (!piece) return "Έπιπλο";
  const { kind, label } = piece;
  return label?.trim() || (Object.hasOwn(FURNITURE_NAMES, kind) ? FURNITURE_NAMES[kind as FurnitureChoice] : kind);
}
