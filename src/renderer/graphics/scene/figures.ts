import { CylinderGeometry, Group } from "three";
import type { MaterialDef } from "../../../shared/scene/material";
import { mouldedBody, type Outline } from "../furniture/moulded";
import { sharedGeometry } from "../furniture/sharedGeometry";
import { plainMaterial } from "../kit/plainMaterial";
import { box, solid } from "../kit/solids";
import type { GeometryList, MaterialPool } from "../kit/types";

const SILHOUETTE = plainMaterial("Σιλουέτα", "#6b6f78", 0.9);
const CAR_BODY = plainMaterial("Αυτοκίνητο", "#8a93a0", 0.35, { metalness: 0.6 });
const CAR_GLASS = plainMaterial("Τζάμια αυτοκινήτου", "#1f262e", 0.1, { metalness: 0.2 });
const HEADLAMP = plainMaterial("Φώτα αυτοκινήτου", "#e8ecef", 0.1);
const TAILLAMP = plainMaterial("Πίσω φώτα αυτοκινήτου", "#8c1f1c", 0.2);
const RIM = plainMaterial("Ζάντα", "#aeb2b7", 0.35, { metalness: 0.7 });
const TYRE = plainMaterial("Ελαστικό", "#141414", 0.95);

/** Level outlines of a person who is 1 high and looks along x: the trunk with neck and head, a leg and an arm. */
const TRUNK: readonly Outline[] = [
  [0.465, 0.09, 0.15],
  [0.5, 0.115, 0.188],
  [0.54, 0.12, 0.192],
  [0.61, 0.102, 0.158, 0.003],
  [0.7, 0.12, 0.18, 0.002],
  [0.765, 0.125, 0.205],
  [0.8, 0.112, 0.222, -0.004],
  [0.82, 0.09, 0.2, -0.006],
  [0.835, 0.072, 0.12, -0.006],
  [0.848, 0.062, 0.072, -0.004],
  [0.872, 0.06, 0.062],
  [0.885, 0.082, 0.068, 0.01],
  [0.91, 0.106, 0.08, 0.01],
  [0.94, 0.114, 0.088, 0.006],
  [0.97, 0.104, 0.082, 0.003],
  [0.99, 0.07, 0.056, 0.001],
  [1, 0.02, 0.016],
];
const LEG: readonly Outline[] = [
  [0, 0.14, 0.05, 0.032],
  [0.014, 0.142, 0.052, 0.032],
  [0.032, 0.09, 0.046, 0.01],
  [0.055, 0.05, 0.042],
  [0.16, 0.066, 0.058, -0.006],
  [0.26, 0.06, 0.056],
  [0.38, 0.082, 0.076],
  [0.49, 0.098, 0.092],
];
const ARM: readonly Outline[] = [
  [0.395, 0.026, 0.014, 0.024],
  [0.43, 0.044, 0.022, 0.02],
  [0.47, 0.03, 0.026, 0.014],
  [0.56, 0.042, 0.038, 0.002],
  [0.68, 0.048, 0.042, -0.006],
  [0.77, 0.062, 0.052, -0.005],
  [0.8, 0.06, 0.05, -0.005],
  [0.82, 0.034, 0.028, -0.005],
];
/** How far an arm leans against the trunk, in radians. */
const ARM_LEAN = 0.07;

/** A standing person of this height, looking along x. */
export function personFigure(height: number, pool: MaterialPool, geometries: GeometryList): Group {
  const material = pool.get(SILHOUETTE);
  const part = (name: string, outlines: readonly Outline[], x = 0, y = 0) => {
    const shape = () => mouldedBody(outlines, 2.3, 16);
    const mesh = solid(sharedGeometry(pool, geometries, `person ${name}`, shape), material, []);
    mesh.position.set(x, y, 0);
    return mesh;
  };
  const figure = new Group().add(part("trunk", TRUNK));
  for (const side of [-1, 1]) {
    // One foot a little before the other.
    const arm = part("arm", ARM, 0, 0.158 * side);
    arm.rotation.x = ARM_LEAN * side;
    figure.add(part("leg", LEG, 0.012 * side, 0.049 * side), arm);
  }
  figure.scale.setScalar(height);
  return figure;
}

/** Metres; the cabin stands a little behind the middle. */
export interface CarSize {
  length: number;
  width: number;
  cabin: { length: number; width: number; x: number };
  /** From the middle to each axle. */
  axle: number;
}

/** A car that stands on z = 0 and points along x. */
export function carFigure(
  { length, width, cabin, axle }: CarSize,
  pool: MaterialPool,
  geometries: GeometryList,
): Group {
  const body = (outlines: readonly Outline[], material: MaterialDef) =>
    solid(mouldedBody(outlines, 5, 32), pool.get(material), geometries);
  const car = new Group().add(
    body(
      [
        [0.24, length - 0.35, width - 0.16],
        [0.34, length - 0.08, width - 0.05],
        [0.62, length, width],
        [0.78, length - 0.08, width - 0.04],
        [0.9, length - 0.4, width - 0.16],
        [0.95, length - 0.9, width - 0.3],
      ],
      CAR_BODY,
    ),
    // Its windows lean inwards, under a roof of the colour of the body.
    body(
      [
        [0.88, cabin.length + 0.5, cabin.width, cabin.x],
        [1.42, cabin.length - 0.35, cabin.width - 0.28, cabin.x - 0.08],
      ],
      CAR_GLASS,
    ),
    body(
      [
        [1.4, cabin.length - 0.3, cabin.width - 0.25, cabin.x - 0.08],
        [1.46, cabin.length - 0.42, cabin.width - 0.3, cabin.x - 0.08],
        [1.5, cabin.length - 0.9, cabin.width - 0.6, cabin.x - 0.08],
      ],
      CAR_BODY,
    ),
  );
  for (const side of [-1, 1]) {
    for (const end of [-1, 1]) {
      const wheel = (radius: number, y: number, material: MaterialDef) => {
        const disc = solid(new CylinderGeometry(radius, radius, 0.2, 24), pool.get(material), geometries);
        disc.position.set(end * axle, side * (width / 2 - y), 0.33);
        return disc;
      };
      // They follow the rounding of the body.
      const lamp = pool.get(end > 0 ? HEADLAMP : TAILLAMP);
      const at = [end * (length / 2 - 0.17), side * (width / 2 - 0.426), 0.66] as const;
      car.add(
        wheel(0.33, 0.1, TYRE),
        wheel(0.2, 0.09, RIM),
        box(0.28, 0.26, 0.08, ...at, lamp, geometries, 0.33 * end * side),
      );
    }
  }
  return car;
}
