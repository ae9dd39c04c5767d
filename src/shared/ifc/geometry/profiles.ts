import { dedupeRing, type ProfilePolygon } from "../../geometry/meshGenerators";
import type { Ring } from "../../geometry/polygon";
import { matApply, type RigidMatrix } from "../../geometry/rigidMatrix";
import type { Point } from "../../geometry/vector";
import type { StepEntity } from "../step/stepModel";
import type { Evaluator } from "./evaluator";
import { axis2placement3d, transformOperator } from "./placements";

const SIDES_OF_A_CIRCLE = 24;
/** Metres: a hole never closes, and a steel section without a size gets one. */
const LEAST_HOLE = 0.001;
const UNKNOWN_STEEL = 0.1;

/** The regions of a profile definition in its own plane, in metres. */
export function profiles(geometry: Evaluator, e: StepEntity): ProfilePolygon[] {
  const { m, scale, warnings } = geometry;
  const size = (i: number) => m.argNum(e, i) * scale;
  const placed = (outer: Ring, ...holes: Ring[]): ProfilePolygon[] => {
    const position = axis2placement3d(geometry, m.argRef(e, 2));
    return [inFrame(position, { outer, holes })];
  };
  const steel = (width: number, height: number) => {
    warnings.add("Μεταλλικές διατομές (I/L/U/T/Z/C) προσεγγίζονται με το περιβάλλον ορθογώνιο.");
    return placed(rectangle(width || UNKNOWN_STEEL, height || UNKNOWN_STEEL));
  };

  switch (e.type) {
    case "IFCRECTANGLEPROFILEDEF":
    case "IFCROUNDEDRECTANGLEPROFILEDEF":
      return placed(rectangle(size(3), size(4)));
    case "IFCRECTANGLEHOLLOWPROFILEDEF": {
      const inner = (i: number) => Math.max(LEAST_HOLE, size(i) - 2 * size(5));
      return placed(rectangle(size(3), size(4)), rectangle(inner(3), inner(4)));
    }
    case "IFCCIRCLEPROFILEDEF":
      return placed(ellipse(size(3), size(3)));
    case "IFCCIRCLEHOLLOWPROFILEDEF": {
      const inner = Math.max(LEAST_HOLE, size(3) - size(4));
      return placed(ellipse(size(3), size(3)), ellipse(inner, inner));
    }
    case "IFCELLIPSEPROFILEDEF":
      return placed(ellipse(size(3), size(4)));
    case "IFCTRAPEZIUMPROFILEDEF": {
      const [bottom, top, y, offset] = [size(3) / 2, size(4), size(5) / 2, size(6)];
      const left = offset - bottom;
      return placed([[-bottom, -y], [bottom, -y], [left + top, y], [left, y]]); // biome-ignore format: one ring
    }
    case "IFCISHAPEPROFILEDEF":
    case "IFCASYMMETRICISHAPEPROFILEDEF":
      return steel(size(3), size(4));
    case "IFCLSHAPEPROFILEDEF":
    case "IFCUSHAPEPROFILEDEF":
    case "IFCTSHAPEPROFILEDEF":
    case "IFCZSHAPEPROFILEDEF":
    case "IFCCSHAPEPROFILEDEF":
      return steel(size(4), size(3));
    case "IFCARBITRARYCLOSEDPROFILEDEF":
    case "IFCARBITRARYPROFILEDEFWITHVOIDS": {
      const outer = dedupeRing(geometry.curve2(m.argRef(e, 2)));
      const holes = e.type === "IFCARBITRARYPROFILEDEFWITHVOIDS" ? m.argRefs(e, 3) : [];
      const inner = holes.map((hole) => dedupeRing(geometry.curve2(hole))).filter((ring) => ring.length >= 3);
      return outer.length < 3 ? [] : [{ outer, holes: inner }];
    }
    case "IFCCOMPOSITEPROFILEDEF":
      return m.argRefs(e, 2).flatMap((part) => geometry.profiles(part));
    case "IFCDERIVEDPROFILEDEF": {
      const operator = transformOperator(geometry, m.argRef(e, 3));
      return geometry.profiles(m.argRef(e, 2)).map((polygon) => inFrame(operator, polygon));
    }
    default:
      warnings.add(`Προφίλ ${e.type} δεν υποστηρίζεται.`);
      return [];
  }
}

function rectangle(width: number, height: number): Ring {
  const [x, y] = [width / 2, height / 2];
  return [
    [-x, -y],
    [x, -y],
    [x, y],
    [-x, y],
  ];
}

const ellipse = (r1: number, r2: number): Ring =>
  Array.from({ length: SIDES_OF_A_CIRCLE }, (_, i) => {
    const angle = (2 * Math.PI * i) / SIDES_OF_A_CIRCLE;
    return [r1 * Math.cos(angle), r2 * Math.sin(angle)];
  });

function inFrame(frame: RigidMatrix, { outer, holes }: ProfilePolygon): ProfilePolygon {
  const moved = (ring: Ring): Ring =>
    ring.map((p): Point => {
      const [x, y] = matApply(frame, [p[0], p[1], 0]);
      return [x, y];
    });
  return { outer: moved(outer), holes: holes.map(moved) };
}
