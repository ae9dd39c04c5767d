import type { DxfModel } from "../../dxf/model";
import { subDxf } from "./subDxf";

/** Drawings that were cut out of the same sheet, as one again. */
export function joinDrawings(parts: readonly DxfModel[]): DxfModel {
  const [first, ...others] = parts;
  if (others.length === 0) return first;
  const entities = parts.flatMap((part) => part.entities);
  const blocks = Object.fromEntries(parts.flatMap((part) => Object.entries(part.blocks)));
  const layers = parts.flatMap((part) => part.layers);
  const ids = entities.map(({ id }) => id);
  return subDxf({ ...first, entities, blocks, layers }, ids, first.fileName.replace(/ #\d+$/, ""));
}
