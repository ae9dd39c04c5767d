import type { ParamsPatch } from "../bim/mergeParams";
import type { BimModel, FilePlace } from "../bim/model";
import type { Point } from "../geometry/vector";

/** Where the origin of an imported model lies in its file. Older ones tell it in a warning alone. */
export function fileOriginOf({ fileSays, warnings }: BimModel): [...Point, z?: number] | undefined {
  if (fileSays) return fileSays.origin;
  const moved = warnings.map((line) => /του IFC μετατοπίστηκαν κατά \((-?\d+), (-?\d+)\)/.exec(line)).find(Boolean);
  return moved ? [-Number(moved[1]), -Number(moved[2])] : undefined;
}

/**
 * What a newer version of a model's file changes of the parameters: north and place stay as the user has set them, unless
 * the file says something else than last time.
 */
export function newInFile({ fileSays }: BimModel, patch: ParamsPatch): ParamsPatch {
  // Nearly every program writes a north, and without a better one it points up.
  const { northAngleDeg, location }: Partial<FilePlace> = fileSays ?? { northAngleDeg: 0 };
  const { northAngleDeg: north, location: place, ...others } = patch;
  const isNew = place && (place.lat !== location?.lat || place.lon !== location?.lon);
  return {
    ...others,
    ...(north !== undefined && north !== northAngleDeg && { northAngleDeg: north }),
    ...(isNew && { location: place }),
  };
}
