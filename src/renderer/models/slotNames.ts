import { kindOfName } from "../../shared/bim/furnitureNames";
import type { MaterialSlot } from "../../shared/scene/material";
import { wordsOf } from "../../shared/text/words";

/**
 * What parts of a building are called in model files, as `wordsOf` writes it; the first that fits counts. A part stands
 * before the whole, and what a thing is before where it is: the frame of a window, the wall of a bedroom or the ceiling
 * of the ground floor.
 */
const SLOT_WORDS: readonly (readonly [MaterialSlot, RegExp])[] = [
  ["frames", /\bframes?\b|κουφ|κασα/],
  ["glass", /glass|window|glazing|vidrio|γυαλ|υαλ|τζαμ|παραθ/],
  ["doorLeaf", /(?<!in|out)door|πορτ(?!οκ)/],
  ["interiorWall", /partition|(interior|inner) walls?\b|\bwalls? (interior|inner)|εσωτ\p{L}* τοιχ|τοιχ\p{L}* εσωτ/u],
  ["exteriorWall", /walls?\b(?! (cabinet|cupboard|shel|unit|lamp|light))|τοιχ/],
  ["columns", /column|\bbeams?\b|υποστ|κολον|δοκ/],
  // Tiles lie on pitched roofs only.
  ["slabEdge", /slab ?roof|roof ?slab|flat roof|πλακα (στεγ|οροφ|δωμ)/],
  ["roof", /roof|στεγ|κεραμιδ/],
  // Not «όροφος», a storey.
  ["ceiling", /ceiling|οροφ(?!ο)/],
  ["floor", /floor|parquet|δαπεδ|παρκε|πλακακ/],
  ["roof", /tile|κεραμ/],
  ["frames", /rail|metal|steel|alum|κιγκλ/],
  ["columns", /concrete|σκυρ/],
  ["ground", /ground|terrain|\b(site|plot|lawn)\b|grass|εδαφ|οικοπεδ|γρασ|γκαζον/],
  ["furniture", /furn|wood|επιπλ|ξυλ/],
  ["interiorWall", /interior|εσωτ/],
  ["exteriorWall", /facade|plaster|brick|stone|οψ|σοβ|τουβλ|πετρ/],
];

/** Furniture that isn't made of wood. */
const OF_OTHER_MATERIAL: ReadonlySet<string> = new Set([
  ...["wc", "basin", "bath", "shower", "fridge", "appliance", "rug", "plant"],
]);

/** The scene's material for a mesh of this name. */
export function slotFor(name: string): MaterialSlot | undefined {
  const words = wordsOf(name);
  const slot = SLOT_WORDS.find(([, named]) => named.test(words))?.[0];
  if (slot) return slot;
  const kind = kindOfName(name);
  return kind && !OF_OTHER_MATERIAL.has(kind) ? "furniture" : undefined;
}

/** The scene has no material for plants. A leaf alone may be that of a door, and autumn leaves aren't green. */
const PLANT_COLOURS: readonly (readonly [colour: string, named: RegExp])[] = [
  ["#5a4030", /trunk|\bbark\b|κορμο/],
  ["#3f6b2e", /\btrees?|foliage|(?<!autumn )leaves|\bhedge|shrub|δεντρ|φυλλωμ|θαμν/],
];

/** Of a plant that its file shows by pictures; the trunk before the tree. */
export function plantColour(name: string): string | undefined {
  const words = wordsOf(name);
  return PLANT_COLOURS.find(([, named]) => named.test(words))?.[0];
}
