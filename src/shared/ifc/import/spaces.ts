import type { Column, Space } from "../../bim/model";
import { ccw, cleanRing, polygonArea, polygonCentroid, type Ring } from "../../geometry/polygon";
import { ownVolume } from "../../geometry/triMesh";
import { type Point, round } from "../../geometry/vector";
import type { StepEntity } from "../step/stepModel";
import { pushMesh } from "./importedMeshes";
import { cutMesh, type Prism, prismOn, volumeOf, WHOLE } from "./outlines";
import { rounded } from "./slabs";
import { type IfcSource, namedStorey, storeyOf } from "./source";

/** m². */
const SMALLEST = 0.1;

/** Rooms, with their names. Heights are still the file's. */
export function importSpaces(source: IfcSource): Space[] {
  const spaces: Space[] = [];
  for (const e of source.m.ofType("IFCSPACE")) {
    source.step();
    const shape = shapeOf(source, e);
    const polygon = rounded(ccw(cleanRing(shape?.ring ?? [])));
    // Some programs write things without a shape of their own as rooms.
    if (!shape || polygonArea(polygon) < SMALLEST) continue;
    const [cx, cy] = polygonCentroid(polygon);
    spaces.push({
      id: `SP${spaces.length}`,
      storey: storeyOf(source, e, shape.zMin),
      name: nameOf(source, e) || `Χώρος ${spaces.length + 1}`,
      polygon,
      boundary: polygon,
      area: round(areaOf(source, e, polygonArea(polygon)), 2),
      centroid: [round(cx, 3), round(cy, 3)],
      elevation: round(shape.zMin, 3),
      height: round(Math.max(2.2, shape.zMax - shape.zMin), 3),
      ...(shape.isCut && { withoutCeiling: true }),
      ...(source.relations.isExternal.get(e.id) && { isPorch: true }),
    });
  }
  return spaces;
}

/** Without what stands in the room, where the file tells it: an open office may have others within. */
function areaOf({ relations }: IfcSource, room: StepEntity, whole: number): number {
  const net = relations.netArea.get(room.id) ?? whole;
  // Another unit, or another room's.
  return net > 0.3 * whole && net < whole ? net : whole;
}

/** The largest outline of a room. */
function shapeOf(source: IfcSource, e: StepEntity): (Prism & { isCut: boolean }) | undefined {
  const footprints = source.geometry.productFootprints(e);
  if (!footprints) {
    const { mesh } = source.geometry.productMesh(e);
    const prism = mesh && prismOn(mesh);
    return prism && { ...prism, isCut: Math.abs(ownVolume(mesh)) < WHOLE * volumeOf(prism) };
  }
  const area = (ring: Ring) => Math.abs(polygonArea(ring));
  const ring = footprints.polys.map(({ outer }) => outer).reduce((a, b) => (area(b) > area(a) ? b : a));
  const isCut = cutMesh(source, e, footprints) !== undefined;
  return { ring, zMin: footprints.zMin, zMax: footprints.zMax, isCut };
}

/** Many programs write the number of a room as its name, as "A101", and its name as the long one. */
const nameOf = ({ m }: IfcSource, e: StepEntity): string => m.argStr(e, 7) || m.argStr(e, 2);

/** Upright columns; the others become meshes. */
export function importColumns(source: IfcSource): Column[] {
  const { m, geometry, reach } = source;
  const columns: Column[] = [];
  for (const e of m.ofTypes(["IFCCOLUMN", "IFCCOLUMNSTANDARDCASE"])) {
    source.step();
    const footprints = geometry.productFootprints(e);
    const cut = footprints && cutMesh(source, e, footprints);
    const outer: Point[] = footprints?.polys.length === 1 && !cut ? footprints.polys[0].outer : [];
    if (footprints && outer.length >= 3) {
      const { zMin, zMax } = footprints;
      reach.addAll(outer);
      columns.push({
        id: `C${columns.length}`,
        storey: storeyOf(source, e, zMin),
        polygon: rounded(ccw(cleanRing(outer))),
        elevation: round(zMin, 3),
        height: round(Math.max(0.1, zMax - zMin), 3),
      });
      continue;
    }
    const mesh = cut ?? geometry.productMesh(e).mesh;
    if (mesh) pushMesh(source, { product: e, mesh, storey: namedStorey(source, e) ?? 0, slot: "columns" });
  }
  return columns;
}
