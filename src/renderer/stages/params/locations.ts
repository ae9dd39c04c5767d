import type { BuildParams } from "../../../shared/bim/params";

type Location = BuildParams["location"];

export const LOCATIONS: readonly Location[] = [
  { name: "Αθήνα", lat: 37.98, lon: 23.73 },
  { name: "Θεσσαλονίκη", lat: 40.64, lon: 22.94 },
  { name: "Πάτρα", lat: 38.25, lon: 21.73 },
  { name: "Ηράκλειο", lat: 35.34, lon: 25.13 },
  { name: "Λάρισα", lat: 39.64, lon: 22.42 },
  { name: "Ιωάννινα", lat: 39.67, lon: 20.85 },
  { name: "Ρόδος", lat: 36.43, lon: 28.22 },
  { name: "Λευκωσία", lat: 35.17, lon: 33.37 },
];

/** The presets, and last the project's own place when it is none of them. */
export const offeredLocations = (own: Location): readonly Location[] =>
  LOCATIONS.some(({ name }) => name === own.name) ? LOCATIONS : [...LOCATIONS, own];
