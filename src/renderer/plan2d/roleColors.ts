import type { DxfModel, LayerInfo } from "../../shared/dxf/model";
import type { LayerRole } from "../../shared/interpretation/layerRoles";
import { perRecord } from "../../shared/perRecord";

export const ROLE_COLORS: Readonly<Record<LayerRole, string>> = {
  wall: "#f2f2f2",
  wall_partition: "#c9d1d9",
  door: "#f5a524",
  window: "#4cc9f0",
  column: "#ff6b6b",
  stair: "#b388ff",
  slab_edge: "#7bd389",
  furniture: "#8d99ae",
  fixture: "#6c8ebf",
  text: "#ffd166",
  dimension: "#5c6370",
  hatch: "#4a5568",
  axis: "#3b4252",
  site: "#6ba368",
  roof: "#d08c60",
  balcony: "#9ad1d4",
  railing: "#c3f0ca",
  beam: "#e0a0ff",
  parapet: "#a3c4f3",
  pergola: "#c4a484",
  chimney: "#b56576",
  kitchen: "#f4d35e",
  wardrobe: "#d9b08c",
  skylight: "#90e0ef",
  pool: "#48bfe3",
  planter: "#80b918",
  paving: "#bfae9f",
  fence: "#a98467",
  level: "#ffb703",
  ignore: "#2f343c",
};

export interface ColorChoice {
  /** By what its layer means, or as the drawing itself colours it. */
  colorMode: "role" | "layer";
  roles: ReadonlyMap<string, LayerRole>;
  /** CSS colour. */
  background: string;
  /** Of layers without a role, where the user looks for one that should have it. */
  ignored?: string;
}

/** Seen on every background: the drawing's own white and yellow are darkened on white, its black lightened elsewhere. */
export function layerColor(model: DxfModel, layer: string, choice: ColorChoice): string {
  const { colorMode, roles, background, ignored = ROLE_COLORS.ignore } = choice;
  if (colorMode === "role") {
    const role = roles.get(layer) ?? "ignore";
    return role === "ignore" ? ignored : ROLE_COLORS[role];
  }
  const color = ownColors(model.layers).get(layer) ?? "#dddddd";
  const replaced = background === WHITE ? ON_WHITE : ON_DARK;
  return replaced.get(color.toLowerCase()) ?? color;
}

export const WHITE = "#ffffff";
const ON_WHITE = new Map([
  [WHITE, "#222222"],
  ["#ffff00", "#b8a600"],
]);
const ON_DARK = new Map([["#000000", "#dddddd"]]);

const ownColors = perRecord((layers: readonly LayerInfo[]) => new Map(layers.map(({ name, color }) => [name, color])));
