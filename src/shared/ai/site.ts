import type { Compass } from "../scene/compass";
import type { SurroundingItem, SurroundingsSheet } from "../scene/surroundings";

/** Degrees; the zoom is that of map tiles. */
export interface SatelliteRequest {
  lat: number;
  lon: number;
  zoom: number;
}

/** North is up. */
export interface StaticMapImage {
  dataUrl: string;
  /** Pixels. */
  width: number;
  height: number;
  /** Pixels of the image per pixel of the map's zoom. */
  scale: number;
}

/** What lies around the plot is to be read from a satellite image and photographs. */
export interface AnalyseSiteRequest {
  /** The satellite image with the building, the plot and a scale; PNG in base64. */
  overlayBase64?: string;
  /** JPEG in base64. */
  photos: {
    /** Where the photograph looks ("outward", taken on the plot), or from where it was taken. */
    direction: Compass | "aerial";
    kind: string;
    label?: string;
    imageBase64: string;
  }[];
  buildingText: string;
  locationName?: string;
  existing?: SurroundingsSheet;
  model?: string;
}

export interface SiteContext {
  neighbourhood: string;
  items: SurroundingItem[];
  notes: string;
  model: string;
}

/** The numbered outlines of a survey without layers are to be told apart. */
export interface ReadSiteRequest {
  name: string;
  /** PNG in base64. */
  imageBase64: string;
  sizeM: [width: number, height: number];
  marks: { n: number; kind: "closed" | "open"; areaM2?: number; lengthM?: number; texts?: string[] }[];
  hints?: string;
  model?: string;
}

/** Outlines by their numbers in the request. */
export interface SiteReading {
  boundary: number | null;
  building: number | null;
  neighbours: { mark: number; storeys?: number; text?: string }[];
  roads: number[];
  /** Clockwise from the sheet's up to true north. */
  northAngleDeg?: number;
  notes: string;
  model: string;
}
