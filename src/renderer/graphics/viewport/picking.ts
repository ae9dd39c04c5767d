import { Box3, type BufferGeometry, type Camera, type Material, Mesh, type Object3D, Ray, Vector3 } from "three";
import { MeshBVH } from "three-mesh-bvh";
import type { Point3 } from "../../../shared/bim/model";
import { round } from "../../../shared/geometry/vector";
import { perRecord } from "../../../shared/perRecord";
import type { PickResult, ProjectedPoint } from "../frame/types";
import { fromV3, toV3 } from "../kit/axes";
import { slotOf } from "../kit/materialPool";
import type { BuiltScene } from "../kit/types";

/** The nearest element at a place of the picture; x to the right and y up, both from -1 to 1. */
export function firstHit(built: BuiltScene, camera: Camera, x: number, y: number): PickResult | null {
  const eye = eyeOf(camera);
  const ray = new Ray(eye, new Vector3(x, y, 0.5).unproject(camera).sub(eye).normalize());
  const hit = nearest(targetsOf(built), ray, Number.POSITIVE_INFINITY, ({ isProp, isNote }) => !isProp && !isNote);
  if (!hit) return null;
  const { name, material, distance } = hit;
  return { point: fromV3(ray.at(distance, new Vector3())), name, slot: material && slotOf(material), distance };
}

/** A point counts as hidden by what stands this far before it, metres: nearer may be the very object that it marks. */
const HIDES_FROM = 1;

export function projectToPicture(built: BuiltScene | null, camera: Camera, point: Readonly<Point3>): ProjectedPoint {
  if (!built) return { u: 0, v: 0, inFrame: false, occluded: true, distance: 0 };
  const eye = eyeOf(camera);
  const place = toV3(point);
  const distance = eye.distanceTo(place);
  const { x, y, z } = place.clone().project(camera);
  const inFrame = Math.abs(x) <= 1 && Math.abs(y) <= 1 && Math.abs(z) < 1;
  const ray = new Ray(eye, place.sub(eye).normalize());
  const occluded = inFrame && nearest(targetsOf(built), ray, distance - HIDES_FROM, ({ isNote }) => !isNote) !== null;
  return { u: round(50 + 50 * x, 1), v: round(50 - 50 * y, 1), inFrame, occluded, distance: round(distance, 1) };
}

function eyeOf(camera: Camera): Vector3 {
  camera.updateMatrixWorld();
  return new Vector3().setFromMatrixPosition(camera.matrixWorld);
}

/** A mesh that rays can hit. */
interface Target extends Owner {
  mesh: Mesh;
  /** World space. */
  box: Box3;
}

/** The element that a mesh belongs to. */
interface Owner {
  name: string;
  isProp: boolean;
  isNote: boolean;
}

const targetsOf = perRecord((built: BuiltScene): Target[] => {
  const targets: Target[] = [];
  collect(built.root, { name: "", isProp: false, isNote: false }, targets);
  return targets;
});

function collect(object: Object3D, outer: Owner, targets: Target[]): void {
  if (!object.visible) return;
  const owner = ownerOf(object.name, outer);
  if (object instanceof Mesh) {
    const box = new Box3().setFromBufferAttribute(object.geometry.getAttribute("position"));
    if (!box.isEmpty()) targets.push({ ...owner, mesh: object, box: box.applyMatrix4(object.matrixWorld) });
  }
  for (const child of object.children) collect(child, owner, targets);
}

/** Models of the library bring names that mean nothing here: all of such a piece is known by its group. */
function ownerOf(name: string, outer: Owner): Owner {
  if (!name || /^(furniture|annotation|prop):/.test(outer.name)) return outer;
  return { name, isProp: name.startsWith("prop:"), isNote: name.startsWith("annotation:") };
}

interface Hit {
  name: string;
  /** Of the face; absent where a mesh has none for it. */
  material?: Material;
  distance: number;
}

/** Boxes sort out nearly everything; only what they let through is looked at triangle by triangle. */
function nearest(
  targets: readonly Target[],
  ray: Ray,
  within: number,
  accept: (target: Target) => boolean,
): Hit | null {
  const candidates = targets
    .filter(accept)
    .map((target) => ({ target, from: distanceToBox(ray, target.box) }))
    .filter(({ from }) => from < within)
    .sort((a, b) => a.from - b.from);
  let best: Hit | null = null;
  for (const { target, from } of candidates) {
    if (best && from > best.distance) break;
    const hit = hitOn(target.mesh, ray);
    if (hit && hit.distance < (best?.distance ?? within)) best = { name: target.name, ...hit };
  }
  return best;
}

const spot = new Vector3();

function distanceToBox(ray: Ray, box: Box3): number {
  if (box.containsPoint(ray.origin)) return 0;
  return ray.intersectBox(box, spot) ? ray.origin.distanceTo(spot) : Number.POSITIVE_INFINITY;
}

/** Not indirect, it would sort the triangles out of their draw groups. */
const treeOf = perRecord((geometry: BufferGeometry) => new MeshBVH(geometry, { indirect: true }));

function hitOn({ geometry, material, matrixWorld }: Mesh, ray: Ray): Omit<Hit, "name"> | null {
  const hit = treeOf(geometry).raycastFirst(ray.clone().applyMatrix4(matrixWorld.clone().invert()), material);
  if (!hit) return null;
  const distance = ray.origin.distanceTo(hit.point.applyMatrix4(matrixWorld));
  if (!Array.isArray(material)) return { material, distance };
  const corner = 3 * (hit.faceIndex ?? 0);
  const group = geometry.groups.find(({ start, count }) => corner >= start && corner < start + count);
  return { material: material[group?.materialIndex ?? 0], distance };
}
