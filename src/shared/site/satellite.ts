import { dist, type Point } from "../geometry/vector";
import { bearingOf } from "../scene/compass";

/** An image of the ground from above, laid under the model. */
export interface SatelliteImage {
  dataUrl: string;
  /** Pixels. */
  width: number;
  height: number;
  /** On the ground. */
  metersPerPixel: number;
  /** Compass bearing of the image's up direction. */
  upBearing: number;
  /** The pixel that shows the model point `anchorModel`. */
  anchorPx: Point;
  anchorModel: Point;
  source: "google-static" | "file";
  /** Only of fetched maps. */
  lat?: number;
  lon?: number;
  zoom?: number;
  attribution?: string;
}

const RADIAN = Math.PI / 180;

/** Ground metres that a Web Mercator map shows in a pixel; `scale` 2 for images of double density. */
export const staticMapMetersPerPixel = (lat: number, zoom: number, scale = 2): number =>
  (156_543.03392 * Math.cos(lat * RADIAN)) / 2 ** zoom / scale;

/** A fetched map, whose middle is the typed point and so the building's. */
export function satelliteFromStaticMap(map: {
  dataUrl: string;
  width: number;
  height: number;
  lat: number;
  lon: number;
  zoom: number;
  scale: number;
  buildingCentre: Point;
}): SatelliteImage {
  const { dataUrl, width, height, lat, lon, zoom, scale, buildingCentre } = map;
  return {
    ...northUp(dataUrl, width, height, buildingCentre, staticMapMetersPerPixel(lat, zoom, scale)),
    source: "google-static",
    lat,
    lon,
    zoom,
    attribution: "Imagery © Google",
  };
}

const USUAL_SCALE = 0.3;

/** An orthophoto or a screenshot, which the user then scales and drags into place. */
export const satelliteFromFile = (
  dataUrl: string,
  width: number,
  height: number,
  buildingCentre: Point,
  metersPerPixel = USUAL_SCALE,
): SatelliteImage => ({ ...northUp(dataUrl, width, height, buildingCentre, metersPerPixel), source: "file" });

const northUp = (dataUrl: string, width: number, height: number, anchorModel: Point, metersPerPixel: number) => ({
  dataUrl,
  width,
  height,
  metersPerPixel,
  upBearing: 0,
  anchorPx: [width / 2, height / 2] satisfies Point as Point,
  anchorModel,
});

/** The scale at which two pixels lie so many metres apart. */
export function metersPerPixelFromTwoPoints(a: Point, b: Point, metres: number): number {
  const pixels = dist(a, b);
  return pixels > 0 && metres > 0 ? metres / pixels : USUAL_SCALE;
}

type Georeference = Pick<SatelliteImage, "metersPerPixel" | "upBearing" | "anchorPx" | "anchorModel">;

export function modelToPixel(image: Georeference, p: Point, northAngleDeg: number): Point {
  const [dx, dy] = [p[0] - image.anchorModel[0], p[1] - image.anchorModel[1]];
  const angle = (bearingOf(dx, dy, northAngleDeg) - image.upBearing) * RADIAN;
  const pixels = Math.hypot(dx, dy) / image.metersPerPixel;
  return [image.anchorPx[0] + pixels * Math.sin(angle), image.anchorPx[1] - pixels * Math.cos(angle)];
}

export function pixelToModel(image: Georeference, px: Point, northAngleDeg: number): Point {
  const [right, up] = [px[0] - image.anchorPx[0], image.anchorPx[1] - px[1]];
  const angle = Math.atan2(right, up) + (image.upBearing + northAngleDeg) * RADIAN;
  const metres = Math.hypot(right, up) * image.metersPerPixel;
  return [image.anchorModel[0] + metres * Math.sin(angle), image.anchorModel[1] + metres * Math.cos(angle)];
}

/** The part of an image that a view looks over, in pixels. */
export interface CropWindow {
  centrePx: Point;
  widthPx: number;
  heightPx: number;
  /** Clockwise; turns the image so that the view looks up. */
  rotationDeg: number;
}

/** Metres across the view, before the building and behind it. */
const VIEW = { width: 160, ahead: 140, behind: 40 };

export function viewCropWindow(
  image: Georeference,
  buildingCentre: Point,
  bearing: number,
  northAngleDeg: number,
  { width, ahead, behind } = VIEW,
): CropWindow {
  const direction = (bearing + northAngleDeg) * RADIAN;
  const middle = (ahead - behind) / 2;
  const centre: Point = [
    buildingCentre[0] + middle * Math.sin(direction),
    buildingCentre[1] + middle * Math.cos(direction),
  ];
  return {
    centrePx: modelToPixel(image, centre, northAngleDeg),
    widthPx: width / image.metersPerPixel,
    heightPx: (ahead + behind) / image.metersPerPixel,
    rotationDeg: bearing - image.upBearing,
  };
}
