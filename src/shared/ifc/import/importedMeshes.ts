import type { ImportedMesh } from "../../bim/model";
import { encodeF32, encodeU32 } from "../../geometry/meshEncoding";
import { hasTriangles, mergeMeshes, meshBounds, type TriMesh } from "../../geometry/triMesh";
import type { Point3 } from "../../geometry/vector3";
import { type ProductPart, productParts } from "../geometry/products";
import type { StepEntity, StepModel } from "../step/stepModel";
import { cutOpenings, solidsOfOpenings } from "./cutOpenings";
import type { MeshDraft } from "./source";
import { type IfcSource, storeyOf } from "./source";
import { type FileColour, StyleIndex } from "./styleIndex";

/** A model's triangles are looked at again for each height at which its rooms are looked for. */
const SECTIONS = 5;

export function pushMesh(source: IfcSource, draft: Omit<MeshDraft, "box">): void {
  const box = hasTriangles(draft.mesh) && meshBounds(draft.mesh);
  if (!box) return;
  const [[x0, y0], [x1, y1]] = [box.min, box.max];
  source.reach.addAll([
    [x0, y0],
    [x1, y1],
  ]);
  source.geometry.effort.spend((SECTIONS * draft.mesh.indices.length) / 3);
  source.meshes.push({ ...draft, box });
}

/** What has a shape but shows no part of the building. */
const UNSEEN =
  /^IFC(REL|OPENING|VOIDING|SPACE|SPATIAL|EXTERNALSPATIAL|BUILDING$|BUILDINGSTOREY|GRID|ANNOTATION|STRUCTURAL|\w*PORT$)/;

/** Everything that the file shows, type by type: schemas and programs have more types than any list. */
export function shownProducts(m: StepModel): StepEntity[] {
  return [...m.byType]
    .filter(([type, [first]]) => !UNSEEN.test(type) && m.valuesOf(first).length > SHAPE)
    .flatMap(([type]) => m.ofType(type))
    .filter((e) => m.argRef(e, SHAPE)?.type === "IFCPRODUCTDEFINITIONSHAPE");
}

/** Where a product names its shape. */
const SHAPE = 6;

/** The scene's material for each type that has one. */
const SLOTS: Readonly<Record<string, readonly string[]>> = {
  roof: ["IFCROOF"],
  columns: [
    "IFCSTAIR",
    "IFCSTAIRFLIGHT",
    "IFCRAMP",
    "IFCRAMPFLIGHT",
    "IFCBEAM",
    "IFCBEAMSTANDARDCASE",
    "IFCFOOTING",
    "IFCPILE",
  ],
  frames: ["IFCRAILING", "IFCMEMBER", "IFCMEMBERSTANDARDCASE", "IFCSHADINGDEVICE"],
  glass: ["IFCPLATE", "IFCPLATESTANDARDCASE", "IFCCURTAINWALL", "IFCWINDOW", "IFCWINDOWSTANDARDCASE"],
  interiorWall: ["IFCCOVERING"],
  furniture: ["IFCFURNISHINGELEMENT", "IFCFURNITURE", "IFCSYSTEMFURNITUREELEMENT"],
  exteriorWall: ["IFCCHIMNEY", "IFCBUILDINGELEMENTPART"],
  doorLeaf: ["IFCDOOR", "IFCDOORSTANDARDCASE"],
  ground: ["IFCSITE", "IFCGEOGRAPHICELEMENT"],
};

const slotOf = (type: string) => Object.keys(SLOTS).find((slot) => SLOTS[slot].includes(type));

/** What became records, or meshes already. */
const LOOKED_AT = /^IFC(WALL|SLAB|COLUMN)(STANDARDCASE|ELEMENTEDCASE)?$/;

/** What the building model has no records for, but for the doors and windows that fill openings of its walls. */
export function importMeshes(source: IfcSource, products: readonly StepEntity[], fillers: ReadonlySet<number>): void {
  const { m, geometry } = source;
  const styles = new StyleIndex(m);
  for (const product of products) {
    if (LOOKED_AT.test(product.type)) continue;
    source.step();
    if (fillers.has(product.id)) continue;
    const pieces = byColour(productParts(geometry, product), styles, styles.colourOfProduct(product));
    const bottom = Math.min(...pieces.map(({ mesh }) => meshBounds(mesh)!.min[2]));
    const storey = storeyOf(source, product, bottom);
    const openings = solidsOfOpenings(source, product);
    for (const { mesh: whole, colour } of pieces) {
      const { mesh } = cutOpenings(whole, openings, source.csg);
      pushMesh(source, { product, mesh, storey, slot: slotOf(product.type), colour });
    }
  }
}

/** One mesh for each colour: a window is more than its frame. */
function byColour(
  parts: readonly ProductPart[],
  styles: StyleIndex,
  usual: FileColour | null,
): { mesh: TriMesh; colour: FileColour | null }[] {
  const pieces = new Map<string, { colour: FileColour | null; meshes: TriMesh[] }>();
  for (const part of parts) {
    const colour = styles.colourOfPart(part) ?? usual;
    const key = colour ? `${colour.rgb} ${colour.alpha}` : "";
    const piece = pieces.get(key);
    if (piece) piece.meshes.push(part.mesh);
    else pieces.set(key, { colour, meshes: [part.mesh] });
  }
  return [...pieces.values()].map(({ colour, meshes }) => ({ colour, mesh: mergeMeshes(meshes) }));
}

/** From this alpha on a colour counts as opaque. */
const OPAQUE = 0.98;

export function encodeMesh(m: StepModel, draft: MeshDraft, index: number, shift: Readonly<Point3>): ImportedMesh {
  const { product, mesh, storey, slot, colour } = draft;
  return {
    id: `M${index}`,
    name: m.argStr(product, 2) || product.type,
    ifcType: product.type,
    storey,
    positions: encodeF32(moved(mesh.positions, shift)),
    indices: encodeU32(mesh.indices),
    ...(colour ? { baseColor: colour.rgb } : slot && { materialSlot: slot }),
    ...(colour && colour.alpha < OPAQUE && { opacity: colour.alpha }),
    triangles: Math.floor(mesh.indices.length / 3),
  };
}

/** While they are doubles: 32 bits hold national grid coordinates in steps of half a metre. */
function moved(positions: readonly number[], [x, y, z]: Readonly<Point3>): Float32Array {
  const near = new Float32Array(positions.length);
  for (let i = 0; i + 2 < near.length; i += 3) {
    near[i] = positions[i] - x;
    near[i + 1] = positions[i + 1] - y;
    near[i + 2] = positions[i + 2] - z;
  }
  return near;
}
