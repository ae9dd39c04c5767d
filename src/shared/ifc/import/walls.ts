import { distToRing } from "../../bim/geometry/ringEdges";
import type { Opening, Wall } from "../../bim/model";
import { convexHull, orientedBBox } from "../../geometry/hull";
import { cleanRing, polygonArea } from "../../geometry/polygon";
import { hasTriangles, ownVolume, type TriMesh } from "../../geometry/triMesh";
import { add, dist, dot, mul, norm, type Point, round, sub } from "../../geometry/vector";
import type { StepEntity, StepModel } from "../step/stepModel";
import { FENCE, PLINTH } from "../write/walls";
import { cutOpenings, solidsOfOpenings } from "./cutOpenings";
import { pushMesh } from "./importedMeshes";
import { cutMesh, type Prism, prismAround, prismOf, volumeOf, WHOLE } from "./outlines";
import { type IfcSource, storeyOf } from "./source";

const WALLS = ["IFCWALL", "IFCWALLSTANDARDCASE", "IFCWALLELEMENTEDCASE"];
const DOORS = ["IFCDOOR", "IFCDOORSTANDARDCASE"];
const WINDOWS = ["IFCWINDOW", "IFCWINDOWSTANDARDCASE"];

/** Metres: thinner walls are partitions. */
const PARTITION = 0.14;

export interface WallImport {
  /** Straight walls, on their axes. Heights are still the file's. */
  walls: Wall[];
  openings: Opening[];
  /** Doors and windows in them. */
  fillers: Set<number>;
  /** How many became meshes, and how many of these because a roof cuts them. */
  asMesh: number;
  clipped: number;
  /** Openings cut out of meshes. */
  voidsCut: number;
}

export function importWalls(source: IfcSource): WallImport {
  const found: WallImport = { walls: [], openings: [], fillers: new Set(), asMesh: 0, clipped: 0, voidsCut: 0 };
  for (const e of source.m.ofTypes(WALLS)) {
    source.step();
    importWall(source, e, found);
  }
  markExterior(source, found.walls);
  return found;
}

function importWall(source: IfcSource, e: StepEntity, found: WallImport): void {
  const { prism, mesh, clipped } = shapeOf(source, e);
  const storey = storeyOf(source, e, prism?.zMin ?? 0);
  const axis = prism && !clipped ? axisFromPolygon(prism.ring) : null;
  if (prism && axis) {
    const { wall, openings } = wallOn(source, e, prism, axis, storey);
    if (!mesh || fills(mesh, prism, wall, openings)) {
      source.reach.addAll([axis.start, axis.end]);
      addWall(found, wall, openings);
      return;
    }
  }
  const whole = mesh ?? source.geometry.productMesh(e).mesh;
  if (!whole) return;
  found.asMesh++;
  if (clipped) found.clipped++;
  const { mesh: left, cut } = cutOpenings(whole, solidsOfOpenings(source, e), source.csg);
  found.voidsCut += cut;
  const slot = source.relations.isExternal.get(e.id) === false ? "interiorWall" : "exteriorWall";
  pushMesh(source, { product: e, mesh: left, storey, slot });
}

function addWall(found: WallImport, wall: Wall, openings: readonly OpeningDraft[]): void {
  // Parapets are known by their ids: they belong to no storey's masonry.
  const id = `${wall.kind === "parapet" ? "P" : ""}W${wall.storey}-${found.walls.length}`;
  for (const { filler, ...opening } of openings) {
    wall.openings.push(`O${found.openings.length}`);
    found.openings.push({ ...opening, id: `O${found.openings.length}`, wallId: id });
    if (filler) found.fillers.add(filler.id);
  }
  found.walls.push({ ...wall, id });
}

/**
 * Whether a wall that the file gives as faces is a straight one: gables and niches aren't. Its openings may be cut out
 * of the faces already.
 */
function fills(mesh: TriMesh, prism: Prism, { thickness }: Wall, openings: readonly OpeningDraft[]): boolean {
  const open = openings.reduce((sum, { width, height }) => sum + width * height * thickness, 0);
  const volume = Math.abs(ownVolume(mesh));
  return volume > WHOLE * (volumeOf(prism) - open) && volume < (2 - WHOLE) * volumeOf(prism);
}

/** The prism that a wall fills or stands in. One that is cut aslope keeps its mesh. */
function shapeOf(source: IfcSource, e: StepEntity): { prism?: Prism; mesh?: TriMesh; clipped?: boolean } {
  const { geometry } = source;
  const footprints = geometry.productFootprints(e);
  if (footprints?.polys.length !== 1 || footprints.polys[0].outer.length < 3) {
    const { mesh } = geometry.productMesh(e);
    return { mesh, prism: mesh && prismAround(mesh) };
  }
  const cut = cutMesh(source, e, footprints);
  // Some programs draw all walls too high and cut them level.
  if (cut) return { mesh: cut, prism: prismOf(cut), clipped: !prismOf(cut) };
  return { prism: { ring: footprints.polys[0].outer, zMin: footprints.zMin, zMax: footprints.zMax } };
}

export interface WallAxis {
  start: Point;
  end: Point;
  thickness: number;
}

/** The axis of a footprint that is almost a rectangle; null for other shapes. */
export function axisFromPolygon(outer: readonly Point[]): WallAxis | null {
  const ring = cleanRing(outer);
  if (ring.length < 3) return null;
  const { corners, width, height } = orientedBBox(ring);
  const [short, long] = width < height ? [width, height] : [height, width];
  if (width * height <= 1e-6 || Math.abs(polygonArea(ring)) < 0.82 * width * height) return null;
  if (short > 1.2 || long < 0.08) return null;
  const [c0, c1, c2, c3] = corners;
  const middle = (a: Point, b: Point) => mul(add(a, b), 0.5);
  return dist(c0, c1) >= dist(c1, c2)
    ? { start: middle(c0, c3), end: middle(c1, c2), thickness: short }
    : { start: middle(c0, c1), end: middle(c2, c3), thickness: short };
}

const rounded = ([x, y]: Point): Point => [round(x, 3), round(y, 3)];

/** An opening before it has a number, with the door or window in it. */
type OpeningDraft = Omit<Opening, "id" | "wallId"> & { filler?: StepEntity };

function wallOn(
  { m, relations, geometry }: IfcSource,
  e: StepEntity,
  { zMin, zMax }: Prism,
  { start, end, thickness }: WallAxis,
  storey: number,
): { wall: Wall; openings: OpeningDraft[] } {
  const height = Math.max(0.1, zMax - zMin);
  const openings: OpeningDraft[] = [];
  for (const element of relations.openings.get(e.id) ?? []) {
    const filler = relations.filler.get(element.id);
    const opening = openingIn({ start, end, zMin, height }, geometry.productMesh(element).mesh, filler?.type);
    if (opening) openings.push({ ...opening, sourceIds: filler ? [element.id, filler.id] : [element.id], filler });
  }
  const wall: Wall = {
    id: "",
    storey,
    start: rounded(start),
    end: rounded(end),
    thickness: round(thickness, 3),
    height: round(height, 3),
    elevation: round(zMin, 3),
    isExterior: true,
    isPartition: thickness < PARTITION,
    startExt: 0,
    endExt: 0,
    openings: [],
    sourceIds: [e.id],
    ...kindOf(m, e),
  };
  return { wall, openings };
}

function kindOf(m: StepModel, wall: StepEntity): Partial<Pick<Wall, "kind" | "storey">> {
  const type = m.argEnum(wall, 8);
  if (type === "PARAPET") return { kind: "parapet" };
  const own = type === "USERDEFINED" ? m.argStr(wall, 4).toUpperCase() : "";
  if (own === PLINTH) return { kind: "plinth", storey: -1 };
  return own === FENCE ? { kind: "fence" } : {};
}

/** Metres. */
const NARROWEST = 0.15;
/** An opening that begins lower begins on the floor. */
const THRESHOLD = 0.15;

function openingIn(
  { start, end, zMin, height: wallHeight }: { start: Point; end: Point; zMin: number; height: number },
  mesh: TriMesh | undefined,
  filler: string | undefined,
): Omit<OpeningDraft, "sourceIds"> | null {
  if (!hasTriangles(mesh)) return null;
  const direction = norm(sub(end, start));
  const length = dist(start, end);
  const [from, to] = rangeOf(mesh, ([x, y]) => dot(sub([x, y], start), direction));
  const [bottom, top] = rangeOf(mesh, ([, , z]) => z - zMin);
  const width = to - from;
  if (width <= NARROWEST || width > length + 0.05) return null;
  const sill = Math.max(0, bottom);
  const height = Math.max(0.2, Math.min(top, wallHeight) - sill);
  const isDoor = filler && DOORS.includes(filler);
  const isWindow = filler && WINDOWS.includes(filler);
  const door = isDoor || (!isWindow && sill < THRESHOLD && height > 1.6);
  // Some walls begin below their floor; a door in them doesn't.
  const onBase = door && sill < THRESHOLD;
  return {
    kind: door ? "door" : "window",
    offset: round(Math.max(0, Math.min(length - width, from)), 3),
    width: round(width, 3),
    sill: onBase ? 0 : round(sill, 3),
    height: round(onBase ? sill + height : height, 3),
    center: rounded(add(start, mul(direction, from + width / 2))),
  };
}

function rangeOf({ positions }: TriMesh, measure: (p: [number, number, number]) => number): [number, number] {
  let [least, most] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (let i = 0; i + 2 < positions.length; i += 3) {
    const value = measure([positions[i], positions[i + 1], positions[i + 2]]);
    least = Math.min(least, value);
    most = Math.max(most, value);
  }
  return [least, most];
}

/** Where the file doesn't say, the walls along the hull of a storey are the outer ones. */
function markExterior({ relations }: IfcSource, walls: readonly Wall[]): void {
  for (const storey of new Set(walls.map((wall) => wall.storey))) {
    const own = walls.filter((wall) => wall.storey === storey);
    const hull = convexHull(own.flatMap(({ start, end }) => [start, end]));
    for (const wall of own) {
      const middle = mul(add(wall.start, wall.end), 0.5);
      const outside = hull.length < 3 || distToRing(middle, hull) < Math.max(0.6, wall.thickness);
      wall.isExterior = relations.isExternal.get(wall.sourceIds[0]) ?? outside;
    }
  }
}
