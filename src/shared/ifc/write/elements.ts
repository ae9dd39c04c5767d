import type { BimModel, ImportedMesh, Roof, Slab } from "../../bim/model";
import { enclosedBy, holesOf, isOutdoors, outlineOf } from "../../bim/spaces";
import type { Ring } from "../../geometry/polygon";
import { dist, norm, sub } from "../../geometry/vector";
import { buffersOf } from "../../meshes/meshBuffers";
import { isSite } from "../../meshes/meshNames";
import type { IfcBuilding, IfcPlace, Product } from "./ifcBuilding";
import { real, str } from "./stepWriter";

const add = (ifc: IfcBuilding, storey: IfcPlace, product: Product): void => {
  storey.elements.push(ifc.product(storey, product));
};

const isRing = (ring: Ring): boolean => ring.length >= 3;

export function addSlabs(ifc: IfcBuilding, { slabs }: BimModel): void {
  for (const slab of slabs.flatMap(plates)) {
    if (!isRing(outlineOf(slab))) continue;
    const storey = ifc.storeyOf(slab);
    const { id, elevation, thickness, kind } = slab;
    const bottom = elevation - storey.elevation - thickness;
    const holes = holesOf(slab).filter(isRing);
    const { name, type } = SLAB[kind];
    add(ifc, storey, {
      type: "IFCSLAB",
      name: `${name} ${id}`,
      shape: ifc.shapeOf(ifc.extrudedPoly(outlineOf(slab), thickness, bottom, holes)),
      more: `${str(id)},.${type}.`,
      material: "concrete",
    });
  }
}

/** A floor that goes on as the roof of a larger storey below is written as both. */
function plates(slab: Slab): Slab[] {
  const { id, terraces, enclosed } = slab;
  if (!terraces || !enclosed) return [slab];
  const part = (mark: string, kind: Slab["kind"]) => (polygon: Ring[], i: number) => ({
    ...slab,
    id: `${id}${mark}${i + 1}`,
    polygon,
    kind,
  });
  return [...enclosedBy(slab).map(part(".", "floor")), ...terraces.map(part("T", "roof"))];
}

const SLAB: Record<Slab["kind"], { name: string; type: string }> = {
  floor: { name: "Πλάκα", type: "FLOOR" },
  roof: { name: "Πλάκα δώματος", type: "ROOF" },
  balcony: { name: "Εξώστης", type: "LANDING" },
};

export function addColumns(ifc: IfcBuilding, { columns }: BimModel): void {
  for (const column of columns) {
    const storey = ifc.storeyOf(column);
    add(ifc, storey, {
      type: "IFCCOLUMN",
      name: `Υποστύλωμα ${column.id}`,
      at: [0, 0, column.elevation - storey.elevation],
      shape: ifc.shapeOf(ifc.extrudedPoly(column.polygon, column.height)),
      more: `${str(column.id)},.COLUMN.`,
      material: "concrete",
    });
  }
}

/** Metres. */
const SHORTEST_BEAM = 0.05;

export function addBeams(ifc: IfcBuilding, { beams = [] }: BimModel): void {
  for (const beam of beams) {
    const { id, start, end, width, depth, elevation } = beam;
    const length = dist(start, end);
    if (length < SHORTEST_BEAM) continue;
    const storey = ifc.storeyOf(beam);
    add(ifc, storey, {
      type: "IFCBEAM",
      name: `Δοκός ${id}`,
      at: [...start, elevation - depth - storey.elevation],
      along: norm(sub(end, start)),
      shape: ifc.shapeOf(ifc.extrudedRect(length, width, depth)),
      more: `${str(id)},.BEAM.`,
      material: "concrete",
    });
  }
}

export function addCasework(ifc: IfcBuilding, { casework = [] }: BimModel): void {
  for (const piece of casework) {
    const storey = ifc.storeyOf(piece);
    add(ifc, storey, {
      type: "IFCFURNISHINGELEMENT",
      name: `${piece.kind === "kitchen" ? "Πάγκος κουζίνας" : "Ντουλάπα"} ${piece.id}`,
      at: [0, 0, piece.elevation - storey.elevation],
      shape: ifc.shapeOf(ifc.extrudedPoly(piece.polygon, piece.height)),
      more: str(piece.id),
      material: "wood",
    });
  }
}

export function addStairs(ifc: IfcBuilding, { stairs, storeys }: BimModel): void {
  for (const stair of stairs) {
    const { id, steps, riser, tread } = stair;
    const storey = ifc.storeyOf(stair);
    const base = steps[0]?.elevation ?? stair.storey * (storeys[0].height || 3);
    const at = ifc.localPlacement(storey.placement, [0, 0, base - storey.elevation]);
    const whole = ifc.rooted("IFCSTAIR", str(`Κλίμακα ${id}`), `$,$,#${at},$`, str(id), ".STRAIGHT_RUN_STAIR.");
    storey.elements.push(whole);
    if (steps.length === 0) continue;
    const placement = ifc.localPlacement(at, [0, 0, 0]);
    const shape = ifc.shapeOf(steps.map((step) => ifc.extrudedPoly(step.polygon, step.height, step.elevation - base)));
    const flight = ifc.rooted(
      "IFCSTAIRFLIGHT",
      str(`Σκέλος ${id}`),
      `$,$,#${placement},#${shape}`,
      str(id),
      `${steps.length},${Math.max(1, steps.length - 1)},${real(riser)},${real(tread)}`,
      ".STRAIGHT.",
    );
    ifc.aggregate(whole, [flight]);
    ifc.make(flight, "concrete");
  }
}

/** Metres. */
const SHORTEST_RAIL = 0.02;
const RAILING = 0.05;

export function addRailings(ifc: IfcBuilding, { railings }: BimModel): void {
  for (const railing of railings) {
    const { id, path, closed, elevation, height } = railing;
    const corners = closed ? [...path, path[0]] : path;
    const boxes = corners
      .slice(1)
      .flatMap((end, i) =>
        dist(corners[i], end) > SHORTEST_RAIL ? ifc.segmentBox(corners[i], end, RAILING, height) : [],
      );
    if (boxes.length === 0) continue;
    const storey = ifc.storeyOf(railing);
    add(ifc, storey, {
      type: "IFCRAILING",
      name: `Κιγκλίδωμα ${id}`,
      at: [0, 0, elevation - storey.elevation],
      shape: ifc.shapeOf(boxes),
      more: `${str(id)},.GUARDRAIL.`,
    });
  }
}

export function addSpaces(ifc: IfcBuilding, { spaces, slabs }: BimModel): void {
  for (const space of spaces) {
    if (!isRing(space.polygon)) continue;
    const storey = ifc.storeyOf(space);
    const at = ifc.localPlacement(storey.placement, [0, 0, 0]);
    const shape = ifc.shapeOf(ifc.extrudedPoly(space.polygon, space.height));
    const name = str(space.name);
    const written = ifc.rooted("IFCSPACE", name, `$,$,#${at},#${shape}`, name, ".ELEMENT.,.INTERNAL.,$");
    storey.spaces.push(written);
    const properties = {
      NetFloorArea: `IFCAREAMEASURE(${real(space.area)})`,
      ...(isOutdoors(space, slabs) && { IsExternal: "IFCBOOLEAN(.T.)" }),
    };
    ifc.pset("Pset_SpaceCommon", properties, [written]);
  }
}

export function addPitchedRoof(ifc: IfcBuilding, roof: Roof | null): void {
  if (!roof || roof.type === "flat") return;
  const { step, topStorey } = ifc;
  const faces = roof.faces.map((corners) => {
    const points = corners.map(([x, y, z]) => ifc.point(x, y, z - topStorey.elevation));
    const loop = step.add(`IFCPOLYLOOP(${step.list(points)})`);
    return step.add(`IFCFACE((#${step.add(`IFCFACEOUTERBOUND(#${loop},.T.)`)}))`);
  });
  const shell = step.add(`IFCOPENSHELL(${step.list(faces)})`);
  add(ifc, topStorey, {
    type: "IFCROOF",
    name: "Στέγη",
    shape: ifc.shapeOf(step.add(`IFCSHELLBASEDSURFACEMODEL((#${shell}))`), "SurfaceModel"),
    more: `'ROOF',${roof.type === "hip" ? ".HIP_ROOF." : ".GABLE_ROOF."}`,
  });
}

/** What a mesh may be written as, with the attributes that follow its tag. */
const MESH_TYPES = new Map([
  ...["ROOF", "STAIR", "RAILING", "BEAM", "COVERING", "CURTAINWALL", "MEMBER", "PLATE", "COLUMN", "SLAB", "WALL"].map(
    (type) => [`IFC${type}`, ",.NOTDEFINED."] as const,
  ),
  ["IFCFOOTING", ",.NOTDEFINED."],
  ["IFCSTAIRFLIGHT", ",$,$,$,$,.NOTDEFINED."],
  ["IFCFURNISHINGELEMENT", ""],
  ["IFCFURNITURE", ",.NOTDEFINED."],
  ["IFCGEOGRAPHICELEMENT", ",.NOTDEFINED."],
  ["IFCDOOR", ",$,$,$,$,$"],
  ["IFCWINDOW", ",$,$,$,$,$"],
]);

export function addImportedMeshes(ifc: IfcBuilding, meshes: readonly ImportedMesh[] = []): void {
  for (const mesh of meshes) {
    const { positions, indices } = buffersOf(mesh);
    if (positions.length === 0 || indices.length === 0) continue;
    // Older schemas have a type of its own for plain walls.
    const own = isSite(mesh) ? "IFCGEOGRAPHICELEMENT" : mesh.ifcType.replace(/(STANDARD|ELEMENTED)CASE$/, "");
    const type = MESH_TYPES.has(own) ? own : "IFCBUILDINGELEMENTPROXY";
    const storey = ifc.storeyOf(mesh);
    add(ifc, storey, {
      type,
      name: mesh.name || type,
      // Its points count from ±0.00.
      at: [0, 0, -storey.elevation],
      shape: ifc.shapeOf(ifc.faceSet(positions, indices), "Tessellation"),
      more: str(mesh.id) + (MESH_TYPES.get(type) ?? ",.NOTDEFINED."),
    });
  }
}
