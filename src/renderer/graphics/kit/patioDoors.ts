import { groundStoreyIndex } from "../../../shared/bim/groundStorey";
import type { BimModel, Opening, Wall } from "../../../shared/bim/model";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { outwardOf } from "../../../shared/bim/outside/outwardSide";
import { type RoomFunction, roomFunctionOf } from "../../../shared/bim/roomFunctions";
import { isOnTerrace, slabCovers } from "../../../shared/bim/spaces";
import { add, mul, norm, type Point, sub } from "../../../shared/geometry/vector";

/** Metres; a front door that was drawn without its swing is narrower. */
const NARROWEST = 1.3;

const WITHOUT_VIEW: ReadonlySet<RoomFunction> = new Set(["garage", "storage", "utility"]);

/**
 * Whether a door is one of glass: between a room that people live in and its balcony, or wide and without a leaf, as
 * those that slide open to the garden.
 */
export function isPatioDoor({ kind, swing, width, offset }: Opening, wall: Wall, bim: BimModel): boolean {
  if (kind !== "door" || !wall.isExterior || wall.kind) return false;
  const middle = add(wall.start, mul(norm(sub(wall.end, wall.start)), offset + width / 2));
  const aside = mul(outwardOf(wall, bim), wall.thickness / 2 + 0.2);
  const { roomAt } = modelIndex(bim);
  const [inside, outside] = [sub(middle, aside), add(middle, aside)];
  const room = roomAt(wall.storey, inside) ?? roomAt(wall.storey, outside);
  const use = roomFunctionOf(room?.name);
  if (!room || WITHOUT_VIEW.has(use)) return false;
  // A front door may open to a veranda.
  const isFrontDoor = use === "hall" && wall.storey === groundStoreyIndex(bim);
  return isOnBalcony(outside, wall.storey, bim) ? !isFrontDoor : !swing && width >= NARROWEST;
}

const isOnBalcony = (p: Point, storey: number, { slabs }: BimModel): boolean =>
  slabs.some(
    (slab) => slab.storey === storey && (slab.kind === "balcony" ? slabCovers(slab, p) : isOnTerrace(slab, p)),
  );
