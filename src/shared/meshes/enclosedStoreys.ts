/*
 * Works out for each storey which outlines its walls and rooms enclose and which voids lie in
 * them, and stores this as `enclosed` where it differs from the floor slabs. The walls are cut
 * from the model first, then enclosedOn compares their outline with the plates, and last the
 * ground storey's result replaces the footprint area. An undefined result leaves the storey as it
 * was, while an empty list says that it encloses nothing.
 */
import { planOutline } from "../bim/analysis/outline";
import { coveredArea } from "../bim/geometry/coveredArea";
import { uncovered, unionRings } from "../bim/geometry/ringUnion";
import { groundOutlines } from "../bim/groundOutlines";
import { groundStoreyIndex } from "../bim/groundStorey";
import type { BimModel, Slab, Storey } from "../bim/model";
import { holesOf, isBalcony, outlineOf, roomPolygon, slabCovers } from "../bim/spaces";
import { type WallAxis, wallPolygon } from "../bim/walls/wallAxis";
import { pointInPolygon, polygonCentroid, type Ring } from "../geometry/polygon";
import { round } from "../geometry/vector";
import { isUnderEaves } from "./realRooms";
import { wallsFromSection } from "./sectionRooms";

/**
 * Tells what the walls enclose on each storey whose slabs end elsewhere: many programs let one plate carry the house and
 * the terrace round it, and lay others only between the walls.
 */
export function withEnclosedStoreys(bim: BimModel): BimModel {
  const walls = bim.storeys.map(({ index }) => wallsFromSection(bim, index));
  // Without walls on any storey, a bare one would get an empty list as if it were a plate under a
  // roof.
  const isWalled = walls.some(({ length }) => length > 0);
  const storeys = bim.storeys.map((storey, i) => {
    const enclosed = isWalled ? enclosedOn(bim, storey, walls[i]) : undefined;
    return enclosed ? { ...storey, enclosed } : storey;
  });
  const ground = storeys.find(({ index }) => index === groundStoreyIndex(bim));
  if (!ground?.enclosed?.length) return { ...bim, storeys };
  // Passes on outer rings only, so a void doesn't lessen the footprint. The lookup relies on a
  // storey's index being its place in the array.
  const outlines = groundOutlines(bim, (index) => storeys[index]?.enclosed?.map(([outline]) => outline));
  const footprintArea = round(coveredArea(outlines.map((ring) => [ring])), 1);
  return { ...bim, storeys, stats: { ...bim.stats, footprintArea } };
}

function enclosedOn(bim: BimModel, { index, elevation }: Storey, walls: readonly WallAxis[]): Storey["enclosed"] {
  const floors = bim.slabs.filter(({ storey, kind }) => storey === index && kind === "floor");
  const { slabRing, slabRings = slabRing ? [slabRing] : [] } = planOutline(walls, [], 0, []);
  const rooms = bim.spaces.filter((room) => room.storey === index && !isBalcony(room, bim.slabs));
  // The plate under a roof is a storey of its own in some files.
  const isBare = rooms.length === 0 && !bim.columns.some(({ storey }) => storey === index);
  if (slabRings.length === 0) return isBare ? [] : undefined;
  if (floors.length + rooms.length === 0) return undefined;
  const walled = unionRings([...slabRings, ...rooms.map(roomPolygon)]);
  const plates = floors.map(outlineOf);
  // Parts of plates beyond the walls count only under eaves; an open terrace drops out here.
  const eaves = uncovered(plates, walled)
    .map(([polygon]) => polygon)
    .filter((polygon) => isUnderEaves(bim, { polygon, centroid: polygonCentroid(polygon), elevation }));
  const outlines = unionRings([...walled, ...eaves]);
  // Looks both ways: for plates that reach past the outline, and for outline that no plate covers.
  if (uncovered(plates, outlines).length + uncovered(outlines, plates).length === 0) return undefined;
  // Without floor slabs the whole inside would come out as a void. Walls are taken off as well, or
  // the strip under a wall between two plates would count as open.
  const open = [
    ...(floors.length > 0 ? uncovered(outlines, [...plates, ...walls.map(wallPolygon)]) : []).map(([ring]) => ring),
    ...floors.flatMap(holesOf).filter((hole) => !floors.some((slab) => isFilledBy(slab, hole))),
  ];
  return outlines.map((outline) => [outline, ...open.filter((ring) => pointInPolygon(polygonCentroid(ring), outline))]);
}

function isFilledBy(slab: Slab, hole: Ring): boolean {
  // One point stands for the whole hole. A slab with a rectangular hole doesn't fill it itself,
  // but another slab lying across it does.
  const middle = polygonCentroid(hole);
  return slabCovers(slab, middle) && !holesOf(slab).some((own) => pointInPolygon(middle, own));
}
