import { Box3, Mesh, Ray, Vector3 } from "three";
import { readName } from "../kit/names";
import type { BuiltScene } from "../kit/types";
import { mergeParts } from "./mergeParts";

/** A neighbouring building near enough to stand before the one that is shown. Engine space. */
export interface Neighbour {
  parts: Mesh[];
  box: Box3;
}

/** Farther away nobody stands to look at the building; times the scene's radius. */
const NEAR = 3;

export function neighboursOf({ root, center, radius }: Pick<BuiltScene, "root" | "center" | "radius">) {
  const found = new Map<string, { own: Mesh[]; box: Box3 }>();
  for (const part of root.children) {
    if (!(part instanceof Mesh) || readName(part.name).kind !== "neighbour") continue;
    const neighbour = found.get(part.name) ?? { own: [], box: new Box3() };
    neighbour.own.push(part);
    neighbour.box.expandByObject(part);
    found.set(part.name, neighbour);
  }
  const near = [...found.values()].filter(({ box }) => box.distanceToPoint(center) < NEAR * radius);
  return {
    /** What they are made of in the scene. */
    own: new Set(near.flatMap(({ own }) => own)),
    neighbours: near.map(({ own, box }): Neighbour => ({ parts: own.flatMap((part) => mergeParts(part)), box })),
  };
}

/** Leaves out whatever the eye stands in, or would see in the building's place. */
export function clearView(neighbours: readonly Neighbour[], eye: Readonly<Vector3>, building: Readonly<Vector3>): void {
  const sight = new Ray(new Vector3().copy(eye), new Vector3().subVectors(building, eye).normalize());
  const distance = eye.distanceTo(building);
  const hit = new Vector3();
  for (const { parts, box } of neighbours) {
    const isBefore = sight.intersectBox(box, hit) !== null && hit.distanceTo(eye) < distance;
    for (const part of parts) part.visible = !isBefore && !box.containsPoint(eye);
  }
}
