import { round } from "./vector";

/** The eight directions, clockwise from north; a key's index times 45 is its bearing in degrees. */
export const COMPASS8 = ["N", "NE", "E", "SE", "S", "SW", "W", "NW"] as const;
export type Compass = (typeof COMPASS8)[number];

export const COMPASS_GR: Readonly<Record<Compass, string>> = {
  N: "Βορράς",
  NE: "Βορειοανατολικά",
  E: "Ανατολή",
  SE: "Νοτιοανατολικά",
  S: "Νότος",
  SW: "Νοτιοδυτικά",
  W: "Δύση",
  NW: "Βορειοδυτικά",
};

/** As plans and tables write them. */
export const COMPASS_SHORT: Readonly<Record<Compass, string>> = {
  N: "Β",
  NE: "ΒΑ",
  E: "Α",
  SE: "ΝΑ",
  S: "Ν",
  SW: "ΝΔ",
  W: "Δ",
  NW: "ΒΔ",
};

export const COMPASS_EN: Readonly<Record<Compass, string>> = {
  N: "north",
  NE: "north-east",
  E: "east",
  SE: "south-east",
  S: "south",
  SW: "south-west",
  W: "west",
  NW: "north-west",
};

const turned = (degrees: number) => ((degrees % 360) + 360) % 360;

/** The same direction in (−180, 180] degrees, to the hundredth. */
export const halfTurn = (degrees: number): number => round(180 - turned(180 - degrees), 2);

/** Bearing of a drawing direction: degrees clockwise from true north, in [0, 360). */
export const bearingOf = (dx: number, dy: number, northAngleDeg: number): number =>
  turned((Math.atan2(dx, dy) * 180) / Math.PI - northAngleDeg);

export const compassOf = (bearing: number): Compass => COMPASS8[Math.round(turned(bearing) / 45) % 8];

/** Angle between two bearings, 0 to 180. */
export function angDiff(a: number, b: number): number {
  const d = turned(a - b);
  return d > 180 ? 360 - d : d;
}
