/*
 * Reads light polylines, the older 2D and 3D polylines, their vertices, and multilines. A light
 * polyline holds its points itself, while an older one has only handles of vertices that are
 * entities of their own. From 2004 on it names each of them; before, it gives the first, and each
 * vertex leads to the next. drawnVertices puts them in order from either form.
 */
import { type BitReader, DwgParseError, type Point2, type Point3, UPWARD } from "../bits";
import { entityHandles, nextHandle } from "../commonData";
import type {
  LightPolylineRecord,
  MultilineFields,
  MultilineRecord,
  Polyline2dRecord,
  Polyline3dRecord,
  Vertex2dRecord,
  Vertex3dRecord,
} from "../document";
import { times } from "../times";
import { type EntitySource, finish } from "./source";

const MOST_VERTICES = 1_000_000;
/** What a light polyline stores, by its flags. */
const HAS = { extrusion: 1, thickness: 2, width: 4, elevation: 8, bulges: 16, widths: 32, vertexIds: 1024 };
const CLOSED = 512;

export function readLightPolyline(source: EntitySource): LightPolylineRecord {
  const { data, ctx } = source;
  const flags = data.BS();
  const width = flags & HAS.width ? data.BD() : 0;
  const elev = flags & HAS.elevation ? data.BD() : 0;
  if (flags & HAS.thickness) data.BD();
  const ext: Point3 = flags & HAS.extrusion ? data.BD3() : UPWARD;
  const count = data.BL();
  const bulgeCount = flags & HAS.bulges ? data.BL() : 0;
  // Vertex ids and widths lie behind the bulges, where nothing else is read.
  if (flags & HAS.vertexIds && ctx.r2010) data.BL();
  if (flags & HAS.widths) data.BL();
  // The counts come before the lists, so both can be tested before anything is made from them.
  if (Math.max(count, bulgeCount) > MOST_VERTICES) throw new DwgParseError("lwpolyline size");

  // Only the first point is read in full. Each further one is coded against the point before it,
  // which last carries from call to call.
  let last: Point2 | null = null;
  const pts = times(count, (): Point2 => {
    last = last ? data.DD2(last) : data.RD2();
    return last;
  });
  const bulges = times(bulgeCount, () => data.BD());
  return finish(source, "LWPOLYLINE", { closed: (flags & CLOSED) !== 0, elev, ext, pts, bulges, width });
}

export function readPolyline2d(source: EntitySource): Polyline2dRecord {
  const { data } = source;
  const closed = (data.BS() & 1) === 1;
  const curve = data.BS();
  const width = data.BD();
  data.BD();
  data.BT();
  // This must run before vertexHandles: it reads the elevation and extrusion that precede the
  // vertex count, and takes the common handles that precede those of the vertices.
  const line = finish(source, "POLYLINE2D", { closed, elev: data.BD(), ext: data.BE(), curve, width });
  return Object.assign(line, { vertices: vertexHandles(source) });
}

export function readPolyline3d(source: EntitySource): Polyline3dRecord {
  source.data.RC();
  const line = finish(source, "POLYLINE3D", { closed: (source.data.RC() & 1) === 1 });
  return Object.assign(line, { vertices: vertexHandles(source) });
}

/** AutoCAD 2000 names only the first and the last one. */
function vertexHandles({ data, handles, ctx, common }: EntitySource): number[] {
  return times(ctx.r2004 ? data.BL() : 1, () => nextHandle(handles, common.h));
}

export function readVertex2d(source: EntitySource): Vertex2dRecord {
  const { data } = source;
  const flags = data.RC();
  const p = data.BD3();
  // One negative width stands for two equal ones.
  if (data.BD() >= 0) data.BD();
  return finishVertex(source, "VERTEX2D", { flags, p, bulge: data.BD() });
}

export const readVertex3d = (source: EntitySource): Vertex3dRecord =>
  finishVertex(source, "VERTEX3D", { flags: source.data.RC(), p: source.data.BD3() });

/**
 * Takes the common handles itself and passes them to finish, which would read them otherwise and
 * not keep the link to the next vertex. From 2004 on the null adds nothing, and the record has no
 * next.
 */
function finishVertex<Kind extends "VERTEX2D" | "VERTEX3D", Fields>(source: EntitySource, t: Kind, fields: Fields) {
  const links = entityHandles(source.handles, source.common);
  return Object.assign(finish(source, t, fields, links), source.ctx.r2004 ? null : { next: links.next });
}

export const readMultiline = (source: EntitySource): MultilineRecord => finish(source, "MLINE", mlineData(source.data));

const CLOSED_MULTILINE = 3;

/** Its parallel lines run where they cross the miter direction of each vertex, at the first of their own distances. */
export function mlineData(data: BitReader): MultilineFields {
  data.BD();
  data.RC();
  data.BD3();
  const ext = data.BD3();
  const closed = data.BS() === CLOSED_MULTILINE;
  const lineCount = data.RC();
  const vertexCount = data.BS();
  if (lineCount > 64 || vertexCount > 100_000) throw new DwgParseError("mline size");

  // The stream goes through all lines at each vertex, so the lists grow side by side.
  const lines: Point3[][] = times(lineCount, () => []);
  for (let vertex = 0; vertex < vertexCount; vertex++) {
    const [x, y, z] = data.BD3();
    data.BD3();
    const [dx, dy, dz] = data.BD3();
    for (const line of lines) {
      // The whole list is read to move the stream on, though only its first distance counts. An
      // empty list gives 0, a point on the vertex itself.
      const [distance = 0] = times(data.BS(), () => data.BD());
      // This second list isn't kept, but the next line's data begin behind it.
      times(data.BS(), () => data.BD());
      // A vertex at (10, 20) with the miter (0, 1) and the distance 0.5 gives (10, 20.5).
      line.push([x + dx * distance, y + dy * distance, z + dz * distance]);
    }
  }
  return { closed, ext, lines };
}
