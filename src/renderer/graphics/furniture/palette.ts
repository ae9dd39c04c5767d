import type { MaterialDef } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import { plainMaterial } from "../kit/plainMaterial";

/** What furniture is made of; the wood is the user's choice. */
export function furnitureMaterials({ materials }: Pick<SceneSetup, "materials">) {
  return {
    wood: materials.furniture,
    woodDark: { ...materials.furniture, name: "Σκούρο ξύλο", baseColor: "#5a4030" },
    ...PLAIN,
  } satisfies Record<string, MaterialDef>;
}

export type FurniturePalette = ReturnType<typeof furnitureMaterials>;
export type FurnitureMaterial = keyof FurniturePalette;

const PLAIN = {
  fabric: plainMaterial("Ύφασμα", "#8b8f96", 0.95),
  fabricAccent: plainMaterial("Ύφασμα (τόνος)", "#5f6d7f", 0.95),
  linen: plainMaterial("Λευκά σεντόνια", "#f2f0ea", 0.9),
  pillow: plainMaterial("Μαξιλάρι", "#ffffff", 0.9),
  ceramic: plainMaterial("Κεραμικό λευκό", "#f7f7f5", 0.15),
  counter: plainMaterial("Πάγκος", "#2b2b2e", 0.35),
  steel: plainMaterial("Ανοξείδωτο", "#c9ccd0", 0.3, { metalness: 0.9 }),
  glass: plainMaterial("Γυαλί ντουζιέρας", "#dfe9ee", 0.05, { transmission: 0.9, ior: 1.5 }),
  trunk: plainMaterial("Κορμός", "#5a4634", 0.9),
  leaves: plainMaterial("Φύλλωμα", "#4b7a3a", 0.9),
  leg: plainMaterial("Μεταλλικό πόδι", "#3a3a3c", 0.5, { metalness: 0.6 }),
  volume: plainMaterial("Όγκος επίπλου", "#8a8f98", 0.92),
  rug: plainMaterial("Χαλί", "#b9b2a3", 0.98),
  rugField: plainMaterial("Χαλί (μοτίβο)", "#a39a88", 0.98),
  pot: plainMaterial("Γλάστρα", "#c7b8a3", 0.8),
};
