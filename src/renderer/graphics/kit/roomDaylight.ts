import { DataTexture, LinearFilter, Vector2, Vector4 } from "three";

/**
 * The day inside, for realtime frames: how bright each place of each room is, and from where. Engine space; the map shows
 * the plan once for each level, the lowest at the bottom.
 */
export interface RoomDaylight {
  /**
   * Red and green: towards the windows, in the drawing's x and y, 0.5 for none. Blue: half the brightness. Alpha: whether
   * it is a room.
   */
  map: { value: DataTexture };
  /** Least x and y of the plan in drawing space, and one over its width and depth. */
  area: { value: Vector4 };
  /** The height of the lowest level, and one over that of all. */
  levels: { value: Vector2 };
  /** Of the light that rooms seem to have: all of it for those who stand in one. */
  share: { value: number };
}

/** Bytes for each place of the map. */
export const CHANNELS = 4;

/** The brightness that rooms have without it. */
const EVEN = [128, 128, 128, 255] as const;
export const OUTSIDE = [128, 128, 128, 0] as const;

export function roomDaylight(
  { bytes, width, height }: { bytes: Uint8Array; width: number; height: number },
  area = new Vector4(0, 0, 1, 1),
  levels = new Vector2(0, 1),
): RoomDaylight {
  const map = new DataTexture(bytes, width, height);
  map.magFilter = LinearFilter;
  map.minFilter = LinearFilter;
  map.needsUpdate = true;
  return { map: { value: map }, area: { value: area }, levels: { value: levels }, share: { value: 1 } };
}

export const evenDaylight = (): RoomDaylight => roomDaylight({ bytes: Uint8Array.from(EVEN), width: 1, height: 1 });

/** Metres from a surface into its room at which the map is asked: walls lie between two rooms. */
export const INTO_ROOM = 0.2;

/** By how much a surface that faces the windows is brighter. */
export const FACING_WINDOWS = 0.6;
