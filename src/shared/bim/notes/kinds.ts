import { FURNITURE_HEIGHT } from "../furnitureHeights";

export interface KindSize {
  /** Width along the object's direction, depth across it, height. */
  w: number;
  d: number;
  h: number;
  /** Height of its base above the floor. */
  z: number;
}

const size = (w: number, d: number, h: number, z = 0): KindSize => ({ w, d, h, z });

/** What can be pinned on the model, with the size that it gets unless its text says another. Metres. */
export const DEFAULT_SIZE = {
  fireplace: size(1.2, 0.5, 1.1),
  hood: size(0.9, 0.5, 0.4, 1.5),
  tv: size(1.4, 0.08, 0.8, 0.9),
  lamp: size(0.5, 0.5, 0.35, 2),
  plant: size(0.5, 0.5, 1.5),
  artwork: size(0.9, 0.05, 0.7, 1.3),
  note: size(0.4, 0.4, 0.4, 1),
  person: size(0.5, 0.3, 1.75),
  car: size(4.4, 1.8, 1.5),
  bed: size(2, 1.6, FURNITURE_HEIGHT.bed),
  sofa: size(2.2, 0.9, FURNITURE_HEIGHT.sofa),
  armchair: size(0.9, 0.9, FURNITURE_HEIGHT.armchair),
  table: size(1.6, 0.9, FURNITURE_HEIGHT.table),
  desk: size(1.4, 0.7, FURNITURE_HEIGHT.desk),
  chair: size(0.45, 0.45, FURNITURE_HEIGHT.chair),
  wardrobe: size(1.8, 0.6, FURNITURE_HEIGHT.wardrobe),
  kitchen: size(2.4, 0.6, FURNITURE_HEIGHT.kitchen),
  fridge: size(0.7, 0.7, FURNITURE_HEIGHT.fridge),
  wc: size(0.4, 0.65, FURNITURE_HEIGHT.wc),
  basin: size(0.6, 0.45, FURNITURE_HEIGHT.basin),
  bath: size(1.7, 0.75, FURNITURE_HEIGHT.bath),
  shower: size(0.9, 0.9, FURNITURE_HEIGHT.shower),
  tree: size(3, 3, FURNITURE_HEIGHT.tree),
  generic: size(0.8, 0.8, 0.8),
} as const satisfies Record<string, KindSize>;

export type AnnotationKind = keyof typeof DEFAULT_SIZE;

export const isAnnotationKind = (kind: string): kind is AnnotationKind => Object.hasOwn(DEFAULT_SIZE, kind);

/** Kinds read from a file or named by the AI may be any text. */
export const defaultSizeOf = (kind: string): KindSize => DEFAULT_SIZE[isAnnotationKind(kind) ? kind : "generic"];

/** English words for prompts. */
export const KIND_EN: Readonly<Record<AnnotationKind, string>> = {
  fireplace: "fireplace",
  hood: "cooker hood",
  tv: "TV",
  lamp: "light fixture",
  plant: "plant",
  artwork: "artwork / mirror",
  note: "note",
  person: "person",
  car: "car",
  bed: "bed",
  sofa: "sofa",
  armchair: "armchair",
  table: "table",
  desk: "desk",
  chair: "chair",
  wardrobe: "wardrobe",
  kitchen: "kitchen run",
  fridge: "fridge",
  wc: "WC",
  basin: "washbasin",
  bath: "bathtub",
  shower: "shower",
  tree: "tree",
  generic: "object",
};

/** What stands in a garden or a street rather than in a room. */
export const OUTDOOR_KINDS: ReadonlySet<string> = new Set<AnnotationKind>(["car", "tree", "person", "plant"]);

/** Words of the kinds that are not furniture, tried in this order. `\b` only knows Latin letters. */
export const EXTRA_RX: readonly [kind: AnnotationKind, words: RegExp][] = [
  ["fireplace", /(τζ[άα]κι|fireplace|chimney|εστ[ίι]α θ[έε]ρμ)/i],
  ["hood", /(απορροφητ|hood|extractor|εξαερισ)/i],
  ["tv", /(τηλε[όο]ρασ|\btv\b|television|οθ[όο]νη|screen)/i],
  ["lamp", /(φωτιστικ|lamp|pendant|chandelier|πολυ[έε]λαι|λ[άα]μπ|απλ[ίι]κ|sconce)/i],
  // Neither a spotlight nor a street.
  ["plant", /(φυτ[όο]|plant|γλ[άα]στρ|(?<!s)pot|δ[έε]ντρ|(?<!s)tree|olive|ελι[άα])/i],
  ["artwork", /(π[ίι]νακ|painting|artwork|κ[άα]δρ|poster|αφ[ίι]σ|mirror|καθρ[έε]φτ)/i],
  // «παιδί», but not the «παιδικό» of a bed.
  ["person", /(άνθρωπ|ανθρωπ|person|people|figure|άτομο|ατομο|παιδ(?!ικ)|child|man\b|woman)/i],
  ["car", /(αυτοκ[ίι]νητ|\bcar\b|vehicle|όχημα|οχημα|suv|van\b)/i],
];
