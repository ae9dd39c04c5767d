export interface Ellipsoid {
  /** The half of its longer axis, metres. */
  a: number;
  /** Its flattening. */
  f: number;
}

export const GRS80: Ellipsoid = { a: 6378137, f: 1 / 298.257222101 };
export const WGS84: Ellipsoid = { a: 6378137, f: 1 / 298.257223563 };

/** The Greek Grid (EGSA87, EPSG:2100): a transverse Mercator projection on GRS80. */
const GRID = { meridianDeg: 24, scale: 0.9996, falseEasting: 500_000 };
/** From the grid's datum to WGS84, earth-centred metres. */
const TO_WGS84 = [-199.87, 74.79, 246.62] as const;

const DEGREE = Math.PI / 180;

export interface LatLon {
  lat: number;
  lon: number;
}

type EarthCentred = readonly [number, number, number];

/** Whether these metres lie in Greece. */
export const looksLikeEgsa87 = (easting: number, northing: number): boolean =>
  easting > 100_000 && easting < 900_000 && northing > 3_800_000 && northing < 4_650_000;

export function egsa87ToWgs84(easting: number, northing: number): LatLon {
  const { lat, lon } = tmInverse(easting, northing, GRS80);
  const [x, y, z] = geodeticToEcef(lat, lon, GRS80);
  return ecefToGeodetic(x + TO_WGS84[0], y + TO_WGS84[1], z + TO_WGS84[2], WGS84);
}

/** Grid metres to degrees on the grid's own datum, by Snyder's series. */
export function tmInverse(easting: number, northing: number, { a, f }: Ellipsoid): LatLon {
  const e2 = f * (2 - f);
  const e4 = e2 * e2;
  const second = e2 / (1 - e2);
  const root = Math.sqrt(1 - e2);
  const e1 = (1 - root) / (1 + root);
  const mu = northing / GRID.scale / (a * (1 - e2 / 4 - (3 * e4) / 64 - (5 * e2 * e4) / 256));
  /** The latitude at which the central meridian is as long as the northing. */
  const foot =
    mu +
    ((3 * e1) / 2 - (27 * e1 ** 3) / 32) * Math.sin(2 * mu) +
    ((21 * e1 ** 2) / 16 - (55 * e1 ** 4) / 32) * Math.sin(4 * mu) +
    ((151 * e1 ** 3) / 96) * Math.sin(6 * mu) +
    ((1097 * e1 ** 4) / 512) * Math.sin(8 * mu);
  const bend = 1 - e2 * Math.sin(foot) ** 2;
  const across = a / Math.sqrt(bend);
  const along = (a * (1 - e2)) / bend ** 1.5;
  const t = Math.tan(foot) ** 2;
  const c = second * Math.cos(foot) ** 2;
  const d = (easting - GRID.falseEasting) / (across * GRID.scale);
  const lat =
    foot -
    ((across * Math.tan(foot)) / along) *
      (d ** 2 / 2 -
        ((5 + 3 * t + 10 * c - 4 * c ** 2 - 9 * second) * d ** 4) / 24 +
        ((61 + 90 * t + 298 * c + 45 * t ** 2 - 252 * second - 3 * c ** 2) * d ** 6) / 720);
  const lon =
    (d -
      ((1 + 2 * t + c) * d ** 3) / 6 +
      ((5 - 2 * c + 28 * t - 3 * c ** 2 + 8 * second + 24 * t ** 2) * d ** 5) / 120) /
    Math.cos(foot);
  return { lat: lat / DEGREE, lon: GRID.meridianDeg + lon / DEGREE };
}

/** A point at height 0 in metres from the middle of the earth. */
export function geodeticToEcef(lat: number, lon: number, { a, f }: Ellipsoid): EarthCentred {
  const e2 = f * (2 - f);
  const [phi, lambda] = [lat * DEGREE, lon * DEGREE];
  const across = a / Math.sqrt(1 - e2 * Math.sin(phi) ** 2);
  return [
    across * Math.cos(phi) * Math.cos(lambda),
    across * Math.cos(phi) * Math.sin(lambda),
    across * (1 - e2) * Math.sin(phi),
  ];
}

/** Latitude and longitude; the height is not asked for. */
export function ecefToGeodetic(x: number, y: number, z: number, { a, f }: Ellipsoid): LatLon {
  const e2 = f * (2 - f);
  const fromAxis = Math.hypot(x, y);
  let phi = Math.atan2(z, fromAxis * (1 - e2));
  for (let step = 0; step < 6; step++) {
    const across = a / Math.sqrt(1 - e2 * Math.sin(phi) ** 2);
    phi = Math.atan2(z + e2 * across * Math.sin(phi), fromAxis);
  }
  return { lat: phi / DEGREE, lon: Math.atan2(y, x) / DEGREE };
}
