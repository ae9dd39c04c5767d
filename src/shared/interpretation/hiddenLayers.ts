import type { DxfModel } from "../dxf/model";
import { perRecord } from "../perRecord";
import type { LayerRole } from "./layerRoles";

/** Layers that are frozen or switched off in a drawing. */
export const hiddenLayers = perRecord(
  ({ layers }: DxfModel): ReadonlySet<string> => new Set(layers.filter(({ frozen }) => frozen).map(({ name }) => name)),
);

/** Those that got no meaning either: a role brings a layer back. */
export const unseenLayers = (dxf: DxfModel, roles: ReadonlyMap<string, LayerRole>): ReadonlySet<string> =>
  new Set([...hiddenLayers(dxf)].filter((name) => (roles.get(name) ?? "ignore") === "ignore"));
