import type { MaterialDef, MaterialSlot } from "./material";
import type { SceneSetup } from "./setup";
import { STYLE_PRESETS, type StylePreset } from "./stylePresets";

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

/**
 * Older versions left the library's key under a preset's look. On a machine without that material it would be fetched, and
 * cover what was chosen after it.
 */
export function withoutCoveredKeys(setup: SceneSetup): SceneSetup {
  const looks = STYLE_PRESETS.find(({ id }) => id === setup.presetId)?.materials ?? {};
  const materials = { ...setup.materials };
  for (const [slot, { name, baseColor }] of Object.entries(looks) as [MaterialSlot, Partial<MaterialDef>][]) {
    const { library, ...own } = materials[slot] ?? {};
    if (library && !own.textureSet && own.name === name && own.baseColor === baseColor) {
      materials[slot] = own as MaterialDef;
    }
  }
  return { ...setup, materials };
}
