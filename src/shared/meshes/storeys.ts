import type { Storey } from "../bim/model";
import { storeyLabel } from "../bim/storeyLabel";
import { round } from "../geometry/vector";
import type { MeshLevels } from "./meshLevels";

/** `most`: storeys beyond it are left out. */
export const storeysOf = ({ floors, heights }: MeshLevels, most = floors.length): Storey[] =>
  floors.slice(0, most).map((z, index) => ({
    index,
    name: storeyLabel(index),
    elevation: round(z - floors[0], 3),
    height: round(heights[index], 2),
  }));

/** Metres that something may begin below the floor it belongs to. */
const BELOW_FLOOR = 0.3;

/** The storey of what begins at this height. */
export const storeyOfFoot = (storeys: readonly Pick<Storey, "elevation">[], z: number): number =>
  Math.max(
    0,
    storeys.findLastIndex(({ elevation }) => elevation <= z + BELOW_FLOOR),
  );
