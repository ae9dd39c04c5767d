import type { Space } from "../../../shared/bim/model";

/** What a reference can apply to, beside the rooms of the model and the user's own words. */
export const TARGET_SLOTS = [
  ["all", "Όλη η εικόνα / ύφος"],
  ["exteriorWall", "Εξωτερικοί τοίχοι / όψη"],
  ["floor", "Δάπεδα"],
  ["roof", "Στέγη"],
  ["frames", "Κουφώματα"],
  ["doorLeaf", "Πόρτες"],
  ["furniture", "Έπιπλα"],
  ["kitchen", "Κουζίνα"],
  ["bathroom", "Μπάνιο / είδη υγιεινής"],
  ["lighting", "Φωτισμός"],
  ["garden", "Κήπος / περιβάλλον"],
] as const;

type Target = readonly [id: string, label: string];

/** Rooms with the same name are one target. */
export const targetsIn = (spaces: readonly Space[]): readonly Target[] => [
  ...TARGET_SLOTS,
  ...[...new Set(spaces.map(({ name }) => name))].map((name): Target => [name, `Χώρος: ${name}`]),
];
