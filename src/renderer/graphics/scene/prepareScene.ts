import { Color, type PointLight, Vector3 } from "three";
import type { BuiltScene } from "../kit/types";

type Traced = Pick<BuiltScene, "lamps" | "lampColor" | "bulb" | "glass" | "contactShadows">;
type Prepared = Traced & Pick<BuiltScene, "isIndoors" | "isCutOpen" | "lampsInDoorways" | "daylightInside">;

/** Of the bulbs that are seen at night. */
export const BULB_COLOR = "#fff1d6";
export const BULB_GLOW = 6;
/**
 * Rays that meet a bulb by chance bring its whole brightness home as a speck. Path tracers get it only as bright as it
 * looks, and without the light that its own lamp throws on it.
 */
const TRACED_GLOW = 1.2;

/** By day a room is so much darker than what stands before its windows. */
const DARK_ROOM = 0.06;

/** A camera in the street is set to the sky: rooms are darker, and their lamps neither burn out nor look white. */
const FROM_STREET = { daylight: 0.3, lamps: new Color(0.5, 0.4, 0.28) };

/** The four faces of a double pane mirror the sky as one face of this index does. */
const DOUBLE_PANE = 1.75;

/**
 * Before realtime frames, whenever the camera has moved. Glass is blended: true transmission draws the whole scene twice
 * and leaves a haze on the panes. `eye`: engine space.
 */
export function prepareForRealtime(built: Prepared, eye: Readonly<Vector3>): void {
  const { lamps, lampColor, bulb, glass, contactShadows } = built;
  contactShadows.visible = true;
  const isOutside = !built.isCutOpen && !built.isIndoors(eye);
  built.lampsInDoorways.value = isOutside ? 0 : 1;
  built.daylightInside.share.value = isOutside ? FROM_STREET.daylight : 1;
  for (const lamp of lamps) {
    lamp.color.copy(lampColor);
    if (isOutside) lamp.color.multiply(FROM_STREET.lamps);
  }
  for (const { material, transmission, color, ior, hides } of glass) {
    const isDark = isOutside && hides > 1 - transmission;
    material.ior = isDark ? DOUBLE_PANE : ior;
    material.transmission = 0;
    material.opacity = isDark ? hides : 1 - transmission;
    material.color.copy(color).multiplyScalar(isDark ? DARK_ROOM : 1);
  }
  if (bulb) {
    bulb.color.set(BULB_COLOR);
    bulb.emissiveIntensity = BULB_GLOW;
  }
  showNearest(lamps, eye);
}

/** Before path tracing, and before the scene is written to a file. */
export function prepareForTracing({ lamps, lampColor, bulb, glass, contactShadows }: Traced): void {
  contactShadows.visible = false;
  for (const { material, transmission, color, ior } of glass) {
    material.ior = ior;
    material.transmission = transmission;
    material.opacity = 1;
    material.color.copy(color);
  }
  if (bulb) {
    bulb.color.set("black");
    bulb.emissiveIntensity = TRACED_GLOW;
  }
  for (const lamp of lamps) {
    lamp.visible = true;
    lamp.color.copy(lampColor);
  }
}

/** Every light that is on makes every shader longer, and lamps farther away add nothing that could be seen. */
const MOST_LAMPS = 24;

function showNearest(lamps: readonly PointLight[], eye: Readonly<Vector3>): void {
  if (lamps.length <= MOST_LAMPS) return;
  const place = new Vector3();
  const byDistance = lamps
    .map((lamp) => ({ lamp, distance: eye.distanceToSquared(place.setFromMatrixPosition(lamp.matrixWorld)) }))
    .sort((a, b) => a.distance - b.distance);
  for (const [i, { lamp }] of byDistance.entries()) lamp.visible = i < MOST_LAMPS;
}
