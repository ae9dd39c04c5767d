import { type Box3, meshBounds } from "../../shared/geometry/triMesh";
import type { Point3 } from "../../shared/geometry/vector3";
import type { RawMesh } from "./rawMeshes";

/** The groups that this application's own OBJ files have for what lies round the building, also an imported one. */
const NAMED = /^(site|ifcsite|ifcgeographicelement)_/i;

/** What isn't the building itself. Its size would say nothing about the building's unit, storeys and middle. */
export function surroundingsIn(meshes: readonly RawMesh[]): Set<RawMesh> {
  const site = new Set(meshes.filter(({ name }) => NAMED.test(name)));
  const others = meshes.filter((mesh) => !site.has(mesh));
  for (const mesh of landAndTrees(others)) site.add(mesh);
  return site.size < meshes.length ? site : new Set();
}

interface Known {
  mesh: RawMesh;
  box: Box3;
  /** Its longest side. */
  length: number;
}

/** Share of its length that land may rise. */
const STEEPEST = 0.25;
/** How many times as long as the building land is: less doesn't matter. */
const WIDER = 3;
/** Triangles that a building has; a few boxes are none on its land. */
const FEWEST = 50;

/**
 * Many programs lay a house on a plate, under any name, and set trees and neighbours on it. Nothing here for a model
 * without such land.
 */
function landAndTrees(meshes: readonly RawMesh[]): RawMesh[] {
  const known = meshes.map((mesh): Known => {
    const box = meshBounds(mesh)!;
    return { mesh, box, length: Math.max(...sidesOf(box)) };
  });
  const longest = known.reduce((most, { length }) => Math.max(most, length), 0);
  const isLand = ({ box, length }: Known) => length > longest / 2 && Math.min(...sidesOf(box)) < STEEPEST * length;
  const [land, others] = [known.filter(isLand), known.filter((each) => !isLand(each))];
  if (land.length === 0 || others.length === 0 || !isUnder(land, others)) return [];
  const building = largestGroups(others, 0.002 * longest);
  const triangles = building.reduce((sum, { mesh }) => sum + mesh.indices.length / 3, 0);
  const size = Math.max(...sidesOf(around(building.map(({ box }) => box))));
  if (triangles < FEWEST || longest < WIDER * size) return [];
  const own = new Set(building);
  return known.filter((each) => !own.has(each)).map(({ mesh }) => mesh);
}

/** Whether plates lie flat one on the other and nearly all the rest on one side of them, whichever way is up. */
function isUnder(plates: readonly Known[], others: readonly Known[]): boolean {
  const axes = plates.map(({ box }) => {
    const sides = sidesOf(box);
    return sides.indexOf(Math.min(...sides));
  });
  const [axis] = axes;
  if (axes.some((other) => other !== axis)) return false;
  const middle = ({ min, max }: Box3) => (min[axis] + max[axis]) / 2;
  return plates.every(({ box }) => {
    const above = others.filter((other) => middle(other.box) > middle(box)).length / others.length;
    return above > 0.9 || above < 0.1;
  });
}

/** The meshes that stand together and make the most of it; a second house nearly as large counts, too. */
function largestGroups(meshes: readonly Known[], gap: number): Known[] {
  const groups = groupsOf(meshes, gap).map((group) => {
    const length = Math.max(...sidesOf(around(group.map(({ box }) => box))));
    return { group, weight: length * Math.sqrt(group.length) };
  });
  const most = groups.reduce((best, { weight }) => Math.max(best, weight), 0);
  return groups.filter(({ weight }) => weight > most / 2).flatMap(({ group }) => group);
}

/** Meshes whose boxes touch, or nearly so. */
function groupsOf(meshes: readonly Known[], gap: number): Known[][] {
  const waiting = new Set(meshes);
  const groups: Known[][] = [];
  for (const first of meshes) {
    if (!waiting.delete(first)) continue;
    const group = [first];
    // A loop over a list sees what is added to it.
    for (const { box } of group) {
      for (const other of waiting) {
        if (!touches(box, other.box, gap)) continue;
        waiting.delete(other);
        group.push(other);
      }
    }
    groups.push(group);
  }
  return groups;
}

/** Axis by axis, without a list: it is asked for every pair. */
const touches = (a: Box3, b: Box3, gap: number): boolean =>
  a.min[0] <= b.max[0] + gap &&
  b.min[0] <= a.max[0] + gap &&
  a.min[1] <= b.max[1] + gap &&
  b.min[1] <= a.max[1] + gap &&
  a.min[2] <= b.max[2] + gap &&
  b.min[2] <= a.max[2] + gap;

const sidesOf = ({ min, max }: Box3): number[] => max.map((end, axis) => end - min[axis]);

/** The box around boxes. */
export function around(boxes: readonly Box3[]): Box3 {
  const along = (pick: (a: number, b: number) => number, end: "min" | "max") =>
    [0, 1, 2].map((axis) => boxes.map((box) => box[end][axis]).reduce(pick)) as Point3;
  return { min: along((a, b) => Math.min(a, b), "min"), max: along((a, b) => Math.max(a, b), "max") };
}
