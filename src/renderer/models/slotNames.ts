import type { MaterialSlot } from "../../shared/scene/material";

/** What parts of a building are called in model files; the first that fits counts. */
const SLOT_RX: readonly (readonly [MaterialSlot, RegExp])[] = [
  ["glass", /glass|γυαλ|υαλ|window|παραθ|glazing|vidrio/i],
  ["doorLeaf", /door|π[όο]ρτ/i],
  ["roof", /roof|στ[έε]γ|tile|κεραμ/i],
  ["floor", /floor|δ[άα]πεδ|parquet|tile/i],
  ["ceiling", /ceiling|οροφ/i],
  ["frames", /frame|κουφ|rail|κιγκλ|metal|steel|alum/i],
  ["columns", /column|υποστ|κολ[όο]ν|concrete|σκυρ|beam|δοκ/i],
  ["ground", /ground|terrain|[έε]δαφ|site|grass|γρασ/i],
  ["furniture", /furn|[έε]πιπλ|sofa|chair|table|bed|wood|ξύλ/i],
  ["interiorWall", /interior|εσωτ|partition/i],
  ["exteriorWall", /wall|το[ίι]χ|facade|όψ|plaster|σοβ|brick|τούβλ|stone|πέτρ/i],
];

/** The scene's material for a mesh of this name. */
export const slotFor = (name: string): MaterialSlot | undefined => SLOT_RX.find(([, named]) => named.test(name))?.[0];
