import type { Point3 } from "../bim/model";
import type { BuildParams } from "../bim/params";

import type { SceneSetup } from "./setup";

/** Where the sun stands: azimuth clockwise from true north in [0, 360), elevation above the horizon. */
export interface SunPosition {
  azimuthDeg: number;
  elevationDeg: number;
}

const RADIANS = Math.PI / 180;
const sin = (degrees: number) => Math.sin(degrees * RADIANS);
const cos = (degrees: number) => Math.cos(degrees * RADIANS);

const DAY_MS = 86_400_000;
/** Noon of 1 January 2000, from which the sun's mean motion is counted. */
const J2000_MS = Date.UTC(2000, 0, 1, 12);

/**
 * The true direction of the sun, without the bending of light in the air (half a degree at the horizon), by the
 * low-precision formulas that NOAA uses: good to 0.01° for the present centuries.
 */
export function sunPosition(at: Date, latitude: number, longitude: number): SunPosition {
  const days = (at.getTime() - J2000_MS) / DAY_MS;
  const centuries = days / 36525;

  const meanLongitude = 280.46646 + centuries * (36000.76983 + centuries * 0.0003032);
  const anomaly = 357.52911 + centuries * (35999.05029 - centuries * 0.0001537);
  const centre =
    sin(anomaly) * (1.914602 - centuries * 0.004817) +
    sin(2 * anomaly) * (0.019993 - centuries * 0.000101) +
    sin(3 * anomaly) * 0.000289;
  const node = 125.04 - 1934.136 * centuries;
  const eclipticLongitude = meanLongitude + centre - 0.00569 - 0.00478 * sin(node);
  const obliquity = 23.439291 - 0.0130042 * centuries + 0.00256 * cos(node);

  const declination = Math.asin(sin(obliquity) * sin(eclipticLongitude)) / RADIANS;
  const rightAscension = Math.atan2(cos(obliquity) * sin(eclipticLongitude), cos(eclipticLongitude)) / RADIANS;
  const siderealTime = 280.46061837 + 360.98564736629 * days;
  const hourAngle = siderealTime + longitude - rightAscension;

  const up = sin(latitude) * sin(declination) + cos(latitude) * cos(declination) * cos(hourAngle);
  const north = cos(latitude) * sin(declination) - sin(latitude) * cos(declination) * cos(hourAngle);
  const east = -cos(declination) * sin(hourAngle);
  return {
    azimuthDeg: (Math.atan2(east, north) / RADIANS + 360) % 360,
    elevationDeg: Math.asin(Math.min(1, Math.max(-1, up))) / RADIANS,
  };
}

const HOUR_MS = 3_600_000;
/** Hours by which clocks differ from the sun; countries that keep one time are no wider. */
const CLOCK_OFF = 3;

/** A local time as this machine reads it, or in places far away as people there do: an afternoon stays one. */
function timeAt(dateTime: string, longitude: number): Date {
  const at = new Date(dateTime);
  const [here, there] = [-at.getTimezoneOffset() / 60, Math.round(longitude / 15)];
  return Math.abs(here - there) > CLOCK_OFF ? new Date(at.getTime() + (here - there) * HOUR_MS) : at;
}

/** The sun at the setup's date and time over the project's place. */
export function recomputeSun(setup: SceneSetup, { location: { lat, lon } }: Pick<BuildParams, "location">): SceneSetup {
  const position = sunPosition(timeAt(setup.sun.dateTime, lon), lat, lon);
  // A date field that is just being cleared has no sun: the last one stays.
  if (!Number.isFinite(position.azimuthDeg + position.elevationDeg)) return setup;
  return { ...setup, sun: { ...setup.sun, ...position } };
}

/** Unit vector towards the sun in drawing space, z up. */
export function sunVectorDrawing(azimuthDeg: number, elevationDeg: number, northAngleDeg: number): Point3 {
  const direction = northAngleDeg + azimuthDeg;
  return [cos(elevationDeg) * sin(direction), cos(elevationDeg) * cos(direction), sin(elevationDeg)];
}
