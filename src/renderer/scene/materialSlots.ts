import type { TextureSet } from "../../shared/channels/library";
import type { MaterialDef, MaterialSlot, Pattern } from "../../shared/scene/material";
import type { ScenePatch, SceneSetup } from "../../shared/scene/setup";
import { readName } from "../graphics/kit/names";
import { useStore } from "../store/store";

/** In the order of the screen. */
export const SLOT_LABELS: Readonly<Record<MaterialSlot, string>> = {
  exteriorWall: "Εξωτερικοί τοίχοι",
  interiorWall: "Εσωτερικοί τοίχοι",
  floor: "Δάπεδα",
  ceiling: "Οροφές",
  roof: "Στέγη",
  frames: "Κουφώματα",
  glass: "Υαλοπίνακες",
  doorLeaf: "Φύλλα πορτών",
  ground: "Έδαφος",
  columns: "Υποστυλώματα",
  slabEdge: "Πλάκες (μέτωπα)",
  furniture: "Έπιπλα",
};

export const PATTERNS: readonly (readonly [id: Pattern, label: string])[] = [
  ["none", "Απλό χρώμα"],
  ["plaster", "Σοβάς"],
  ["brick", "Τούβλο"],
  ["stone", "Πέτρα"],
  ["concrete", "Σκυρόδεμα"],
  ["planks", "Σανίδες / παρκέ"],
  ["wood", "Ξύλο"],
  ["tiles", "Πλακάκια"],
  ["marble", "Μάρμαρο"],
  ["rooftile", "Κεραμίδια"],
  ["metal", "Μέταλλο"],
  ["grass", "Γκαζόν"],
  ["asphalt", "Άσφαλτος"],
  ["gravel", "Χαλίκι"],
];

const SLOT_OF_KIND = new Map<string, MaterialSlot>([
  ["frame", "frames"],
  ["opening", "frames"],
  ["glass", "glass"],
  ["door", "doorLeaf"],
  ["roof", "roof"],
  ["floor", "floor"],
  ["ceiling", "ceiling"],
  ["column", "columns"],
  ["terrain", "ground"],
  ["ground", "ground"],
  ["furniture", "furniture"],
]);

/** The slot that dresses a scene element, by the element's name. */
export function slotFromPick(name: string): MaterialSlot | null {
  const { kind, detail } = readName(name);
  if (kind === "wall") return detail === "ext" ? "exteriorWall" : "interiorWall";
  if (kind === "slab") return detail === "roof" ? "roof" : detail === "balcony" ? "floor" : "slabEdge";
  return SLOT_OF_KIND.get(kind) ?? null;
}

/** A slot, or the floor of the rooms of one name. */
export type MaterialTarget = MaterialSlot | `space:${string}`;

/** Dresses the target in a texture set, at its real size. By its key another machine finds it in the library. */
export function applySet(
  target: MaterialTarget,
  { id, name, size, libraryKey }: Pick<TextureSet, "id" | "name" | "size" | "libraryKey">,
): void {
  const { project, patchScene } = useStore.getState();
  if (!project.scene) return;
  const dressed = { textureSet: id, name, patternScale: size?.[0] ?? 1, library: libraryKey };
  const isRoom = target.startsWith("space:");
  patchScene(
    isRoom
      ? roomFloorPatch(project.scene, target.slice("space:".length), dressed)
      : slotPatch(target as MaterialSlot, dressed),
  );
}

/** Whoever chooses the ground's material wants to see it. */
export const slotPatch = (slot: MaterialSlot, change: Partial<MaterialDef>): ScenePatch => ({
  materials: { [slot]: change },
  ...(slot === "ground" && { context: { ground: true } }),
});

/** A room's own floor begins as the general one. */
export const roomFloorPatch = (setup: SceneSetup, room: string, change: Partial<MaterialDef>): ScenePatch => ({
  spaceFloorOverrides: { [room]: { ...(roomFloorOf(setup, room) ?? setup.materials.floor), ...change } },
});

export const roomFloorOf = ({ spaceFloorOverrides }: SceneSetup, room: string): MaterialDef | null =>
  Object.hasOwn(spaceFloorOverrides, room) ? spaceFloorOverrides[room] : null;
