import { Box3, Mesh, Raycaster, Vector3 } from "three";
import { readName } from "../kit/names";
import type { BuiltScene } from "../kit/types";
import { mergeParts } from "./mergeParts";

/** Farther away nobody stands to look at the building; times the scene's radius. */
const NEAR = 3;

/** The neighbouring buildings that can stand before the one that is shown, each with what it is drawn with. */
export function neighboursOf({ root, center, radius }: Pick<BuiltScene, "root" | "center" | "radius">) {
  const found = new Map<string, Mesh[]>();
  for (const part of root.children) {
    if (!(part instanceof Mesh) || readName(part.name).kind !== "neighbour") continue;
    if (new Box3().setFromObject(part).distanceToPoint(center) > NEAR * radius) continue;
    found.set(part.name, [...(found.get(part.name) ?? []), part]);
  }
  const neighbours = [...found.values()];
  return {
    /** What they are made of in the scene. */
    own: new Set(neighbours.flat()),
    drawn: neighbours.map((parts) => parts.flatMap((part) => mergeParts(part))),
  };
}

const sight = new Raycaster();

/** Leaves out whatever the eye stands in, or would see in the building's place. Engine space. */
export function clearView(
  neighbours: readonly (readonly Mesh[])[],
  eye: Readonly<Vector3>,
  building: Readonly<Vector3>,
): void {
  // From the building on: a ray meets no walls from within.
  sight.set(new Vector3().copy(building), new Vector3().subVectors(eye, building).normalize());
  sight.far = eye.distanceTo(building);
  for (const parts of neighbours) {
    const isBefore = sight.intersectObjects([...parts], false).length > 0;
    for (const part of parts) part.visible = !isBefore;
  }
}
