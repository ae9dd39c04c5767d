import type { BlockRole, LayerRole } from "../../shared/interpretation/layerRoles";
import type { Interpretation } from "../../shared/interpretation/record";

type Edit = (current: Interpretation) => Interpretation;

/**
 * Roles are the user's own from the first one that was set by hand; the unit has a source of its own. A plan that was
 * found for want of roles makes way.
 */
export const withLayerRole =
  (name: string, role: LayerRole): Edit =>
  ({ plan, ...current }) => ({
    ...current,
    ...(plan && !plan.found && { plan }),
    layers: current.layers.map((layer) => (layer.name === name ? { ...layer, role, confidence: 1 } : layer)),
    source: "user",
  });

export const withBlockRole =
  (name: string, role: BlockRole): Edit =>
  (current) => ({
    ...current,
    blocks: current.blocks.map((block) => (block.name === name ? { ...block, role } : block)),
  });

/** The unit is as it was read, and the user has said so; the scale of a drawing without a unit stays. */
export const withSureUnit: Edit = (current) => {
  const { unit, toMeters } = current.units;
  return { ...current, units: { unit, toMeters, source: "user" } };
};

/** Walls that are drawn as one line need a thickness: 0 stands for the usual one. */
const USUAL = { exterior: 0.25, interior: 0.1 };

export const withThickness =
  (side: keyof typeof USUAL, metres: number): Edit =>
  (current) => ({
    ...current,
    wallThicknessHints: { ...current.wallThicknessHints, [side]: metres || USUAL[side] },
  });
