export const PATTERNS = [
  "none",
  "plaster",
  "brick",
  "stone",
  "planks",
  "tiles",
  "concrete",
  "marble",
  "grass",
  "asphalt",
  "gravel",
  "rooftile",
  "metal",
  "wood",
] as const;
export type Pattern = (typeof PATTERNS)[number];

export const MATERIAL_SLOTS = [
  "exteriorWall",
  "interiorWall",
  "floor",
  "ceiling",
  "roof",
  "frames",
  "glass",
  "doorLeaf",
  "ground",
  "columns",
  "slabEdge",
  "furniture",
] as const;
export type MaterialSlot = (typeof MATERIAL_SLOTS)[number];

export interface MaterialDef {
  name: string;
  /** "#rrggbb". */
  baseColor: string;
  roughness: number;
  metalness: number;
  pattern: Pattern;
  /** Metres per repeat; with a texture set, 1 is the set's natural size. */
  patternScale: number;
  accentColor?: string;
  opacity?: number;
  transmission?: number;
  ior?: number;
  /** Relief factor, 1 when absent. */
  bump?: number;
  /** "<catalogue>:<set id>". */
  library?: string;
  /** The texture set on this machine that serves `library`. */
  textureSet?: string;
}
