import { convexHull } from "../../geometry/hull";
import { ccw, cleanRing, pointInPolygon, polygonArea, type Ring } from "../../geometry/polygon";
import type { Segment } from "../../geometry/segment";
import { Latest } from "../../latest";
import { type PlanarFace, type PlanFaces, polygonize } from "../geometry/planarFaces";
import { distToRing } from "../geometry/ringEdges";
import { wallMiddle } from "../walls/measures";
import { type WallAxis, wallPolygon } from "../walls/wallAxis";
import { wallComponents } from "../walls/wallComponents";
import { closedFootprint } from "./closedFootprint";
import { faceRing } from "./faceRing";
import { simplifyRing } from "./simplifyRing";

export interface PlanOutline {
  /** What the wall axes enclose; refs are positions in the list of walls. */
  faces: PlanarFace<number>[];
  exteriorRefs: Set<number>;
  footprintClosed: boolean;
  slabRing: Ring | null;
  slabRings?: Ring[];
  /** Whether gaps between walls were bridged anywhere, in one of several buildings too. */
  hasBridges: boolean;
}

interface Footprint {
  ring: Ring;
  /** On the wall axes. Otherwise gaps were bridged, and the ring runs along the outer wall faces. */
  closed: boolean;
}

/** Finds the outline that slabs and roof follow, for the whole plan and for each of several buildings. */
export function planOutline(
  axes: readonly WallAxis[],
  links: readonly Segment[],
  exteriorThickness: number,
  warnings: string[],
): PlanOutline {
  const network = facesOf(axes, links);
  const { footprint, exteriorRefs } = findFootprint(axes, network, warnings);
  const buildings = separateBuildings(axes, links);
  for (const { ring, closed } of buildings) {
    for (const wall of wallsAlong(ring, axes, closed ? 0.05 : 0.3)) exteriorRefs.add(wall);
  }
  const exterior = [...exteriorRefs].map((wall) => axes[wall]);
  const outline: PlanOutline = {
    faces: network.faces,
    exteriorRefs,
    footprintClosed: footprint?.closed ?? false,
    slabRing: footprint && toSlabRing(footprint, exterior, exteriorThickness),
    hasBridges: (buildings.length > 0 ? buildings : [footprint]).some((one) => one?.closed === false),
  };
  if (buildings.length > 0) {
    warnings.push(`${buildings.length} χωριστά κτίρια στην κάτοψη: η πλάκα και η στέγη ακολουθούν το καθένα χωριστά.`);
    outline.slabRings = buildings.map((building) => toSlabRing(building, exterior, exteriorThickness));
  }
  return outline;
}

/** The faces name walls only. */
function facesOf(axes: readonly WallAxis[], links: readonly Segment[]): PlanFaces<number> {
  const isWall = (ref: number) => ref < axes.length;
  const lines = [...axes.map(({ start, end }) => ({ a: start, b: end })), ...links];
  const { faces, outer, outerRefs } = polygonize(lines.map((line, ref) => ({ ...line, ref })));
  return {
    faces: faces.map((face) => ({ ...face, refs: face.refs.filter(isWall) })),
    outer,
    outerRefs: new Set([...outerRefs].filter(isWall)),
  };
}

const hullOf = (walls: readonly WallAxis[]): Ring => convexHull(walls.flatMap(wallPolygon));

/** The loop of the outer walls; where it is missing or far too small, the bridged outline; at worst the hull. */
function findFootprint(
  axes: readonly WallAxis[],
  { outer, outerRefs }: PlanFaces<number>,
  warnings: string[],
): { footprint: Footprint | null; exteriorRefs: Set<number> } {
  if (axes.length === 0) return { footprint: null, exteriorRefs: new Set() };
  const hull = hullOf(axes);
  const hullArea = polygonArea(hull);
  const loop = outer ? ccw(cleanRing(outer)) : [];
  const loopArea = polygonArea(loop);
  const closed = { footprint: { ring: loop, closed: true }, exteriorRefs: new Set(outerRefs) };
  if (loopArea >= Math.max(4, 0.55 * hullArea)) return closed;

  const bridged = bridgedOutline(axes) ?? [];
  const bridgedArea = polygonArea(bridged);
  if (bridgedArea >= 0.4 * hullArea && bridgedArea > 1.25 * loopArea) {
    warnings.push(
      "Το εξωτερικό περίγραμμα των τοίχων δεν κλείνει σε έναν βρόχο: η πλάκα και η στέγη ακολουθούν το περίγραμμα των τοίχων με γεφύρωση των κενών (έως ~3 m).",
    );
    return { footprint: { ring: bridged, closed: false }, exteriorRefs: new Set(wallsAlong(bridged, axes, 0.3)) };
  }
  if (loopArea >= 4) return closed;
  warnings.push("Το εξωτερικό περίγραμμα δεν κλείνει — χρήση κυρτού περιβλήματος για την πλάκα/στέγη.");
  return { footprint: { ring: hull, closed: false }, exteriorRefs: new Set(outerRefs) };
}

/** The closed footprints that were just found round the same walls: corrections of openings and rooms move none. */
export const knownOutlines = new Latest<Ring | null>(12);

const bridgedOutline = (walls: readonly WallAxis[]): Ring | null =>
  knownOutlines.find(JSON.stringify(walls.map(({ start, end, thickness }) => [start, end, thickness])), () =>
    closedFootprint(walls),
  );

/** The footprints of the plan's buildings when there are at least two; sheds are none. */
function separateBuildings(axes: readonly WallAxis[], links: readonly Segment[]): Footprint[] {
  const groups = wallComponents(axes, 0.3)
    .map((group) => group.map((wall) => axes[wall]))
    .filter((walls) => polygonArea(hullOf(walls)) >= 12);
  if (groups.length < 2) return [];
  const footprints = groups
    .map((walls) => buildingFootprint(walls, links))
    .filter((footprint) => footprint !== null)
    .filter(({ ring }) => polygonArea(ring) >= 10);
  // Rooms that stand free in a hall are no buildings.
  const apart = footprints.filter(
    ({ ring }) => !footprints.some((other) => other.ring !== ring && ring.every((p) => pointInPolygon(p, other.ring))),
  );
  return apart.length >= 2 ? apart : [];
}

function buildingFootprint(walls: readonly WallAxis[], links: readonly Segment[]): Footprint | null {
  const { outer } = facesOf(walls, links);
  const loop = outer ? ccw(cleanRing(outer)) : [];
  if (loop.length > 0 && polygonArea(loop) >= 0.55 * polygonArea(hullOf(walls))) return { ring: loop, closed: true };
  const bridged = bridgedOutline(walls);
  return bridged && { ring: bridged, closed: false };
}

/** Out to the outer wall faces, and as simple as it can be. */
const toSlabRing = ({ ring, closed }: Footprint, exterior: readonly WallAxis[], exteriorThickness: number): Ring =>
  closed ? faceRing(ring, exterior, exteriorThickness, "outside") : simplifyRing(ring);

function* wallsAlong(ring: Ring, axes: readonly WallAxis[], margin: number): Generator<number> {
  for (const [index, wall] of axes.entries()) {
    if (distToRing(wallMiddle(wall), ring) <= wall.thickness / 2 + margin) yield index;
  }
}
