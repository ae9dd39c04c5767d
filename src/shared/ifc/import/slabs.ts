import { distToRing } from "../../bim/geometry/ringEdges";
import type { Slab } from "../../bim/model";
import type { ProfilePolygon } from "../../geometry/meshGenerators";
import { ccw, cleanRing, pointInPolygon, polygonArea, type Ring } from "../../geometry/polygon";
import { meshBounds, type TriMesh, vertexAt } from "../../geometry/triMesh";
import { type Point, round } from "../../geometry/vector";
import { cross3, sub3 } from "../../geometry/vector3";
import type { Footprints } from "../geometry/products";
import type { StepEntity } from "../step/stepModel";
import { cutOpenings, solidsOfOpenings } from "./cutOpenings";
import { pushMesh } from "./importedMeshes";
import { cutMesh, prismOf } from "./outlines";
import { type IfcSource, storeyOf } from "./source";

const SLABS = ["IFCSLAB", "IFCSLABSTANDARDCASE", "IFCSLABELEMENTEDCASE"];

/** Level plates with their holes; the others become meshes. Heights are still the file's. */
export function importSlabs(source: IfcSource): Slab[] {
  const slabs: Slab[] = [];
  for (const e of source.m.ofTypes(SLABS)) {
    source.step();
    const footprints = source.geometry.productFootprints(e);
    const mesh = footprints && cutMesh(source, e, footprints);
    const polygons = footprints && !mesh ? withHoles(source, e, footprints) : null;
    if (footprints && polygons) addPlates(source, e, footprints, polygons, slabs);
    else addMesh(source, e, mesh);
  }
  return slabs;
}

const kindOf = ({ m, relations }: IfcSource, e: StepEntity): Slab["kind"] => {
  const [type, whole] = [m.argEnum(e, 8), relations.parent.get(e.id)?.type];
  if (type === "ROOF" || whole === "IFCROOF") return "roof";
  return type === "LANDING" && whole !== "IFCSTAIR" ? "balcony" : "floor";
};

/** m²: smaller ones are no plates. */
const SMALLEST = 0.05;

/** In points: each plate is laid against the others when areas are counted. */
const PLATE = 300;

function addPlates(
  source: IfcSource,
  e: StepEntity,
  { zMin, zMax }: Footprints,
  polygons: readonly ProfilePolygon[],
  slabs: Slab[],
): void {
  const storey = storeyOf(source, e, zMin);
  for (const { outer, holes } of polygons) {
    const ring = ccw(cleanRing(outer));
    if (ring.length < 3 || polygonArea(ring) < SMALLEST) continue;
    source.geometry.effort.spend(PLATE);
    source.reach.addAll(ring);
    slabs.push({
      id: `S${slabs.length}`,
      storey,
      polygon: [ring, ...holes.map((hole) => cleanRing(hole)).filter((hole) => hole.length >= 3)].map(rounded),
      thickness: round(Math.max(0.03, zMax - zMin), 3),
      elevation: round(zMax, 3),
      kind: kindOf(source, e),
    });
  }
}

export const rounded = (ring: readonly Point[]): Ring => ring.map(([x, y]) => [round(x, 3), round(y, 3)]);

function addMesh(source: IfcSource, e: StepEntity, cut = source.geometry.productMesh(e).mesh): void {
  if (!cut) return;
  const { mesh } = cutOpenings(cut, solidsOfOpenings(source, e), source.csg);
  const storey = storeyOf(source, e, meshBounds(mesh)?.min[2] ?? 0);
  const isRoof = kindOf(source, e) === "roof" || isPitched(source, e, mesh);
  pushMesh(source, { product: e, mesh, storey, slot: isRoof ? "roof" : "slabEdge" });
}

/** The upward part of an upright unit: ramps for cars are flatter than 10°. */
const FLAT = Math.cos(Math.PI / 18);

/** Many programs call the halves of a pitched roof mere slabs. The slope of a stair is part of the stair. */
function isPitched({ relations }: IfcSource, e: StepEntity, mesh: TriMesh): boolean {
  if (/^IFC(STAIR|RAMP)/.test(relations.parent.get(e.id)?.type ?? "")) return false;
  let [level, aslope] = [0, 0];
  for (let i = 0; i + 2 < mesh.indices.length; i += 3) {
    const [a, b, c] = [0, 1, 2].map((corner) => vertexAt(mesh, mesh.indices[i + corner]));
    const [x, y, z] = cross3(sub3(b, a), sub3(c, a));
    const area = Math.hypot(x, y, z);
    if (z > FLAT * area) level += area;
    else if (z > 0.3 * area) aslope += area;
  }
  return aslope > level;
}

/** Metres by which an opening may fall short of a slab's faces, and must keep away from its edge. */
const THROUGH = 0.01;
const EDGE = 0.001;

/**
 * The polygons of a slab with the openings that go right through it, as stairwells do. Null when one reaches over the
 * edge and can be cut out of the mesh. Shallow ones don't show in the plan.
 */
function withHoles(source: IfcSource, e: StepEntity, { polys, zMin, zMax }: Footprints): ProfilePolygon[] | null {
  const polygons = polys.map(({ outer, holes }) => ({ outer, holes: [...holes] }));
  for (const opening of source.relations.openings.get(e.id) ?? []) {
    for (const solid of source.geometry.productSolids(opening)) {
      const prism = prismOf(solid);
      if (prism && (prism.zMin > zMin + THROUGH || prism.zMax < zMax - THROUGH)) continue;
      const host = prism && polygons.find(({ outer }) => isInside(prism.ring, outer));
      if (host && prism) host.holes.push(prism.ring);
      else if (source.csg) return null;
    }
  }
  return polygons;
}

const isInside = (ring: Ring, outline: Ring): boolean =>
  ring.every((p) => pointInPolygon(p, outline) && distToRing(p, outline) > EDGE);
