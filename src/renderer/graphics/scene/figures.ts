import { CapsuleGeometry, CylinderGeometry, Group, type Mesh, SphereGeometry } from "three";
import { plainMaterial } from "../kit/plainMaterial";
import { box, solid, upright } from "../kit/solids";
import type { GeometryList, MaterialPool } from "../kit/types";

const SILHOUETTE = plainMaterial("Σιλουέτα", "#6b6f78", 0.9);
const CAR_BODY = plainMaterial("Αυτοκίνητο", "#8a93a0", 0.35, { metalness: 0.6 });
const CAR_GLASS = plainMaterial("Τζάμια αυτοκινήτου", "#1f262e", 0.1, { metalness: 0.2 });
const TYRE = plainMaterial("Ελαστικό", "#141414", 0.95);

/** A standing person of this height, looking along x. */
export function personFigure(height: number, pool: MaterialPool, geometries: GeometryList): Group {
  const material = pool.get(SILHOUETTE);
  const body = upright(solid(new CapsuleGeometry(0.17, 0.55 * height, 4, 10), material, geometries));
  body.position.z = (0.55 * height) / 2 + 0.47;
  const head = solid(new SphereGeometry(0.11), material, geometries);
  head.position.z = height - 0.11;
  return new Group().add(body, head, box(0.3, 0.2, 0.5, 0, 0, 0.25, material, geometries));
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
export function carFigure(size: CarSize, pool: MaterialPool, geometries: GeometryList): Group {
  const { length, width, cabin, axle } = size;
  const car = new Group().add(
    box(length, width, 0.65, 0, 0, 0.625, pool.get(CAR_BODY), geometries),
    cabinOf(cabin, pool, geometries),
  );
  for (const x of [-axle, axle]) {
    for (const y of [-width / 2, width / 2]) {
      const wheel = solid(new CylinderGeometry(0.32, 0.32, 0.22, 16), pool.get(TYRE), geometries);
      wheel.position.set(x, y, 0.32);
      car.add(wheel);
    }
  }
  return car;
}

/** Its windows lean inwards, under a roof of the colour of the body. */
function cabinOf({ length, width, x }: CarSize["cabin"], pool: MaterialPool, geometries: GeometryList): Mesh {
  const glass = pool.get(CAR_GLASS);
  const cabin = box(length, width, 0.6, x, 0, 1.25, glass, geometries);
  cabin.material = [glass, glass, glass, glass, pool.get(CAR_BODY), glass];
  const corners = cabin.geometry.getAttribute("position");
  for (let i = 0; i < corners.count; i++) {
    if (corners.getZ(i) > 0) corners.setXY(i, 0.72 * corners.getX(i), 0.86 * corners.getY(i));
  }
  cabin.geometry.computeVertexNormals();
  return cabin;
}
