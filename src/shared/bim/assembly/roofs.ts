import { type BBox, bboxOfPoints } from "../../geometry/box";
import { orientedBBox } from "../../geometry/hull";
import { ccw, pointInPolygon, polygonArea, type Ring } from "../../geometry/polygon";
import { round } from "../../geometry/vector";
import { add3, mul3, sub3 } from "../../geometry/vector3";
import { edgeWalls } from "../analysis/faceRing";
import type { Point3, Roof, Slab, Wall } from "../model";
import type { BuildParams, RoofParams } from "../params";
import { buildRoof, pitchTangent } from "../roof/buildRoof";
import { buildWingedRoof } from "../roof/buildWingedRoof";
import type { Elements } from "./elements";
import { outlines } from "./outlines";
import { eavesOffset, type StoreyPlan } from "./storeys";
import { wallRecord } from "./wallRecord";

export const topOf = ({ storey }: StoreyPlan): number => round(storey.elevation + storey.height);

/**
 * Closes the top storey with slabs, parapets and a roof. Without an outline there is nothing to lay them on. Slopes run on
 * over courts.
 */
export function addRoof(
  elements: Elements,
  top: StoreyPlan,
  courts: readonly Ring[],
  params: BuildParams,
): Roof | null {
  if (!top.plan.slabRing) return null;
  const eaves = eavesOffset(params);
  // The slab lies on the outer walls, right under the eaves.
  const raised = eaves > 0.02 ? eaves : 0;
  if (raised > 0) raiseOuterWalls(elements.walls, top, raised);
  const open = params.roof.type === "flat" ? courts : [];
  elements.slabs.push(...roofSlabs(top, open, params, round(topOf(top) + raised + Math.min(0, eaves))));
  if (params.roof.type !== "flat") return pitchedRoof(top, params.roof, eaves);
  elements.walls.push(...roofParapets(top, open, params.roof.parapet));
  return flatRoof(top, params.slabThickness);
}

function roofSlabs(
  top: StoreyPlan,
  courts: readonly Ring[],
  { roof, slabThickness }: BuildParams,
  elevation: number,
): Slab[] {
  const id = roof.type === "flat" ? "SL-ROOF" : "SL-TOP";
  return outlines(top.plan).map((ring, k) => ({
    id: k > 0 ? `${id}-${k}` : id,
    storey: top.storey.index + 1,
    polygon: [ring, ...courts.filter((court) => court.every((p) => pointInPolygon(p, ring)))],
    thickness: slabThickness,
    elevation,
    kind: "roof",
  }));
}

function roofParapets(top: StoreyPlan, courts: readonly Ring[], height: number): Wall[] {
  if (!(height > 0.05)) return [];
  const { axes, exteriorRefs } = top.plan;
  const below = [...exteriorRefs].map((wall) => axes[wall]);
  const rims = [
    ...outlines(top.plan).flatMap((ring) => edgeWalls(ring, below, THICKEST_PARAPET)),
    // Round a court the roof lies on the other side.
    ...courts.flatMap((court) => edgeWalls(ccw(court).toReversed(), axes, THICKEST_PARAPET)),
  ];
  return rims.map((axis, i) =>
    wallRecord(axis, {
      id: `PW-${i}`,
      storey: top.storey.index + 1,
      height: round(height, 3),
      elevation: topOf(top),
      isExterior: true,
      isPartition: false,
    }),
  );
}

/** Metres. */
const THICKEST_PARAPET = 0.3;

/** Up to the slab under high eaves. */
function raiseOuterWalls(walls: Wall[], { storey }: StoreyPlan, eaves: number): void {
  for (const wall of walls) {
    if (wall.storey === storey.index && wall.isExterior && !wall.kind) wall.height = round(wall.height + eaves, 3);
  }
}

const flatRoof = (top: StoreyPlan, slabThickness: number): Roof | null =>
  mergeRoofs(outlines(top.plan).map((ring) => buildRoof(ring, "flat", topOf(top) + slabThickness, 0, 0)));

function pitchedRoof(top: StoreyPlan, roof: RoofParams, eaves: number): Roof | null {
  const { type, pitchDeg, overhang, ridges, ridgeAlong = "long" } = roof;
  // The slopes pass through the edge of the slab, raised by `eaves`, and run on down over the overhang.
  const elevation = topOf(top) - overhang * pitchTangent(pitchDeg) + eaves;
  const over = ({ ring, ridge }: Strip) => buildRoof(ring, type, elevation, pitchDeg, overhang, ridge);
  const roofs = outlines(top.plan).flatMap((ring) =>
    ridges?.cuts.length
      ? roofStrips(ring, ridges).map((strip) => endAtCuts(over(strip), strip))
      : (buildWingedRoof(ring, type, elevation, pitchDeg, overhang) ??
        over({ ring: straightened(ring), ridge: ridgeAlong })),
  );
  return mergeRoofs(roofs);
}

/** The eaves of a plain house run straight past its small steps and recesses. */
const straightened = (ring: Ring): Ring => (ring.length === 4 ? ring : orientedBBox(ring).corners);

interface Strip {
  ring: Ring;
  ridge: "long" | "short";
}

interface CutStrip extends Strip {
  /** The coordinate that the cuts divide, and where the strip ends; infinite at the edge of the house. */
  across: 0 | 1;
  between: [from: number, to: number];
}

/** Where the user cuts the roof, each strip gets a ridge of its own along the same axis. */
function roofStrips(ring: Ring, { axis, cuts }: NonNullable<RoofParams["ridges"]>): CutStrip[] {
  const box = bboxOfPoints(ring);
  if (!box) return [];
  const alongX = axis === "x";
  const [low, high] = alongX ? [box.minY, box.maxY] : [box.minX, box.maxX];
  const length = alongX ? box.maxX - box.minX : box.maxY - box.minY;
  const fractions = cuts.filter((fraction) => fraction > 0.1 && fraction < 0.9).sort((a, b) => a - b);
  const lines = [low, ...fractions.map((fraction) => low + fraction * (high - low)), high];
  return lines.slice(1).map((to, i) => {
    const from = lines[i];
    const strip = alongX ? { ...box, minY: from, maxY: to } : { ...box, minX: from, maxX: to };
    return {
      ring: rectangle(strip),
      ridge: length >= to - from ? "long" : "short",
      across: alongX ? 1 : 0,
      between: [i === 0 ? -Infinity : from, to === high ? Infinity : to],
    };
  });
}

/** Two slopes meet over their cut: without an end there, each would run on under the other, through the ceiling. */
function endAtCuts(roof: Roof, { across, between: [from, to] }: CutStrip): Roof {
  const faces = roof.faces.map((face) => {
    // Gables are drawn between the walls below.
    const isUpright = Math.abs(polygonArea(face.map(([x, y]) => [x, y]))) < 1e-6;
    return isUpright ? face : upTo(upTo(face, across, from, 1), across, to, -1);
  });
  return { ...roof, faces };
}

/** The part of a face beyond a limit of one coordinate, or before it. */
function upTo(face: Point3[], axis: 0 | 1, limit: number, direction: 1 | -1): Point3[] {
  const depth = (p: Point3) => direction * (p[axis] - limit);
  return face.flatMap((p, i) => {
    const next = face[(i + 1) % face.length];
    const [own, other] = [depth(p), depth(next)];
    const kept = own >= 0 ? [p] : [];
    return own * other < 0 ? [...kept, add3(p, mul3(sub3(next, p), own / (own - other)))] : kept;
  });
}

const rectangle = ({ minX, minY, maxX, maxY }: BBox): Ring => [
  [minX, minY],
  [maxX, minY],
  [maxX, maxY],
  [minX, maxY],
];

function mergeRoofs(roofs: readonly Roof[]): Roof | null {
  if (roofs.length <= 1) return roofs[0] ?? null;
  const area = ({ footprint }: Roof) => Math.abs(polygonArea(footprint));
  const largest = roofs.reduce((best, roof) => (area(roof) > area(best) ? roof : best));
  return {
    ...largest,
    faces: roofs.flatMap((roof) => roof.faces),
    ridgeHeight: Math.max(...roofs.map((roof) => roof.ridgeHeight)),
    parts: roofs.map(({ footprint, ridgeHeight }) => ({ footprint, ridgeHeight })),
  };
}
