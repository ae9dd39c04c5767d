/*
 * Puts the built storeys, the roof and the opening defaults into a few lines of English that go
 * out with the requests of an elevation fit. The roof line starts from the same top level that is
 * told for the last storey.
 */
import type { StoredFit } from "../../../shared/bim/elevations/storedFit";
import { levelText } from "../../../shared/bim/elevations/storedFit";
import type { BimModel } from "../../../shared/bim/model";
import type { BuildParams } from "../../../shared/bim/params";

/** The model's heights in words, for the assistant. */
export function modelText(bim: BimModel, params: BuildParams, fit?: StoredFit): string {
  const { storeys } = bim;
  const last = storeys.at(-1);
  // The last entry is taken as the highest storey: a floor at 3.4 with a height of 3 gives a top
  // of 6.4. Without storeys the top is 0.
  const top = last ? last.elevation + last.height : 0;
  const { slabThickness, windowSill, windowHeight, doorHeight } = params;
  const told = storeys.map(
    ({ index, elevation, height }) => `${index}: ${levelText(elevation)} / ${height.toFixed(2)} m`,
  );
  return [
    `Storeys (finished floor level, floor-to-floor height): ${told.join("; ")}. Slab thickness ${slabThickness} m.`,
    `Top of the last storey (roof slab top): ${levelText(top)}.`,
    roofText(bim, params, top),
    `Default openings: window sill ${windowSill} m, window height ${windowHeight} m, door height ${doorHeight} m above each storey floor.`,
    ...(fit && fit.rounds > 0
      ? [
          `Already applied from the elevations: ${fit.openings.length} sills/heads, ${fit.added.length} added and ${fit.removed.length} removed openings, ${fit.walls.length} wall heights.`,
        ]
      : []),
  ].join("\n");
}

function roofText({ roof }: BimModel, { roof: wished }: BuildParams, top: number): string {
  // A model without a roof is told as flat, too.
  if (!roof || roof.type === "flat") return `Roof: flat (terrace), parapet ${wished.parapet} m.`;
  // The eaves come from the wished parameters, the ridge from the built roof. A top of 6.4 with an
  // offset of 0.5 gives eaves at 6.9.
  const eaves = levelText(top + (wished.eavesOffset ?? 0));
  const ridge = levelText(roof.elevation + roof.ridgeHeight);
  const side = wished.ridgeAlong === "short" ? "short" : "long";
  return `Roof: ${roof.type}, pitch ${roof.pitchDeg}°, overhang ${roof.overhang} m, eaves at the wall face ${eaves}, ridge ${ridge}, ridge along the ${side} side.`;
}
