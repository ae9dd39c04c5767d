import type { DxfEntity, DxfModel } from "../dxf/model";
import { measureDrawing } from "../dxf/statistics";
import { perRecord } from "../perRecord";
import type { LayerRole } from "./layerRoles";

/** Of what is drawn, so little may be left to see that nobody has hidden the rest on purpose. */
const HARDLY_ANY = 0.05;

/** Layers that are frozen or switched off in a drawing; none where next to nothing would be left. */
export const hiddenLayers = perRecord(({ layers }: DxfModel): ReadonlySet<string> => {
  const hidden = layers.filter(({ frozen }) => frozen);
  const count = (some: typeof layers) => some.reduce((sum, { total }) => sum + total, 0);
  const isBare = count(layers) - count(hidden) < HARDLY_ANY * count(layers);
  return new Set(isBare ? [] : hidden.map(({ name }) => name));
});

/** Those that got no meaning either: a role brings a layer back. */
export function unseenLayers(dxf: DxfModel, roles: ReadonlyMap<string, LayerRole>): ReadonlySet<string> {
  const hidden = hiddenLayers(dxf);
  const unseen = [...hidden].filter((name) => (roles.get(name) ?? "ignore") === "ignore");
  return unseen.length === hidden.size ? hidden : new Set(unseen);
}

/**
 * The drawing without what lies on these layers, be it loose or in blocks. A block goes with the layer that it was put on,
 * whatever its parts lie on.
 */
export const withoutLayers = perRecord((dxf: DxfModel, hidden: ReadonlySet<string>): DxfModel => {
  if (hidden.size === 0) return dxf;
  const entities = dxf.entities.filter(({ layer }) => !hidden.has(layer));
  // What lies on layer "0" in a block is on that of the insertion.
  const isLeft = ({ layer }: DxfEntity) => layer === "0" || !hidden.has(layer);
  const definitions = Object.entries(dxf.blocks);
  const blocks = definitions.every(([, def]) => def.entities.every(isLeft))
    ? dxf.blocks
    : Object.fromEntries(definitions.map(([name, def]) => [name, { ...def, entities: def.entities.filter(isLeft) }]));
  const { texts, dimensions } = measureDrawing(entities, blocks, new Map());
  return { ...dxf, entities, blocks, texts, dimensions };
});

/** The drawing as it is seen: whoever reads what it shows asks here, for what is hidden is not there. */
export const shownDrawing = (dxf: DxfModel): DxfModel => withoutLayers(dxf, hiddenLayers(dxf));
