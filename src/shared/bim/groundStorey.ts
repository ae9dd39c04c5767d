import type { BimModel } from "./model";

/** The index of the storey that stands nearest to ±0.00; of equally near ones the first. 0 without storeys. */
export function groundStoreyIndex(model: Pick<BimModel, "storeys">): number {
  let ground = model.storeys[0];
  for (const storey of model.storeys) {
    if (Math.abs(storey.elevation) < Math.abs(ground.elevation) - 1e-6) ground = storey;
  }
  return ground?.index ?? 0;
}
