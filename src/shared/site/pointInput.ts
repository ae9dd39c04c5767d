import { round } from "../geometry/vector";
import { egsa87ToWgs84, type LatLon, looksLikeEgsa87 } from "./greekGrid";

/** A place that the user typed or pasted. */
export interface SitePoint extends LatLon {
  source: "url" | "egsa87" | "latlon";
  /** ISO time at which it was set. */
  at?: string;
}

const LATITUDE = String.raw`(-?\d{1,2}\.\d+)`;
const LONGITUDE = String.raw`(-?\d{1,3}\.\d+)`;
/** How map services write the place that a link shows. */
const IN_LINKS = [
  `@${LATITUDE},${LONGITUDE}`,
  `[?&]q=${LATITUDE},${LONGITUDE}`,
  `!3d${LATITUDE}!4d${LONGITUDE}`,
  `[?&]ll=${LATITUDE},${LONGITUDE}`,
].map((pattern) => new RegExp(pattern));

const LINK = /^https?:\/\/|\.[a-z]{2,}\/maps/i;
/** «37,98 23,73»: two parts with a decimal comma each. */
const DECIMAL_COMMAS = /^(-?\d+),(\d+)[,;]?\s+(-?\d+),(\d+)$/;

/** Degrees, Greek Grid metres in either order, or the link of a map service; null for anything else. */
export function parsePointInput(input: string): SitePoint | null {
  const text = input.trim();
  if (LINK.test(text)) {
    const found = IN_LINKS.map((pattern) => pattern.exec(text)).find((match) => match !== null);
    return found ? onEarth(Number(found[1]), Number(found[2]), "url") : null;
  }
  const [a, b] = text
    .replace(DECIMAL_COMMAS, "$1.$2 $3.$4")
    .split(/[\s,;]+/)
    .filter((part) => part !== "")
    .map(Number)
    .filter(Number.isFinite);
  if (b === undefined) return null;
  if (looksLikeEgsa87(a, b)) return fromGrid(a, b);
  if (looksLikeEgsa87(b, a)) return fromGrid(b, a);
  // Two small numbers are no place but a slip.
  return Math.max(Math.abs(a), Math.abs(b)) > 0.5 ? onEarth(a, b, "latlon") : null;
}

function fromGrid(easting: number, northing: number): SitePoint {
  const { lat, lon } = egsa87ToWgs84(easting, northing);
  return { lat: round(lat, 6), lon: round(lon, 6), source: "egsa87" };
}

const onEarth = (lat: number, lon: number, source: SitePoint["source"]): SitePoint | null =>
  Math.abs(lat) <= 90 && Math.abs(lon) <= 180 ? { lat, lon, source } : null;
