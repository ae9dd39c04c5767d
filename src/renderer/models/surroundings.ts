import { type Box3, meshBounds } from "../../shared/geometry/triMesh";
import type { Point3 } from "../../shared/geometry/vector3";
import type { RawMesh } from "./rawMeshes";
import { slotFor } from "./slotNames";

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
/** How many times as long as the building land is, by its name or without one: shorter plates may be its terraces. */
const WIDER = { called: 1.1, unnamed: 1.4 };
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
  const largest = known.reduce((a, b) => (areaOf(b.box) > areaOf(a.box) ? b : a), known[0]);
  const up = thinnest(largest.box);
  const isPlate = ({ box, length }: Known) => thinnest(box) === up && sidesOf(box)[up] < STEEPEST * length;
  const [plates, others] = [known.filter(isPlate), known.filter((each) => !isPlate(each))];
  if (others.length === 0) return [];
  const gap = 0.002 * largest.length;
  const house = around(largestGroups(others, gap).map(({ box }) => box));
  const size = Math.max(...sidesOf(house).filter((_, axis) => axis !== up));
  const isLand = ({ mesh, length }: Known) => length > (isCalledLand(mesh) ? WIDER.called : WIDER.unnamed) * size;
  const land = new Set(plates.filter((plate) => isLand(plate) && isUnder(plate, others, up)));
  if (land.size === 0) return [];
  // With its floors and flat roofs, which are plates, too.
  const building = new Set(
    largestGroups(
      known.filter((each) => !land.has(each)),
      gap,
    ),
  );
  const triangles = [...building].reduce((sum, { mesh }) => sum + mesh.indices.length / 3, 0);
  return triangles < FEWEST ? [] : known.filter((each) => !building.has(each)).map(({ mesh }) => mesh);
}

const isCalledLand = ({ name, material = "" }: RawMesh): boolean => (slotFor(name) ?? slotFor(material)) === "ground";

function thinnest(box: Box3): number {
  const sides = sidesOf(box);
  return sides.indexOf(Math.min(...sides));
}

/** Of its largest side. */
function areaOf(box: Box3): number {
  const [, middle, longest] = sidesOf(box).sort((a, b) => a - b);
  return middle * longest;
}

/** Whether nearly all the rest stands on a plate. */
function isUnder({ box }: Known, others: readonly Known[], up: number): boolean {
  const middle = ({ min, max }: Box3) => (min[up] + max[up]) / 2;
  return others.filter((other) => middle(other.box) > middle(box)).length > 0.9 * others.length;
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
