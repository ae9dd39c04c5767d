import type { DxfModel } from "../dxf/model";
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
export const unseenLayers = (dxf: DxfModel, roles: ReadonlyMap<string, LayerRole>): ReadonlySet<string> =>
  new Set([...hiddenLayers(dxf)].filter((name) => (roles.get(name) ?? "ignore") === "ignore"));
