import type { MaterialDef, MaterialSlot } from "./material";
import type { SceneSetup } from "./setup";
import type { StylePreset } from "./stylePresets";

/**
 * Lays a preset over the setup. What it doesn't give stays: relief, transparency, a metalness left from before.
 * The sun's angles still belong to the old time until `recomputeSun` follows.
 */
export function applyPreset(setup: SceneSetup, preset: StylePreset): SceneSetup {
  const materials = { ...setup.materials };
  for (const [slot, fields] of Object.entries(preset.materials) as [MaterialSlot, Partial<MaterialDef>][]) {
    // A scanned texture would hide the preset's colour and pattern; joints and grain would keep the old colour.
    const { textureSet: _, library: __, accentColor: ___, ...kept } = materials[slot] ?? {};
    materials[slot] = { ...kept, ...fields } as MaterialDef;
  }
  return {
    ...setup,
    materials,
    style: preset.brief,
    sun: { ...setup.sun, ...preset.sun },
    context: { ...setup.context, ...preset.context },
    exposure: preset.exposure ?? setup.exposure,
    presetId: preset.id,
  };
}
