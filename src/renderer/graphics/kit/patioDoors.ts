import type { BimModel, Opening, Wall } from "../../../shared/bim/model";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { type RoomFunction, roomFunctionOf } from "../../../shared/bim/roomFunctions";
import { add, mul, norm, perp, sub } from "../../../shared/geometry/vector";

/** Metres; a front door that was drawn without its swing is narrower. */
const NARROWEST = 1.3;

const WITHOUT_VIEW: ReadonlySet<RoomFunction> = new Set(["garage", "storage", "utility"]);

/** Whether a door is one of glass that slides, between a room that people live in and the garden. */
export function isPatioDoor({ kind, swing, width, offset }: Opening, wall: Wall, bim: BimModel): boolean {
  if (kind !== "door" || swing || width < NARROWEST || !wall.isExterior || wall.kind) return false;
  const along = norm(sub(wall.end, wall.start));
  const middle = add(wall.start, mul(along, offset + width / 2));
  const aside = mul(perp(along), wall.thickness / 2 + 0.2);
  const { roomAt } = modelIndex(bim);
  const room = roomAt(wall.storey, add(middle, aside)) ?? roomAt(wall.storey, sub(middle, aside));
  return !!room && !WITHOUT_VIEW.has(roomFunctionOf(room.name));
}
