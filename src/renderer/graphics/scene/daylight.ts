import {
  Color,
  DirectionalLight,
  HemisphereLight,
  MathUtils,
  MeshPhysicalMaterial,
  type Scene,
  type Texture,
} from "three";
import type { BuildParams } from "../../../shared/bim/params";
import type { SceneSetup } from "../../../shared/scene/setup";
import { sunVectorDrawing } from "../../../shared/scene/sun";
import { toV3 } from "../kit/axes";
import { placeOf } from "../kit/materialPool";
import type { BuiltScene, MaterialPool, SceneExtras } from "../kit/types";
import { borrowSky, returnSky } from "./sharedSky";

const HIGH_SUN = new Color(1, 0.95, 0.86);
const LOW_SUN = new Color(1, 0.55, 0.25);

export interface Daylight {
  sun: DirectionalLight;
  hemi: HemisphereLight;
  envTexture: Texture;
  release(): void;
}

/** Sun, sky light and the sky itself, which lights the scene and stands behind it. */
export function addDaylight(
  scene: Scene,
  setup: SceneSetup,
  params: Pick<BuildParams, "northAngleDeg">,
  { hdri }: SceneExtras,
  { center, radius }: Pick<BuiltScene, "center" | "radius">,
  shadowReach: number,
): Daylight {
  const { azimuthDeg, elevationDeg, skyIntensity, turbidity } = setup.sun;
  const towardsSun = toV3(sunVectorDrawing(azimuthDeg, elevationDeg, params.northAngleDeg));
  const sun = sunLight(setup, radius, Math.max(1.4 * radius, shadowReach));
  sun.position.copy(center).addScaledVector(towardsSun, 3 * radius);
  sun.target.position.copy(center);
  const hemi = new HemisphereLight(
    "#bfd4ff",
    "#6b6257",
    (setup.night ? 0.06 : 0.35) * skyIntensity * lightLeft(elevationDeg),
  );
  scene.add(sun, sun.target, hemi);
  if (!setup.plan3d) scene.add(bounceLight(sun.intensity, towardsSun.y));

  // By night nobody stands under the sky of a day.
  if (hdri && setup.environment?.hdriPath && (hdri.isNight || !setup.night)) {
    const { rotationDeg } = setup.environment;
    const intensity = (setup.night ? NIGHT_SKY : 1) * setup.environment.intensity;
    surroundWith(scene, hdri.background, hdri.light);
    const turn = MathUtils.degToRad(rotationDeg ?? 0);
    scene.backgroundRotation.set(0, turn, 0);
    scene.environmentRotation.set(0, turn, 0);
    scene.backgroundIntensity = intensity;
    // As under the drawn sky: beside the sun it gives a small part of the light, or no wall would look sunlit.
    scene.environmentIntensity = hdri.isNight ? intensity : 0.6 * intensity;
    // Other scenes show it too: it belongs to those who loaded it.
    return { sun, hemi, envTexture: hdri.light, release: () => {} };
  }
  // Over a plan the sky is a lamp that nobody sees. Elsewhere its haze runs from the clearest air that the model knows
  // to where the horizon would turn grey.
  const sky = borrowSky(towardsSun, setup.plan3d ? turbidity : 1.5 + turbidity / 4, skyIntensity);
  surroundWith(scene, sky);
  if (setup.plan3d) warmPaper(hemi);
  else balanceSky(scene, setup);
  return { sun, hemi, envTexture: sky, release: () => returnSky(sky) };
}

function surroundWith(scene: Scene, background: Texture, light = background): void {
  scene.background = background;
  scene.environment = light;
}

/** A plan lies on white paper, where shadows in the light of the sky alone would be as blue as water. */
function warmPaper(hemi: HemisphereLight): void {
  hemi.color.set("#ffd9a0");
  hemi.intensity *= 2;
}

/**
 * The sky image has a zenith of one brightness at every hour and in every air. Outside, hazy air is brighter, and the
 * evening darker; and while the sun is high the sky gives a small part of the light, or no wall would look sunlit.
 */
function balanceSky(scene: Scene, { sun, night }: SceneSetup): void {
  const lowness = Math.exp(-Math.max(0, sun.elevationDeg) / 12);
  const opening = ((night ? NIGHT_SKY : 1) * lightLeft(sun.elevationDeg)) / skyLeft(sun.elevationDeg);
  scene.backgroundIntensity = opening * (1 - 0.65 * lowness) * (0.7 + 0.06 * sun.turbidity);
  scene.environmentIntensity = opening * (0.5 + 0.15 * lowness);
}

/** Metal and panes mirror the sky as bright as it stands behind them; what is matt gets less of it. */
export function mirrorSky(
  { environment, backgroundIntensity, environmentIntensity }: Scene,
  { all }: MaterialPool,
): void {
  if (!environment || backgroundIntensity <= environmentIntensity) return;
  for (const material of all) {
    if (!(material instanceof MeshPhysicalMaterial) || placeOf(material) === "indoors") continue;
    if (material.metalness < 0.5 && material.transmission === 0) continue;
    material.envMap = environment;
    material.envMapIntensity = backgroundIntensity;
  }
}

/** Pictures of the night are taken for the lit windows: what is around them stays behind. */
const NIGHT_SKY = 0.55;

/** From 0 while the sun is up to 1 when only the last of the evening's blue is left. */
export const nightfall = (elevationDeg: number): number => MathUtils.clamp(-elevationDeg / 8, 0, 1);

/** What a picture shows of the day's light: a camera opens up when the sun has gone. */
const lightLeft = (elevationDeg: number): number => 1 - 0.75 * nightfall(elevationDeg);

/** What the sky image has of it. */
const skyLeft = (elevationDeg: number): number => Math.max(0.03, 1 - nightfall(elevationDeg));

/**
 * What the ground and all that stands around throw back of the sun's light. It keeps shaded walls and eaves warm: by the
 * sky alone all that is white would be blue.
 */
function bounceLight(sunIntensity: number, sunHeight: number): HemisphereLight {
  return new HemisphereLight("#a38c62", "#d8c8a8", sunIntensity * (0.15 + 0.3 * Math.max(0, sunHeight)));
}

/** Weak and red near the horizon. `reach`: how far round the middle things throw shadows. */
function sunLight({ sun }: SceneSetup, radius: number, reach: number): DirectionalLight {
  const lowness = Math.exp(-Math.max(0, sun.elevationDeg) / 9);
  const color = HIGH_SUN.clone().lerp(LOW_SUN, Math.min(1, 1.1 * lowness));
  const strength = sun.elevationDeg <= -1 ? 0 : 0.35 + 0.65 * (1 - lowness);
  const light = new DirectionalLight(color, sun.intensity * strength);

  light.castShadow = true;
  const { shadow } = light;
  shadow.mapSize.set(2048, 2048);
  shadow.bias = -0.0004;
  shadow.normalBias = 0.02;
  Object.assign(shadow.camera, { left: -reach, right: reach, top: reach, bottom: -reach, near: 0.5, far: 8 * radius });
  // Nothing moves in a built scene: its shadows are drawn once.
  shadow.autoUpdate = false;
  shadow.needsUpdate = true;
  return light;
}
