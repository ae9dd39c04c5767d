import type { MaterialSlot } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";

const SLOTS = [
  ["exteriorWall", "Facade"],
  ["roof", "Roof"],
  ["frames", "Window/door frames"],
  ["glass", "Glazing"],
  ["doorLeaf", "Doors"],
  ["floor", "Floors"],
  ["interiorWall", "Interior walls"],
  ["ground", "Ground"],
] as const satisfies readonly (readonly [MaterialSlot, string])[];

/** Sentences with one of these speak of the light and the camera, not of things. */
const MOOD = /light|sun|sky|afternoon|morning|evening|dusk|golden|shadow|haze|atmosphere|lens|mm|photograph/i;

/** What all images of a project have in common: its materials, and the light of the first one's prompt. */
export function deriveStyleSheet({ materials }: SceneSetup, firstPrompt: string): string {
  const looks = SLOTS.map(([slot, label]) => {
    const { name, baseColor, pattern, roughness } = materials[slot];
    return `${label}: ${name} (${baseColor}, ${pattern}, roughness ${roughness})`;
  });
  const mood = firstPrompt
    .split(/(?<=[.;])\s+/)
    .filter((sentence) => MOOD.test(sentence))
    .slice(0, 3)
    .join(" ");
  return `${looks.join("; ")}.\nLighting & mood: ${mood || "natural daylight, photographic, high dynamic range"}`;
}
