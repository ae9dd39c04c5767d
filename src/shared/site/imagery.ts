import type { BimModel } from "../bim/model";
import { type BuildParams, DEFAULT_PARAMS } from "../bim/params";
import { bboxCenter } from "../geometry/box";
import { round } from "../geometry/vector";
import { egsa87ToWgs84, type LatLon, looksLikeEgsa87 } from "./greekGrid";
import { buildingToSite } from "./placement";
import type { SitePoint } from "./pointInput";
import type { SatelliteImage } from "./satellite";
import type { SitePhoto } from "./sitePhotos";
import type { Placement } from "./types";

/** What pictures show of the real surroundings. */
export interface SiteImagery {
  satellite?: SatelliteImage | null;
  photos: SitePhoto[];
  /** The place that the user set last. */
  point?: SitePoint;
  /** Absent: true. Whether images of the views follow these pictures. */
  useAsReferences?: boolean;
  /** ISO time at which the assistant last read them. */
  analysedAt?: string;
}

const NOTHING = "χωρίς δορυφορική / φωτογραφίες";

/** The pictures in one line for the user. */
export function siteContextSummary(imagery: SiteImagery | null | undefined): string {
  const { satellite, photos = [] } = imagery ?? {};
  const parts: string[] = [];
  if (satellite) {
    const origin = satellite.source === "google-static" ? `Google (zoom ${satellite.zoom})` : "από αρχείο";
    parts.push(`δορυφορική ${origin} · ${satellite.metersPerPixel.toFixed(2)} m/px`);
  }
  if (photos.length > 0) parts.push(`${photos.length} φωτογραφίες`);
  return parts.join(" · ") || NOTHING;
}

/** Where the building stands on the earth: as the user said, else as a survey in the Greek Grid tells, else the default. */
export function projectLatLon(
  params: Pick<BuildParams, "location"> | null,
  survey: Placement | null,
  bim: Pick<BimModel, "bbox"> | null,
): (LatLon & { source: "params" | "egsa87" }) | null {
  const { lat, lon } = params?.location ?? { lat: 0, lon: 0 };
  const isSet = Number.isFinite(lat) && Number.isFinite(lon) && (lat !== 0 || lon !== 0);
  if (isSet && !isDefaultPlace({ lat, lon })) return { lat, lon, source: "params" };
  const [easting, northing] = survey && bim ? buildingToSite(bboxCenter(bim.bbox), survey) : [0, 0];
  if (looksLikeEgsa87(easting, northing)) return { ...egsa87ToWgs84(easting, northing), source: "egsa87" };
  return isSet ? { lat, lon, source: "params" } : null;
}

/** The plan's north by a survey in the Greek Grid, degrees clockwise from its +y; null by any other. */
export const northBySurvey = ({ anchor, rotationDeg }: Placement): number | null =>
  looksLikeEgsa87(...anchor) ? round((360 - rotationDeg) % 360, 1) : null;

/** Where every project stands until somebody says more. */
export const isDefaultPlace = ({ lat, lon }: LatLon): boolean =>
  Math.abs(lat - DEFAULT_PARAMS.location.lat) < 1e-6 && Math.abs(lon - DEFAULT_PARAMS.location.lon) < 1e-6;
