import { type PointLight, Vector3 } from "three";

/** Every light that is on makes every shader longer. */
const MOST_SHOWN = 24;

/** For realtime views: a lamp farther away than the nearest ones adds nothing that could be seen. `eye`: engine space. */
export function showNearestLamps(lamps: readonly PointLight[], eye: Readonly<Vector3>): void {
  if (lamps.length <= MOST_SHOWN) return;
  const place = new Vector3();
  const byDistance = lamps
    .map((lamp) => ({ lamp, distance: eye.distanceToSquared(place.setFromMatrixPosition(lamp.matrixWorld)) }))
    .sort((a, b) => a.distance - b.distance);
  for (const [i, { lamp }] of byDistance.entries()) lamp.visible = i < MOST_SHOWN;
}

/** For path tracers. */
export function showAllLamps(lamps: readonly PointLight[]): void {
  for (const lamp of lamps) lamp.visible = true;
}
