import type { BimSite, TerrainGrid } from "../bim/model";
import {
  type Check,
  isNumber,
  isOutline,
  isPlace,
  isPoint,
  isText,
  listOf,
  maybe,
  oneOf,
  recordOf,
  sound,
} from "../checks";
import { storedDrawing } from "../dxf/storedDrawing";
import { type DrawingUnit, UNIT_TO_METERS, type UnitGuess } from "../dxf/units";
import { isRecord } from "../isRecord";
import { COMPASS8 } from "../scene/compass";
import type { SiteImagery } from "./imagery";
import type { SatelliteImage } from "./satellite";
import { heuristicSiteInterpretation } from "./siteLayers";
import type { SitePhoto } from "./sitePhotos";
import { type ProjectSite, SITE_LAYER_ROLES, type SiteInterpretation, type SiteLayer } from "./types";

// What project files say of the ground. What is damaged in them, or never was sound, is as if it had never been said.

/** Null without a drawing. */
export function storedSurvey(stored: Record<string, unknown>): ProjectSite | null {
  const dxf = storedDrawing(stored.dxf);
  if (!dxf) return null;
  const { name, interpretation, anchor, rotationDeg, groundLevel, flattenMargin, terrainMethod } = stored;
  return {
    ...stored,
    name: isText(name) ? name : dxf.fileName,
    dxf,
    interpretation: isInterpretation(interpretation) ? interpretation : heuristicSiteInterpretation(dxf),
    anchor: isPlace(anchor) ? anchor : [0, 0],
    rotationDeg: isNumber(rotationDeg) ? rotationDeg : 0,
    groundLevel: isNumber(groundLevel) ? groundLevel : null,
    flattenMargin: isNumber(flattenMargin) ? flattenMargin : 1.5,
    ...(isMethod(terrainMethod) && { terrainMethod }),
  };
}

const isMethod = oneOf<ProjectSite["terrainMethod"]>(["tin", "idw", undefined]);

const isInterpretation = recordOf<SiteInterpretation>({
  layers: listOf(recordOf<SiteLayer>({ name: isText, role: oneOf(SITE_LAYER_ROLES) })),
  // Any other scale would make a continent of the plot.
  units: (units): units is UnitGuess => isRecord(units) && UNIT_TO_METERS[units.unit as DrawingUnit] === units.toMeters,
});

const isTerrain = (value: unknown): value is TerrainGrid =>
  recordOf<TerrainGrid>({ minX: isNumber, minY: isNumber, cellSize: isNumber, datum: isNumber, zMin: isNumber })(
    value,
  ) &&
  value.cellSize > 0 &&
  Math.min(value.cols, value.rows) >= 2 &&
  [value.heights, value.natural ?? value.heights].every(
    (heights) => listOf(isNumber)(heights) && heights.length === value.cols * value.rows,
  );

/** Metres. */
const WIDEST_ROAD = 100;
const isRoadWidth: Check<number> = (value): value is number => isNumber(value) && value <= WIDEST_ROAD;

/** Whether the ground of a model can be drawn as it is stored; it can always be made anew from its survey. */
export const isModelSite = recordOf<BimSite>({
  terrain: maybe(isTerrain),
  boundary: maybe(isOutline),
  contours: maybe(listOf(recordOf<BimSite["contours"][number]>({ z: isNumber, points: isOutline }))),
  buildingOutline: maybe(isOutline),
  roads: listOf(isOutline),
  roadWidths: maybe(listOf(isRoadWidth)),
  trees: listOf(recordOf<BimSite["trees"][number]>({ position: isPoint, radius: isNumber })),
  neighbours: listOf(isOutline),
  neighbourHeights: maybe(listOf(maybe(isNumber))),
});

/** A picture lies in the project itself: no other address is asked for one. */
const isPicture = (value: unknown): value is string => isText(value) && /^data:image\//i.test(value);

const isSatellite = recordOf<SatelliteImage>({
  dataUrl: isPicture,
  width: isNumber,
  height: isNumber,
  metersPerPixel: isNumber,
  upBearing: isNumber,
  anchorPx: isPoint,
  anchorModel: isPoint,
});
const isPhoto = recordOf<SitePhoto>({
  id: isText,
  dataUrl: isPicture,
  direction: oneOf([...COMPASS8, "aerial"]),
  kind: oneOf(["outward", "towards-plot"]),
  label: isText,
});

export const storedImagery = (stored: Record<string, unknown>): SiteImagery => {
  const { satellite, point, ...others } = stored;
  return {
    ...others,
    ...((satellite === null || isSatellite(satellite)) && { satellite }),
    ...(recordOf<NonNullable<SiteImagery["point"]>>({ lat: isNumber, lon: isNumber })(point) && { point }),
    photos: sound(stored.photos, isPhoto),
  };
};
