import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { perp } from "../../geometry/vector";
import { along, midpoint, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { spanOf } from "./openingPlace";
import type { PlacedOpening } from "./placeOpenings";

interface Room {
  name: string;
  polygon: Ring;
}

export const GARAGE = /γκαρ[αά]ζ|garage|στ[αά]θμευσ|parking|carport/i;

/** Metres; a car is hardly narrower. */
const NARROWEST_GATE = 2;
/** From the face of a wall into the room behind it. */
const INSIDE = 0.25;

/** The openings with the gates of garages as doors: from outside they look like wide windows. */
export function withGarageGates(
  openings: readonly PlacedOpening[],
  walls: readonly WallAxis[],
  rooms: readonly Room[],
): PlacedOpening[] {
  const garages = rooms.filter(({ name }) => GARAGE.test(name));
  const roomsBeside = (opening: PlacedOpening, among: readonly Room[]) => {
    const wall = walls[opening.wallIndex];
    const { a, b } = spanOf(opening, wall);
    const places = [-1, 1].map((side) =>
      along(midpoint(a, b), perp(wallDirection(wall)), side * (wall.thickness / 2 + INSIDE)),
    );
    return among.filter(({ polygon }) => places.some((p) => pointInPolygon(p, polygon))).length;
  };
  const isGate = (opening: PlacedOpening) =>
    opening.width >= NARROWEST_GATE && roomsBeside(opening, garages) === 1 && roomsBeside(opening, rooms) === 1;
  return openings.map((opening) => (isGate(opening) ? { ...opening, kind: "door" } : opening));
}
