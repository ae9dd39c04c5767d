import { type Box3, meshBounds } from "../../shared/geometry/triMesh";
import type { Point3 } from "../../shared/geometry/vector3";
import type { RawMesh } from "./rawMeshes";

/** The groups that this application's own OBJ files have for what lies round the building, also an imported one. */
const NAMED = /^(site|ifcsite|ifcgeographicelement)_/i;

/** What isn't the building itself. Its size would say nothing about the building's unit, storeys and middle. */
export function surroundingsIn(meshes: readonly RawMesh[]): Set<RawMesh> {
  const others = meshes.filter(({ name }) => !NAMED.test(name));
  if (others.length === 0) return new Set();
  return new Set([...meshes.filter(({ name }) => NAMED.test(name)), ...landUnder(others)]);
}

/** Share of its length that the land may rise. */
const STEEPEST = 0.25;
/** How many times as long as all the rest it is. */
const WIDER = 2;

/** Many programs lay a house on a plate or on several, under any name: they are the longest meshes by far. */
function landUnder(meshes: readonly RawMesh[]): RawMesh[] {
  const known = meshes.map((mesh) => ({ mesh, box: meshBounds(mesh)! }));
  known.sort((a, b) => sidesOf(b.box)[2] - sidesOf(a.box)[2]);
  const isPlate = ({ box }: { box: Box3 }) => sidesOf(box)[0] < STEEPEST * sidesOf(box)[2];
  const solid = known.findIndex((each) => !isPlate(each));
  let count = solid < 0 ? known.length - 1 : solid;
  let rest = around(known.slice(count).map(({ box }) => box));
  for (; count > 0; count--) {
    const { box } = known[count - 1];
    if (sidesOf(box)[2] > WIDER * sidesOf(rest)[2]) break;
    rest = around([rest, box]);
  }
  return known.slice(0, count).map(({ mesh }) => mesh);
}

/** The shortest first. */
const sidesOf = ({ min, max }: Box3): number[] => max.map((end, axis) => end - min[axis]).sort((a, b) => a - b);

/** The box around boxes. */
export function around(boxes: readonly Box3[]): Box3 {
  const along = (pick: (a: number, b: number) => number, end: "min" | "max") =>
    [0, 1, 2].map((axis) => boxes.map((box) => box[end][axis]).reduce(pick)) as Point3;
  return { min: along((a, b) => Math.min(a, b), "min"), max: along((a, b) => Math.max(a, b), "max") };
}
