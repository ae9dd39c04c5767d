import type { ProfilePolygon } from "../../geometry/meshGenerators";
import type { Ring } from "../../geometry/polygon";
import { IDENTITY, matApply, matApplyDir, matMul, type RigidMatrix } from "../../geometry/rigidMatrix";
import { hasTriangles, type TriMesh, transformMesh } from "../../geometry/triMesh";
import { mul3, norm3, type Point3 } from "../../geometry/vector3";
import type { StepEntity, StepModel } from "../step/stepModel";
import { copyOf, type Evaluator } from "./evaluator";
import { mapping, shownIn } from "./items";
import { axis2placement3d, dir3, Z_AXIS } from "./placements";

export interface ProductMesh {
  /** In the world; nothing when no item gives a triangle. */
  mesh?: TriMesh;
  itemIds: number[];
  /** The kinds of the representations: SweptSolid, Brep, Clipping… */
  kinds: Set<string>;
}

/** A product that is made of upright prisms. Metres, in the world. */
export interface Footprints {
  polys: ProfilePolygon[];
  zMin: number;
  zMax: number;
  /** Something is cut off it that the outlines don't show. */
  clipped: boolean;
}

/** What a representation may be called that doesn't show the body. */
const NO_BODY = ["Axis", "FootPrint", "Annotation", "Box", "Profile", "Reference"];

export function productMesh(geometry: Evaluator, product: StepEntity): ProductMesh {
  const { m } = geometry;
  const bodies = bodiesOf(geometry, product);
  const items = itemsOf(geometry, bodies);
  const mesh = copyOf(
    geometry,
    items.map((item) => item.mesh),
  );
  return {
    mesh: items.length ? transformMesh(mesh, placementOf(geometry, product)) : undefined,
    itemIds: items.map(({ id }) => id),
    kinds: new Set(bodies.map((body) => m.argStr(body, 2))),
  };
}

/** The items of a product one by one, in the world: solids that touch are no solid together. */
export function productSolids(geometry: Evaluator, product: StepEntity): TriMesh[] {
  const placement = placementOf(geometry, product);
  return itemsOf(geometry, bodiesOf(geometry, product)).map(({ mesh }) =>
    transformMesh(copyOf(geometry, [mesh]), placement),
  );
}

/** A piece of a product in the world, and the items that it is in: outermost first, itself last. */
export interface ProductPart {
  items: StepEntity[];
  mesh: TriMesh;
}

/** What a product is put together from, also within copies: pieces may have colours of their own. */
export function productParts(geometry: Evaluator, product: StepEntity): ProductPart[] {
  const parts: ProductPart[] = [];
  const add = (item: StepEntity, around: readonly StepEntity[], matrix: RigidMatrix) => {
    const items = [...around, item];
    if (items.length > DEEPEST) return;
    geometry.effort.spend(1);
    if (item.type === "IFCMAPPEDITEM") {
      const { source, matrix: own } = mapping(geometry, item);
      for (const part of source) add(part, items, matMul(matrix, own));
      return;
    }
    const mesh = geometry.item(item);
    if (hasTriangles(mesh)) parts.push({ items, mesh: transformMesh(copyOf(geometry, [mesh]), matrix) });
  };
  const placement = placementOf(geometry, product);
  for (const body of bodiesOf(geometry, product))
    for (const item of shownIn(geometry.m, body)) add(item, [], placement);
  return parts;
}

function bodiesOf(geometry: Evaluator, product: StepEntity): StepEntity[] {
  const all = representations(geometry.m, product);
  const nameOf = (shape: StepEntity) => geometry.m.argStr(shape, 1);
  const choices = [
    all.filter((shape) => nameOf(shape) === "Body"),
    all.filter((shape) => !NO_BODY.includes(nameOf(shape))),
    all.filter((shape) => nameOf(shape) === "Box"),
  ];
  return choices.find((shapes) => shapes.length > 0) ?? [];
}

function itemsOf(geometry: Evaluator, bodies: readonly StepEntity[]): { id: number; mesh: TriMesh }[] {
  return bodies
    .flatMap((body) => shownIn(geometry.m, body))
    .map((item) => ({ id: item.id, mesh: geometry.item(item) }))
    .filter((item): item is { id: number; mesh: TriMesh } => hasTriangles(item.mesh));
}

const placementOf = (geometry: Evaluator, product: StepEntity) => geometry.placement(geometry.m.argRef(product, 5));

export const representations = (m: StepModel, product: StepEntity): StepEntity[] => m.argRefs(m.argRef(product, 6), 2);

/** Nothing unless the whole body is made of prisms that stand upright on a level outline. */
export function productFootprints(geometry: Evaluator, product: StepEntity): Footprints | undefined {
  const { m } = geometry;
  const found: Footprints = {
    polys: [],
    zMin: Number.POSITIVE_INFINITY,
    zMax: Number.NEGATIVE_INFINITY,
    clipped: false,
  };
  const placement = placementOf(geometry, product);
  const bodies = representations(geometry.m, product).filter((shape) => m.argStr(shape, 1) === "Body");
  const sound = bodies.every((body) => shownIn(m, body).every((item) => addItem(geometry, item, placement, found, 0)));
  return sound && found.polys.length > 0 ? found : undefined;
}

/** Items within items; deeper ones contain themselves. */
const DEEPEST = 50;

/** False when the item is no upright prism. */
function addItem(geometry: Evaluator, e: StepEntity, matrix: RigidMatrix, found: Footprints, depth: number): boolean {
  const { m } = geometry;
  if (depth > DEEPEST) return false;
  geometry.effort.spend(1);
  if (e.type === "IFCBOOLEANCLIPPINGRESULT" || e.type === "IFCBOOLEANRESULT") {
    found.clipped = true;
    const first = m.argRef(e, 1);
    return first !== undefined && addItem(geometry, first, matrix, found, depth + 1);
  }
  if (e.type === "IFCMAPPEDITEM") {
    const { source, matrix: own } = mapping(geometry, e);
    const at = matMul(matrix, own);
    return source.every((part) => addItem(geometry, part, at, found, depth + 1));
  }
  return e.type === "IFCEXTRUDEDAREASOLID" && addPrism(geometry, e, matrix, found);
}

/** Metres by which an outline may lie aslope. */
const LEVEL = 0.01;

function addPrism(geometry: Evaluator, e: StepEntity, matrix: RigidMatrix, found: Footprints): boolean {
  const { m, scale } = geometry;
  const position = m.argRef(e, 1) ? axis2placement3d(geometry, m.argRef(e, 1)) : IDENTITY;
  const at = matMul(matrix, position);
  const direction = norm3(dir3(geometry, m.argRef(e, 2)) ?? Z_AXIS);
  if (Math.abs(norm3(matApplyDir(at, direction))[2]) < 0.99) return false;
  // Through the matrix, which may scale.
  const rise = matApplyDir(at, mul3(direction, m.argNum(e, 3) * scale))[2];
  for (const { outer, holes } of geometry.profiles(m.argRef(e, 0))) {
    const corners = outer.map(([x, y]) => matApply(at, [x, y, 0]));
    const heights = corners.map(([, , z]) => z);
    const z0 = heights[0] ?? 0;
    if (heights.some((z) => Math.abs(z - z0) > LEVEL)) return false;
    found.zMin = Math.min(found.zMin, z0, z0 + rise);
    found.zMax = Math.max(found.zMax, z0, z0 + rise);
    found.polys.push({
      outer: corners.map(plan),
      holes: holes.map((hole): Ring => hole.map(([x, y]) => plan(matApply(at, [x, y, 0])))),
    });
  }
  return true;
}

const plan = ([x, y]: Point3): [number, number] => [x, y];
