/*
 * Two tables of surface looks. The first holds one material for each slot of a model, the second a
 * floor for those room functions that don't take the slot's own. A function absent from the second
 * table gets no entry in a new setup's floor overrides. Both tables are shared by every setup that
 * is built, and `Readonly` holds only at compile time, so `defaultSceneSetup` clones the first one
 * whole and `roomFloors` spreads each entry it takes from the second.
 */
import type { RoomFunction } from "../bim/roomFunctions";
import type { MaterialDef, MaterialSlot } from "./material";

/** Never handed out itself: every setup gets its own copy. */
export const DEFAULT_MATERIALS: Readonly<Record<MaterialSlot, Readonly<MaterialDef>>> = {
  exteriorWall: {
    name: "Λευκός σοβάς",
    baseColor: "#efece4",
    roughness: 0.85,
    metalness: 0,
    pattern: "plaster",
    patternScale: 2,
  },
  interiorWall: {
    name: "Σοβάς εσωτερικός",
    baseColor: "#f3f1ec",
    roughness: 0.9,
    metalness: 0,
    pattern: "plaster",
    patternScale: 2,
  },
  floor: {
    name: "Δρύινο παρκέ",
    baseColor: "#b8905f",
    roughness: 0.5,
    metalness: 0,
    pattern: "planks",
    patternScale: 1.2,
    accentColor: "#8a6a44",
  },
  ceiling: {
    name: "Οροφή",
    baseColor: "#f6f5f2",
    roughness: 0.95,
    metalness: 0,
    pattern: "none",
    patternScale: 1,
  },
  roof: {
    name: "Κεραμίδια",
    baseColor: "#b25a3c",
    roughness: 0.8,
    metalness: 0,
    pattern: "rooftile",
    patternScale: 0.4,
    accentColor: "#8c4530",
  },
  frames: {
    name: "Κουφώματα αλουμινίου",
    baseColor: "#3a3d42",
    roughness: 0.45,
    metalness: 0.6,
    pattern: "none",
    patternScale: 1,
  },
  glass: {
    name: "Υαλοπίνακας",
    baseColor: "#dfeef5",
    roughness: 0.05,
    metalness: 0,
    pattern: "none",
    patternScale: 1,
    opacity: 0.25,
    transmission: 0.9,
    ior: 1.5,
  },
  doorLeaf: {
    name: "Ξύλινη πόρτα",
    baseColor: "#6e4b2f",
    roughness: 0.55,
    metalness: 0,
    pattern: "wood",
    patternScale: 0.6,
    accentColor: "#4f3420",
  },
  ground: {
    name: "Γκαζόν",
    baseColor: "#5f8a3c",
    roughness: 0.95,
    metalness: 0,
    pattern: "grass",
    patternScale: 1.5,
    accentColor: "#4a7030",
  },
  columns: {
    name: "Εμφανές σκυρόδεμα",
    baseColor: "#b9b6ae",
    roughness: 0.8,
    metalness: 0,
    pattern: "concrete",
    patternScale: 1.5,
  },
  slabEdge: {
    name: "Σκυρόδεμα",
    baseColor: "#c6c2b8",
    roughness: 0.85,
    metalness: 0,
    pattern: "concrete",
    patternScale: 1.5,
  },
  furniture: {
    name: "Ξύλο επίπλων",
    baseColor: "#9b7752",
    roughness: 0.6,
    metalness: 0,
    pattern: "wood",
    patternScale: 0.5,
  },
};

/**
 * Bathroom, wc and laundry all point to this one object, so a write to it would show in all three.
 * The spread in `roomFloors` gives each room its own copy, and a shallow one is enough while the
 * fields are plain strings and numbers.
 */
const TILES: MaterialDef = {
  name: "Πλακάκι δαπέδου",
  baseColor: "#dad6cd",
  roughness: 0.4,
  metalness: 0,
  pattern: "tiles",
  patternScale: 0.6,
  accentColor: "#b9b3a8",
};
/**
 * Has no `accentColor`, so code that draws a pattern can't count on one being there.
 */
const SCREED: MaterialDef = {
  name: "Βιομηχανικό δάπεδο",
  baseColor: "#a8a69f",
  roughness: 0.7,
  metalness: 0,
  pattern: "concrete",
  patternScale: 2,
};

/** Rooms where nobody lays parquet. */
export const ROOM_FLOORS: ReadonlyMap<RoomFunction, Readonly<MaterialDef>> = new Map([
  ["bathroom", TILES],
  ["wc", TILES],
  ["laundry", TILES],
  ["garage", SCREED],
]);
