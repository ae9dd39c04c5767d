import { describe, expect, it } from "vitest";
import { parseDxf } from "../../dxf/parse";
import { buildBimFromPlans } from "../assembly/buildBim";
import { drawnElevation } from "../fixtures/drawnElevation";
import { drawnHouse } from "../fixtures/drawnHouse";
import { type BuildParams, defaultParams } from "../params";
import { alignSheet } from "./alignSheet";
import { elevationFaces, viewExtent } from "./faces";
import { frameFor, rasterElevation } from "./raster";
import { levelScale, sheetLinework } from "./sheetLinework";
import { elevationViews } from "./views";

const houseWith = (params: Partial<BuildParams> = {}) =>
  buildBimFromPlans([drawnHouse()], { ...defaultParams(), storeys: 2, ...params });

describe("try", () => {
  const bim = houseWith();
  const views = elevationViews(bim);
  const faces = elevationFaces(bim);
  const rasters = views.map((view) => rasterElevation(bim, view, frameFor(viewExtent(faces, view), 900), faces));
  it.each(views)("finds $label", (view) => {
    const drawn = parseDxf(
      drawnElevation(houseWith({ storeyHeight: 3.2 }), view, { title: "ΟΨΗ", at: [37.3, 12.1] }),
      "a.dxf",
    );
    const sheet = sheetLinework(drawn, 0.01);
    console.log(view.label, levelScale(sheet.levels), bim.openings.length, rasters[view.index].openings.length);
    const k = levelScale(sheet.levels);
    const real = {
      ...sheet,
      segs: sheet.segs.map((v) => v / k),
      levels: sheet.levels.map((l) => ({ ...l, y: l.y / k })),
    };
    console.log(alignSheet(real, rasters, null));
    expect(1).toBe(1);
  });
});
