import { CylinderGeometry } from "three";
import { offsetPolygon } from "../../../shared/bim/geometry/offsetPolygon";
import { groundStoreyIndex } from "../../../shared/bim/groundStorey";
import type { BimModel, Wall } from "../../../shared/bim/model";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { wallStretches } from "../../../shared/bim/outside/wallStretches";
import type { BuildParams } from "../../../shared/bim/params";
import { pitchTangent } from "../../../shared/bim/roof/buildRoof";
import { groundHeight } from "../../../shared/bim/terrainHeight";
import { isEaves } from "../kit/gableWall";
import { plainMaterial } from "../kit/plainMaterial";
import { box, extrude, solid, upright } from "../kit/solids";
import type { SceneBuild } from "../kit/types";
import { type Edge, edgesOf, isOnFacade, pointOn, type Stretch, solidEdge, stretchesBetween } from "./edges";
import { SURROUND } from "./openingParts";
import { detailSettings } from "./settings";

const GUTTER = plainMaterial("Υδρορροή", "#8c8f94", 0.45, { metalness: 0.8 });
const PLINTH = 0.6;
const CORNICE = 0.28;
/** Metres that a cornice runs on beyond its wall, to meet the next one. */
const CORNICE_END = 0.12;
const MARBLE = plainMaterial("Μαρμάρινο περιθώριο", "#e9e6df", 0.5);

/** Gutters under the eaves, and the cornice and plinth of classical styles. */
export function addRoofAndFacadeDetails(build: SceneBuild): void {
  const { level, gutters, cornice } = detailSettings(build.setup);
  if (level === "basic") return;
  if (gutters) addGutters(build);
  if (cornice) addCornice(build);
}

function addGutters({ bim, params, pool, root, geometries }: SceneBuild): void {
  const { roof, slabs } = bim;
  if (!roof || roof.type === "flat") return;
  const hasHouse = slabs.some(({ kind }) => kind === "roof");
  const material = pool.outdoors(GUTTER);
  const z = roof.elevation - 0.12;
  const { overhang } = params.roof;
  const storeys = bim.storeys.map(({ index }) => index);
  for (const { footprint } of roof.parts ?? [roof]) {
    const [inner, outer] = [0.02, 0.14].map((distance) => offsetPolygon(footprint, distance));
    let hasPipe = false;
    for (const [i, edge] of edgesOf(footprint).entries()) {
      if (edge.length < 0.3 || !isEaves(edge.start, edge.end, roof)) {
        hasPipe = false;
        continue;
      }
      // Gutters meet in mitres.
      const next = (i + 1) % footprint.length;
      const channel = [inner[i], inner[next], outer[next], outer[i]];
      root.add(extrude(channel, 0.1, material, z - 0.05, geometries, "gutter"));
      // One pipe serves two gutters that meet.
      if (hasPipe) {
        hasPipe = false;
        continue;
      }
      // Down the wall, near a corner of the house and beside its doors and windows; under a porch there is none.
      const fromCorner = Math.min(edge.length / 2, overhang + 0.25);
      const at = [fromCorner, edge.length - fromCorner]
        .map((along) => pointOn(edge, along, 0.06 - overhang))
        .find((p) => !hasHouse || isOnFacade(p, storeys, bim));
      if (!at) continue;
      hasPipe = true;
      const foot = groundHeight(bim, at) + 0.05;
      const height = Math.max(0.5, z - 0.05 - foot);
      const pipe = upright(solid(new CylinderGeometry(0.04, 0.04, height, 10), material, geometries, "downpipe"));
      pipe.position.set(...at, foot + height / 2);
      root.add(pipe);
    }
  }
}

function addCornice({ bim, params, pool, root, geometries }: SceneBuild): void {
  const marble = pool.outdoors(MARBLE);
  const ground = groundStoreyIndex(bim);
  for (const wall of bim.walls) {
    if (!wall.isExterior || wall.kind) continue;
    const edge = solidEdge(wall, bim);
    const { length, angle } = edge;
    const inRooms = stretchesInRooms(wall, edge, bim);
    const z = corniceHeight(wall, bim, params);
    for (const [from, to] of stretchesBetween(inRooms, length + 2 * CORNICE_END)) {
      const band = pointOn(edge, (from + to) / 2 - CORNICE_END, wall.thickness / 2 + 0.06);
      root.add(box(to - from, 0.12, CORNICE, ...band, z, marble, geometries, angle, "cornice"));
    }
    if (wall.storey !== ground) continue;
    // Under a raised floor it ends below the doors.
    const raised = -(bim.groundLevel ?? 0);
    const [height, gaps] = raised > 0 ? [raised, inRooms] : [PLINTH, [...inRooms, ...lowOpenings(wall, bim)]];
    for (const [from, to] of stretchesBetween(gaps, length + 0.08)) {
      const foot = pointOn(edge, (from + to) / 2 - 0.04, wall.thickness / 2 + 0.02);
      const z = wall.elevation - raised + height / 2;
      root.add(box(to - from, 0.04, height, ...foot, z, marble, geometries, angle, "plinth"));
    }
  }
}

/** Where the outer side of a wall runs on along a room, as beyond a porch; distances from the start of its solid. */
function stretchesInRooms(wall: Wall, { length }: Edge, bim: BimModel): Stretch[] {
  const { startExt } = wall;
  const last = length - startExt;
  return wallStretches(wall, bim, -startExt, last)
    .filter(({ course }) => course === "between" || course === "turned")
    .map(({ from, to }) => [from + startExt, to === last ? Infinity : to + startExt + CORNICE_END]);
}

/** Before the slab, or right under the slope that passes through the slab's upper edge. */
function corniceHeight({ elevation, height }: Wall, { roof }: BimModel, { slabThickness, roof: shape }: BuildParams) {
  const top = elevation + height;
  if (!roof || roof.type === "flat" || top + slabThickness < roof.elevation) return top + slabThickness / 2;
  return top + slabThickness - 0.13 * pitchTangent(shape.pitchDeg) - CORNICE / 2;
}

/** Where doors and low windows interrupt the plinth, with their surrounds; distances from its start. */
function lowOpenings({ id, startExt }: Wall, bim: BimModel): Stretch[] {
  const openings = modelIndex(bim).openingsOfWall.get(id) ?? [];
  return openings
    .filter(({ sill }) => sill < PLINTH)
    .map(({ offset, width }) => {
      const start = startExt + 0.04 + offset;
      return [start - SURROUND, start + width + SURROUND];
    });
}
