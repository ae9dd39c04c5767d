import type { Annotation } from "./annotation";
import { groundStoreyIndex } from "./groundStorey";
import type { BimModel } from "./model";
import { slabCovers } from "./spaces";

/** Where an object on the model stands: above its storey's floor, and beside a raised house above the ground. */
export function noteFoot({ storey, position, z }: Annotation, bim: BimModel): number {
  const { storeys, slabs, groundLevel = 0 } = bim;
  const isInGarden =
    groundLevel < 0 &&
    storey === groundStoreyIndex(bim) &&
    !slabs.some((slab) => slab.storey === storey && slabCovers(slab, position));
  const floor = storeys.find(({ index }) => index === storey) ?? storeys[0];
  return (isInGarden ? groundLevel : (floor?.elevation ?? 0)) + z;
}
