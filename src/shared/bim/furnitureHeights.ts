/** Metres, by furniture kind. */
export const FURNITURE_HEIGHT = {
  bed: 0.55,
  sofa: 0.85,
  armchair: 0.85,
  table: 0.75,
  desk: 0.74,
  chair: 0.9,
  wardrobe: 2.1,
  kitchen: 0.9,
  fridge: 1.85,
  wc: 0.8,
  basin: 0.85,
  bath: 0.55,
  shower: 2,
  tree: 4.5,
  generic: 0.75,
} as const;

export type FurnitureKind = keyof typeof FURNITURE_HEIGHT;

/** The same for furnished plans, which name more kinds. */
export const PLAN_FURNITURE_HEIGHT = {
  ...FURNITURE_HEIGHT,
  nightstand: 0.5,
  stool: 0.45,
  round_table: 0.75,
  coffee_table: 0.4,
  shelf: 1.8,
  tv_unit: 0.5,
  appliance: 0.85,
  rug: 0.012,
  plant: 1.1,
} as const;

export type PlanFurnitureKind = keyof typeof PLAN_FURNITURE_HEIGHT;

/** The height of a piece of a furnished plan; its kind may be any text. */
export const planFurnitureHeight = (kind: string): number =>
  Object.hasOwn(PLAN_FURNITURE_HEIGHT, kind) ? PLAN_FURNITURE_HEIGHT[kind as PlanFurnitureKind] : 0.75;
