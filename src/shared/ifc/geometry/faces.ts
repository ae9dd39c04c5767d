import { fillFace } from "../../geometry/meshGenerators";
import type { TriMesh } from "../../geometry/triMesh";
import type { StepEntity, StepModel } from "../step/stepModel";
import { coordList } from "./curves";
import type { Evaluator } from "./evaluator";
import { pointOf } from "./placements";

/** The mesh of shells or other lists of IfcFace. Edges count as straight. Faces share the points that the file has. */
export function faces(geometry: Evaluator, shells: readonly StepEntity[]): TriMesh {
  const { m, scale } = geometry;
  const mesh: TriMesh = { positions: [], indices: [] };
  const known = new Map<number, number>();
  const vertexOf = (point: number) => {
    let vertex = known.get(point);
    if (vertex === undefined) {
      vertex = mesh.positions.push(...pointOf(m, point, scale)) / 3 - 1;
      known.set(point, vertex);
    }
    return vertex;
  };
  for (const shell of shells) {
    for (const face of m.refsOf(shell.id)) {
      const { outer, holes } = outlineOf(geometry, face);
      if (outer)
        fillFace(
          mesh,
          outer.map(vertexOf),
          holes.map((hole) => hole.map(vertexOf)),
        );
    }
  }
  return mesh;
}

/** The rings of a face, as the numbers of their points in the file. */
function outlineOf({ m }: Evaluator, face: number): { outer?: number[]; holes: number[][] } {
  let outer: number[] | undefined;
  const holes: number[][] = [];
  for (const bound of m.refsOf(face)) {
    const type = m.typeOf(bound);
    // Some faces name the surface they lie on, too.
    if (type !== "IFCFACEOUTERBOUND" && type !== "IFCFACEBOUND") continue;
    const points = loopPoints(m, m.refsOf(bound)[0]);
    if (!points) continue;
    if (m.endsIn(bound, ".F.")) points.reverse();
    if (outer && type === "IFCFACEBOUND") holes.push(points);
    else {
      if (outer) holes.push(outer);
      outer = points;
    }
  }
  return { outer, holes };
}

function loopPoints(m: StepModel, loop: number): number[] | undefined {
  const type = m.typeOf(loop);
  const points = m.refsOf(loop);
  if (type === "IFCPOLYLOOP") return points.filter((point, i) => point !== points[i - 1]);
  if (type !== "IFCEDGELOOP") return undefined;
  return points.map((oriented) => {
    // An edge names its two ends first, an end its point.
    const [edge] = m.refsOf(oriented);
    const vertex = m.refsOf(edge)[m.endsIn(oriented, ".F.") ? 1 : 0];
    return m.refsOf(vertex)[0];
  });
}

/** Triangles that name a point beyond the table are left out. */
export function triangulatedFaceSet(geometry: Evaluator, e: StepEntity): TriMesh {
  const { m } = geometry;
  const points = coordList(geometry, m.argRef(e, 0));
  const pointAt = throughTable(m.argNums(e, 4));
  const corners = m.rowsOf(e.id, 3, 3);
  const indices: number[] = [];
  for (let i = 0; i + 2 < corners.length; i += 3) {
    const [a, b, c] = [pointAt(corners[i]), pointAt(corners[i + 1]), pointAt(corners[i + 2])];
    if (points[a] && points[b] && points[c]) indices.push(a, b, c);
  }
  return { positions: points.flat(), indices };
}

export function polygonalFaceSet(geometry: Evaluator, e: StepEntity): TriMesh {
  const { m } = geometry;
  const points = coordList(geometry, m.argRef(e, 0));
  const mesh: TriMesh = { positions: points.flat(), indices: [] };
  const pointAt = throughTable(m.argNums(e, 3));
  const ring = (indices: readonly unknown[]) =>
    indices.map((i) => (typeof i === "number" ? pointAt(i) : -1)).filter((point) => points[point]);
  for (const face of m.argRefs(e, 2)) {
    const holes = face.type === "IFCINDEXEDPOLYGONALFACEWITHVOIDS" ? m.argList(face, 1) : [];
    fillFace(
      mesh,
      ring(m.argNums(face, 0)),
      holes.map((hole) => ring(Array.isArray(hole) ? hole : [])),
    );
  }
  return mesh;
}

/** From the numbers of a face, which count from 1, to places in its point list; a table may stand between them. */
const throughTable = (table: readonly number[]) => (number: number) =>
  (table.length > 0 ? table[number - 1] : number) - 1;
