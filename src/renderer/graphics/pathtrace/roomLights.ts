import { Color, type Light, MathUtils, type PointLight, RectAreaLight, Vector3 } from "three";
import type { BuiltScene } from "../kit/types";

const WHITE = new Color("white");
/** Of lamps as a camera shows them that is set to the blue of the evening. */
const AMBER = new Color(1, 0.55, 0.2);

/**
 * In a room a camera is set to the warmth of its lamps; every wall and floor that light comes back from adds to it. From
 * the street, where it is set to the evening, lit windows glow.
 */
const INDOORS = { towards: WHITE, share: 0.35, strength: 1 };
const OUTDOORS = { towards: AMBER, share: 0.5, strength: 1.2 };
/** By day it is set to the sky, and the lamps in a bright room are hardly seen to be warm. */
const BY_DAY = { towards: WHITE, share: 0.9, strength: 1 };

/** Rooms are this dark behind their windows while the sun is well up. */
const HIDDEN = 0.4;

/** Panes of light by their width and their height above the lamp, metres; `power`: its share of what the bare lamp gives. */
const DOWN = { width: 0.6, rise: 0.26, power: 1.5, turn: -90 };
const UP = { width: 1.2, rise: -1.3, power: 0.35, turn: 90 };

/**
 * What lights the rooms of a path-traced picture. A bare point of light burns a white spot into the ceiling above it,
 * and every ray that strays there comes back as a speck. Here the light comes from a wide shade, and a little from
 * below for the ceiling, which is most of what is seen of a lit room from the street. `eye`: engine space.
 */
export function roomLights({ lamps, windowLights, glass, isIndoors }: BuiltScene, eye: Readonly<Vector3>): Light[] {
  const setting = isIndoors(eye) ? INDOORS : OUTDOORS;
  // Behind dark panes they would bring noise to the sunlit walls, and windows that shine white.
  if (setting === OUTDOORS && glass.some(({ hides }) => hides > HIDDEN)) return [];
  if (windowLights.length === 0) return lamps.flatMap((lamp) => [DOWN, UP].map((pane) => paneOf(lamp, pane, setting)));
  // The ceilings have theirs from the windows.
  return [...lamps.map((lamp) => paneOf(lamp, DOWN, setting === INDOORS ? BY_DAY : setting)), ...windowLights];
}

function paneOf(
  { color, intensity, matrixWorld }: PointLight,
  { width, rise, power, turn }: typeof DOWN,
  { towards, share, strength }: typeof INDOORS,
): Light {
  const brightness = (strength * power * intensity) / ((Math.PI / 4) * width ** 2);
  const light = new RectAreaLight(color.clone().lerp(towards, share), brightness, width, width);
  light.position.copy(new Vector3().setFromMatrixPosition(matrixWorld));
  light.position.y += rise;
  light.rotation.x = MathUtils.degToRad(turn);
  light.updateMatrixWorld();
  return Object.assign(light, { isCircular: true });
}
