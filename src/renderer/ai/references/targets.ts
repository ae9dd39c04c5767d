import type { BimModel, Space } from "../../../shared/bim/model";
import { roomKeys } from "../../../shared/bim/namesakes";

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

/** Rooms of one name are told apart by their size. */
export function targetsIn(bim: BimModel | null): readonly Target[] {
  const keys = bim ? [...roomKeys(bim)] : [];
  const isShared = (room: Space) => keys.some(([other]) => other !== room && other.name === room.name);
  const rooms = keys.map(([room, key]): Target => {
    const size = isShared(room) ? ` · ${room.area.toFixed(1)} m²` : "";
    return [key, `Χώρος: ${key}${size}`];
  });
  return [...TARGET_SLOTS, ...rooms];
}
