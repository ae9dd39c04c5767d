import { roomFunctionOf } from "../../../shared/bim/roomFunctions";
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

/** "Light oak" is no light, and "pendant lights" are things. */
const MOOD =
  /\b(?:(?:sun|day|moon)light|lighting|sun|sky|afternoon|morning|evening|dusk|dawn|golden|shadows?|haze|atmosphere)\b|\blight\b(?=$| (?:from|through|on|over|across|at|in|of|and|with|fall|enter|stream|pour))/i;

/** The subject of one image is none of the others'. */
const SUBJECT = /photograph|interior|exterior|\bview\b|lens|\bmm\b/i;

const isMood = (clause: string): boolean =>
  MOOD.test(clause) && !SUBJECT.test(clause) && roomFunctionOf(clause) === "other";

/** What the house wears, in the words of the sheet. */
export const looksOf = ({ materials }: SceneSetup): string[] =>
  SLOTS.map(([slot, label]) => {
    const { name, baseColor, pattern, roughness } = materials[slot];
    return `${label}: ${name} (${baseColor}, ${pattern}, roughness ${roughness})`;
  });

/** What all images of a project have in common: its materials, and the light of the first one's prompt. */
export function deriveStyleSheet(setup: SceneSetup, firstPrompt: string): string {
  const mood = firstPrompt
    .split(/[.;:,—]\s+|\.$/)
    .filter(isMood)
    .slice(0, 3)
    .join(", ");
  return `${looksOf(setup).join("; ")}.\nLighting & mood: ${mood || "natural daylight, photographic, high dynamic range"}`;
}

/** The sheet after the house was dressed anew. What the user has written himself stays. */
export const withLooks = (sheet: string, before: readonly string[], now: readonly string[]): string =>
  before.reduce((text, look, i) => text.replace(look, () => now[i]), sheet);
