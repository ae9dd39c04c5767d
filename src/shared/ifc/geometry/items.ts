import { TooMuchWork } from "../../effort";
import { extrude, type ProfilePolygon, revolve, sphere, tube } from "../../geometry/meshGenerators";
import type { Ring } from "../../geometry/polygon";
import { frame, matMul, translation } from "../../geometry/rigidMatrix";
import {
  facingOutward,
  flipWinding,
  hasTriangles,
  mergeMeshes,
  type TriMesh,
  transformMesh,
} from "../../geometry/triMesh";
import { dist3, type Point3, sub3 } from "../../geometry/vector3";
import { messageOf } from "../../text/messageOf";
import type { StepEntity, StepModel } from "../step/stepModel";
import { booleanItem } from "./booleans";
import { copyOf, type Evaluator } from "./evaluator";
import { faces, polygonalFaceSet, triangulatedFaceSet } from "./faces";
import { axis2placement3d, dir3, point3, transformOperator, Z_AXIS } from "./placements";

/**
 * The mesh of a representation item in its own frame, or nothing. Shared: a chair that stands in a school two hundred
 * times is made once.
 */
export function item(geometry: Evaluator, e: StepEntity | undefined): TriMesh | undefined {
  if (!e) return undefined;
  const { itemCache, warnings } = geometry;
  if (itemCache.has(e.id)) return itemCache.get(e.id);
  // Nothing, as long as it is being made: an item may contain itself.
  itemCache.set(e.id, undefined);
  let mesh: TriMesh | undefined;
  try {
    mesh = makeItem(geometry, e);
  } catch (error) {
    if (error instanceof TooMuchWork) throw error;
    // Thousands of items within one another.
    if (error instanceof RangeError && error.message.includes("stack")) throw new TooMuchWork();
    warnings.add(`Σφάλμα γεωμετρίας σε ${e.type} #${e.id}: ${messageOf(error)}`);
  }
  itemCache.set(e.id, mesh);
  return mesh;
}

function makeItem(geometry: Evaluator, e: StepEntity): TriMesh | undefined {
  const { m, scale, warnings } = geometry;
  const size = (i: number) => m.argNum(e, i) * scale;
  const placed = (mesh: TriMesh, position = 0) =>
    m.arg(e, position) ? transformMesh(mesh, axis2placement3d(geometry, m.argRef(e, position))) : mesh;

  const shell = () => [m.argRef(e, 0)].filter((outer) => outer !== undefined);
  switch (e.type) {
    case "IFCEXTRUDEDAREASOLID":
    case "IFCEXTRUDEDAREASOLIDTAPERED": {
      const direction = dir3(geometry, m.argRef(e, 2)) ?? Z_AXIS;
      const prisms = geometry.profiles(m.argRef(e, 0)).map((polygon) => extrude(polygon, direction, size(3)));
      return placed(mergeMeshes(prisms), 1);
    }
    case "IFCREVOLVEDAREASOLID":
    case "IFCREVOLVEDAREASOLIDTAPERED": {
      const axis = m.argRef(e, 2);
      const location = point3(geometry, m.argRef(axis, 0));
      const direction = dir3(geometry, m.argRef(axis, 1)) ?? Z_AXIS;
      const angle = m.argNum(e, 3) * geometry.angleScale;
      const turned = geometry.profiles(m.argRef(e, 0)).map((polygon) => revolve(polygon, location, direction, angle));
      return placed(mergeMeshes(turned.map(facingOutward)), 1);
    }
    case "IFCSWEPTDISKSOLID":
    case "IFCSWEPTDISKSOLIDPOLYGONAL": {
      const pipe = tube(geometry.curve3(m.argRef(e, 0)), Math.max(LEAST_PIPE, size(1)), SIDES_OF_A_PIPE);
      return pipe && { positions: pipe.positions, indices: flipWinding(pipe.indices) };
    }
    case "IFCSURFACECURVESWEPTAREASOLID":
    case "IFCFIXEDREFERENCESWEPTAREASOLID":
      return placed(sweep(geometry, geometry.profiles(m.argRef(e, 0)), geometry.curve3(m.argRef(e, 2))), 1);
    case "IFCSECTIONEDSPINE":
    case "IFCSECTIONEDSOLIDHORIZONTAL":
      return sweep(geometry, geometry.profiles(m.argRefs(e, 1)[0]), geometry.curve3(m.argRef(e, 0)));

    case "IFCADVANCEDBREP":
    case "IFCADVANCEDBREPWITHVOIDS":
      warnings.add("Advanced B-rep: μόνο οι επίπεδες έδρες με πολυγωνικά όρια αποδίδονται.");
      return faces(geometry, shell());
    case "IFCFACETEDBREP":
    case "IFCFACETEDBREPWITHVOIDS":
      return faces(geometry, shell());
    case "IFCSHELLBASEDSURFACEMODEL":
    case "IFCFACEBASEDSURFACEMODEL":
      return faces(geometry, m.argRefs(e, 0));
    case "IFCTRIANGULATEDFACESET":
      return triangulatedFaceSet(geometry, e);
    case "IFCPOLYGONALFACESET":
      return polygonalFaceSet(geometry, e);

    case "IFCMAPPEDITEM": {
      const { source, matrix } = mapping(geometry, e);
      return transformMesh(copyOf(geometry, source.map((part) => item(geometry, part)).filter(hasTriangles)), matrix);
    }
    case "IFCBOOLEANRESULT":
    case "IFCBOOLEANCLIPPINGRESULT":
      return booleanItem(geometry, e);
    case "IFCCSGSOLID":
      return item(geometry, m.argRef(e, 0));

    case "IFCBLOCK":
      return placed(block(size(1), size(2), size(3)));
    case "IFCBOUNDINGBOX":
      return transformMesh(block(size(1), size(2), size(3)), translation(point3(geometry, m.argRef(e, 0))));
    case "IFCRIGHTCIRCULARCYLINDER":
      return placed(extrude({ outer: circle(size(2)), holes: [] }, Z_AXIS, size(1)));
    case "IFCRECTANGULARPYRAMID":
      return placed(pyramid(size(1), size(2), size(3)));
    case "IFCSPHERE":
      return placed(sphere(size(1), 12, 8));
  }
  if (!WITHOUT_BODY.has(e.type)) warnings.add(`Στοιχείο γεωμετρίας ${e.type} δεν υποστηρίζεται.`);
  return undefined;
}

/** Metres. */
const LEAST_PIPE = 0.005;
const SIDES_OF_A_PIPE = 8;

/** Half spaces only cut others; the rest are lines and texts. */
const WITHOUT_BODY = new Set([
  "IFCHALFSPACESOLID",
  "IFCBOXEDHALFSPACE",
  "IFCPOLYGONALBOUNDEDHALFSPACE",
  "IFCGEOMETRICSET",
  "IFCGEOMETRICCURVESET",
  "IFCPOLYLINE",
  "IFCINDEXEDPOLYCURVE",
  "IFCCOMPOSITECURVE",
  "IFCTRIMMEDCURVE",
  "IFCCIRCLE",
  "IFCCARTESIANPOINT",
  "IFCTEXTLITERAL",
  "IFCTEXTLITERALWITHEXTENT",
  "IFCANNOTATIONFILLAREA",
]);

/** What a representation holds: a set, so that what a damaged one names a thousand times is there once. */
export const shownIn = (m: StepModel, representation: StepEntity | undefined): StepEntity[] => [
  ...new Set(m.argRefs(representation, 3)),
];

/** In points: reading where a copy stands takes as long as moving some. */
const MAPPING = 20;

/** What a mapped item shows, and where its parts stand in the item's frame. */
export function mapping(geometry: Evaluator, e: StepEntity) {
  const { m } = geometry;
  geometry.effort.spend(MAPPING);
  const source = m.argRef(e, 0);
  const origin = axis2placement3d(geometry, m.argRef(source, 0));
  return {
    source: shownIn(m, m.argRef(source, 1)),
    matrix: matMul(transformOperator(geometry, m.argRef(e, 1)), origin),
  };
}

/** A straight prism for each piece of the path, without mitres. */
function sweep(geometry: Evaluator, polygons: ProfilePolygon[], path: Point3[]): TriMesh {
  if (polygons.length === 0 || path.length < 2) return mergeMeshes([]);
  geometry.warnings.add("Σάρωση προφίλ κατά μήκος καμπύλης: προσέγγιση ανά τμήμα.");
  const around = polygons.reduce((sum, { outer, holes }) => sum + outer.length + holes.flat().length, 0);
  geometry.effort.spend(around * path.length);
  const prisms: TriMesh[] = [];
  for (let i = 1; i < path.length; i++) {
    const length = dist3(path[i - 1], path[i]);
    if (length < 1e-6) continue;
    const at = frame(path[i - 1], sub3(path[i], path[i - 1]));
    for (const polygon of polygons) prisms.push(transformMesh(extrude(polygon, Z_AXIS, length), at));
  }
  return mergeMeshes(prisms);
}

const circle = (radius: number): Ring =>
  Array.from({ length: 24 }, (_, i) => [radius * Math.cos((Math.PI * i) / 12), radius * Math.sin((Math.PI * i) / 12)]);

const base = (x: number, y: number): Ring => [
  [0, 0],
  [x, 0],
  [x, y],
  [0, y],
];

/** A corner lies at the origin. */
const block = (x: number, y: number, z: number) => extrude({ outer: base(x, y), holes: [] }, Z_AXIS, z);

const pyramid = (x: number, y: number, height: number): TriMesh => ({
  positions: [...base(x, y).flatMap(([px, py]) => [px, py, 0]), x / 2, y / 2, height],
  indices: [0, 2, 1, 0, 3, 2, 0, 1, 4, 1, 2, 4, 2, 3, 4, 3, 0, 4],
});
