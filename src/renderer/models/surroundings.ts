import { bimClassOf } from "../../shared/export/objNames";
import { type Box3, meshBounds } from "../../shared/geometry/triMesh";
import type { Point3 } from "../../shared/geometry/vector3";
import type { RawMesh } from "./rawMeshes";
import { joined, scatteredParts } from "./scatteredParts";
import { slotFor } from "./slotNames";
import { levelShares } from "./upAxis";

/** The groups that this application's own OBJ files have for what lies round the building, also an imported one. */
const NAMED = /^(site|ifcsite|ifcgeographicelement)_/i;

/** Its own GLB files have the names of the scene, as "neighbour:1" and "ground". */
const isNamedSite = ({ name }: RawMesh): boolean =>
  NAMED.test(name) || (/:|^(terrain|ground)$/.test(name) && NAMED.test(`${bimClassOf(name)}_`));

interface Placed {
  /** As they came, but for those that are both. */
  meshes: RawMesh[];
  /** What isn't the building itself. Its size would say nothing about the building's unit, storeys and middle. */
  site: Set<RawMesh>;
}

export function apartFromSite(all: readonly RawMesh[]): Placed {
  const site = new Set(all.filter(isNamedSite));
  const parts = partsOf(all.filter((mesh) => !site.has(mesh)));
  const outside = new Set(landAndTrees([...parts.values()].flat()));
  const meshes = all.flatMap((mesh) => {
    const within = parts.get(mesh)?.filter((part) => !outside.has(part)) ?? [];
    const beyond = parts.get(mesh)?.filter((part) => outside.has(part)) ?? [];
    if (beyond.length === 0) return [mesh];
    const land = within.length === 0 ? mesh : joined(beyond);
    site.add(land);
    return within.length === 0 ? [land] : [joined(within), land];
  });
  return site.size < meshes.length ? { meshes, site } : { meshes: [...all], site: new Set() };
}

/** A mesh that reaches over much of the model may be of things that stand all over the land. */
const WIDE = 1 / 4;
/** Each is compared with each. */
const MOST_PARTS = 4000;

function partsOf(meshes: readonly RawMesh[]): Map<RawMesh, RawMesh[]> {
  const known = meshes.map(knownOf);
  const up = upOf(known);
  const most = known.reduce((length, each) => Math.max(length, each.length), 0);
  const plates = new Set(known.filter((each) => isPlate(each, up)));
  // Without land there is nothing to tell apart.
  const wide = new Set(plates.size > 0 ? without(known, plates).filter(({ length }) => length > WIDE * most) : []);
  const parts = ({ mesh }: Known) => scatteredParts(mesh, up, MOST_PARTS / wide.size);
  return new Map(known.map((each) => [each.mesh, wide.has(each) ? parts(each) : [each.mesh]]));
}

interface Known {
  mesh: RawMesh;
  box: Box3;
  /** Its longest side. */
  length: number;
}

/** Share of its length that land may rise. */
const STEEPEST = 0.25;
/** How many times as wide as the building land is, by its name or without one: smaller plates may be its terraces. */
const WIDER = { called: 1.1, unnamed: 1.4 };
/** Triangles that a building has; a few boxes are none on its land. */
const FEWEST = 50;

/**
 * Many programs lay a house on a plate, under any name, and set trees, neighbours and a fence on it. Nothing here for a
 * model without such land.
 */
function landAndTrees(meshes: readonly RawMesh[]): RawMesh[] {
  if (meshes.length === 0) return [];
  const known = meshes.map(knownOf);
  const up = upOf(known);
  const gap = 0.002 * largest(known).length;
  const plates = new Set(known.filter((each) => isPlate(each, up)));
  const low = lowest(plates, without(known, plates), up);
  const widest = Math.max(0, ...[...low].map(({ box }) => levelArea(box, up)));
  // A fence in one piece has the whole house in its box, and would be one group with it.
  const wide = known.filter((each) => !low.has(each) && levelArea(each.box, up) > widest / 2);
  const standing = [...groupsOf(without(known, new Set([...low, ...wide])), gap), ...wide.map((each) => [each])].map(
    (group) => ({ group, box: boxOf(group), weight: weightOf(group) }),
  );
  const fences = new Set(
    standing.filter((fence) => standing.some((house) => isRound(fence, house, up))).flatMap(({ group }) => group),
  );
  const house = largestOf(groupsOf(without(known, new Set([...low, ...fences])), gap));
  if (house.length === 0) return [];
  const footprint = levelArea(boxOf(house), up);
  const isLand = ({ mesh, box }: Known) =>
    levelArea(box, up) > (isCalledLand(mesh) ? WIDER.called : WIDER.unnamed) ** 2 * footprint;
  const land = [...low].filter(isLand);
  if (land.length === 0) return [];
  // With its floors, which are plates, too.
  const building = new Set(largestOf(groupsOf(without(known, new Set([...land, ...fences])), gap)));
  const triangles = [...building].reduce((sum, { mesh }) => sum + mesh.indices.length / 3, 0);
  return triangles < FEWEST ? [] : without(known, building).map(({ mesh }) => mesh);
}

function knownOf(mesh: RawMesh): Known {
  const box = meshBounds(mesh)!;
  return { mesh, box, length: Math.max(...sidesOf(box)) };
}

const largest = (all: readonly Known[]): Known => all.reduce((a, b) => (areaOf(b.box) > areaOf(a.box) ? b : a));

/** Land is level, and most models with some are wider than high. */
const upOf = (all: readonly Known[]): number => (all.length === 0 ? 2 : thinnest(largest(all).box));

const without = (all: readonly Known[], some: ReadonlySet<Known>): Known[] => all.filter((each) => !some.has(each));

const isCalledLand = ({ name, material = "" }: RawMesh): boolean => (slotFor(name) ?? slotFor(material)) === "ground";

function thinnest(box: Box3): number {
  const sides = sidesOf(box);
  return sides.indexOf(Math.min(...sides));
}

const levelArea = (box: Box3, up: number): number =>
  sidesOf(box).reduce((area, side, axis) => (axis === up ? area : area * side), 1);

/** Of its largest side. */
function areaOf(box: Box3): number {
  const [, middle, longest] = sidesOf(box).sort((a, b) => a - b);
  return middle * longest;
}

/** Thin and level. The walls of a long flat, in one mesh, are thin as well, but upright. */
function isPlate({ mesh, box, length }: Known, up: number): boolean {
  if (thinnest(box) !== up || sidesOf(box)[up] >= STEEPEST * length) return false;
  const { x, y, z } = levelShares([mesh]);
  return [x, y, z][up] >= 0.5 * (x + y + z);
}

const middleOf = ({ box: { min, max } }: Known, up: number): number => (min[up] + max[up]) / 2;

/** The plates on which nearly all the rest stands. */
function lowest(plates: ReadonlySet<Known>, others: readonly Known[], up: number): Set<Known> {
  const middles = others.map((each) => middleOf(each, up)).sort((a, b) => a - b);
  const foot = middles[Math.floor(middles.length / 10)] ?? Number.NEGATIVE_INFINITY;
  return new Set([...plates].filter((plate) => middleOf(plate, up) < foot));
}

/** How much there is of a group. */
const weightOf = (group: readonly Known[]): number => Math.max(...sidesOf(boxOf(group))) * Math.sqrt(group.length);

/** The meshes that stand together and make the most of it; a second house nearly as large counts, too. */
function largestOf(groups: readonly Known[][]): Known[] {
  const weights = groups.map(weightOf);
  const most = weights.reduce((a, b) => Math.max(a, b), 0);
  return groups.filter((_, i) => weights[i] > most / 2).flat();
}

/** Meshes that stand together. */
interface Standing {
  box: Box3;
  weight: number;
}

/** Whether something runs round a house as a fence does: it is lower. A tree in a courtyard is no house. */
function isRound({ box: { min, max }, weight }: Standing, house: Standing, up: number): boolean {
  const within = house.box;
  for (let axis = 0; axis < 3; axis++) {
    if (axis !== up && !(min[axis] < within.min[axis] && max[axis] > within.max[axis])) return false;
  }
  return within.max[up] - within.min[up] > 1.4 * (max[up] - min[up]) && house.weight > weight / 6;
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

const boxOf = (group: readonly Known[]): Box3 => around(group.map(({ box }) => box));

/** The box around boxes. */
export function around(boxes: readonly Box3[]): Box3 {
  const along = (pick: (a: number, b: number) => number, end: "min" | "max") =>
    [0, 1, 2].map((axis) => boxes.map((box) => box[end][axis]).reduce(pick)) as Point3;
  return { min: along((a, b) => Math.min(a, b), "min"), max: along((a, b) => Math.max(a, b), "max") };
}
