import type { MaterialDef } from "../../../shared/scene/material";

/** A colour without a pattern, unless `parts` say more. */
export const plainMaterial = (
  name: string,
  baseColor: string,
  roughness: number,
  parts: Partial<MaterialDef> = {},
): MaterialDef => ({ name, baseColor, roughness, metalness: 0, pattern: "none", patternScale: 1, ...parts });

export const ASPHALT = plainMaterial("άσφαλτος", "#3c3c3e", 0.95);
