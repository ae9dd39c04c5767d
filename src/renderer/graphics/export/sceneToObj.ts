/*
 * Turns the visible meshes under a scene's root into the parts and materials that `writeObj` makes
 * files of. A walk down the tree settles the name of each element, `partsOf` cuts its meshes up by
 * material, and `compact` moves the vertices into drawing space and drops the unused ones. One
 * `SceneMaterials` serves the whole walk and gathers the materials as parts ask for their names,
 * so its list is complete only when the walk is over.
 */
import {
  type BufferAttribute,
  type BufferGeometry,
  Color,
  type Material,
  Matrix4,
  Mesh,
  type MeshPhysicalMaterial,
  type Object3D,
  SRGBColorSpace,
} from "three";
import { uniqueNames } from "../../../shared/export/objNames";
import {
  type ObjFiles,
  type ObjMaterial,
  type ObjMesh,
  type ObjOptions,
  writeObj,
} from "../../../shared/export/objWriter";
import { baseColorOf } from "../kit/materialPool";
import type { BuiltScene } from "../kit/types";

export interface SceneObjOptions extends ObjOptions {
  /** Without site and surroundings. */
  buildingOnly?: boolean;
}

/**
 * The word has to end where the match does: `road:1` is site, `roadside` and `road_1` are not.
 */
const SITE = /^(terrain|ground|neighbour|trees?|road|fence|plotwall|prop|site|imported:site)\b/i;

/** The visible meshes of a scene as OBJ and MTL, in drawing space. */
export function sceneToObj({ scene, root }: Pick<BuiltScene, "scene" | "root">, options: SceneObjOptions): ObjFiles {
  // World matrices may be out of date in a scene that was never drawn, and both the inverse below
  // and every mesh rely on them.
  scene.updateMatrixWorld(true);
  const toDrawing = root.matrixWorld.clone().invert();
  const materials = new SceneMaterials();
  const parts: ObjMesh[] = [];
  const collect = (object: Object3D, outer: string) => {
    if (!object.visible) return;
    // An element goes by its outermost name: what is inside is a part of it.
    const name = outer || object.name;
    if (options.buildingOnly && SITE.test(name)) return;
    if (object instanceof Mesh) parts.push(...partsOf(object, name || "element", toDrawing, materials));
    for (const child of object.children) collect(child, name);
  };
  // Starts below the root, so that the root's own name doesn't become the name of everything.
  for (const child of root.children) collect(child, "");
  return writeObj(parts, materials.all, options);
}

const DEFAULT: ObjMaterial = { name: "default", color: [0.7, 0.7, 0.7] };

/** Each look under one name. A scene has several materials for the sides and places of one record. */
class SceneMaterials {
  readonly all = [DEFAULT];
  private readonly named = new Map<Material, string>();
  private readonly looks = new Map<string, string>();
  private readonly unique = uniqueNames(" ");

  constructor() {
    this.unique(DEFAULT.name);
  }

  nameOf(material: Material | undefined): string {
    if (!material) return DEFAULT.name;
    const known = this.named.get(material);
    if (known) return known;
    const look = lookOf(material);
    // The name is part of the key: two materials of one colour but different names stay apart, and
    // two of one name but different colours each get a name of their own.
    const key = JSON.stringify(look);
    let name = this.looks.get(key);
    if (!name) {
      name = this.unique(look.name);
      this.looks.set(key, name);
      this.all.push({ ...look, name });
    }
    this.named.set(material, name);
    return name;
  }
}

function lookOf(material: Material): ObjMaterial {
  const { color, opacity, transparent, transmission = 0, roughness, metalness } = material as MeshPhysicalMaterial;
  const base = baseColorOf(material);
  const seen = base ? new Color(base) : color;
  const { r, g, b } = seen ? seen.getRGB({ r: 0, g: 0, b: 0 }, SRGBColorSpace) : { r: 0.7, g: 0.7, b: 0.7 };
  // Glass that lets light through often has an opacity of 1 and would come out solid, so it is
  // held to 0.35; an opacity of 0.2 stays 0.2. Without `transparent` the opacity doesn't count.
  const clear = transmission > 0.3 ? Math.min(opacity || 1, 0.35) : transparent ? opacity : undefined;
  return { name: material.name.trim() || "υλικό", color: [r, g, b], opacity: clear, roughness, metalness };
}

/** One part for each material of a mesh, with the vertices that it uses. */
function partsOf(mesh: Mesh, name: string, toDrawing: Matrix4, materials: SceneMaterials): ObjMesh[] {
  const geometry = mesh.geometry as BufferGeometry;
  const position = geometry.getAttribute("position") as BufferAttribute | undefined;
  if (!position) return [];
  const matrix = new Matrix4().multiplyMatrices(toDrawing, mesh.matrixWorld);
  const { index } = geometry;
  const count = index?.count ?? position.count;
  const list = [mesh.material].flat() as Material[];
  const whole = [{ start: 0, count, materialIndex: 0 }];
  // Groups matter only with a list of materials; a single material covers the whole mesh, whatever
  // groups its geometry has.
  const groups = Array.isArray(mesh.material) && geometry.groups.length > 0 ? geometry.groups : whole;
  const parts = groups.map((group, i) => {
    // A group may reach past the end: with 36 corners, one that starts at 30 and asks for 12 gets
    // 6, which is two triangles. One that starts beyond the end gets none and is filtered out
    // below.
    const end = Math.min(count, group.start + group.count);
    const indices = new Uint32Array(3 * Math.max(0, Math.floor((end - group.start) / 3)));
    // Copied into an array of its own, since `turnOver` and `compact` write into it and the
    // geometry belongs to the scene.
    for (let k = 0; k < indices.length; k++) indices[k] = index ? index.getX(group.start + k) : group.start + k;
    if (matrix.determinant() < 0) turnOver(indices);
    return {
      name: groups.length > 1 ? `${name}#${i}` : name,
      material: materials.nameOf(list[group.materialIndex ?? 0]),
      ...compact(position, indices, matrix),
    };
  });
  return parts.filter(({ indices }) => indices.length > 0);
}

/** In a mirror outward faces would look inwards. */
function turnOver(indices: Uint32Array): void {
  for (let i = 0; i < indices.length; i += 3) {
    [indices[i + 1], indices[i + 2]] = [indices[i + 2], indices[i + 1]];
  }
}

/** Keeps the vertices that are used, in the order of their use, and numbers them anew. */
function compact(
  position: BufferAttribute,
  indices: Uint32Array,
  { elements: e }: Matrix4,
): Pick<ObjMesh, "positions" | "indices"> {
  const places = new Int32Array(position.count).fill(-1);
  // Room for the worst case, in which each corner brings a new vertex; the end cuts it to what was
  // used.
  const positions = new Float64Array(3 * Math.min(position.count, indices.length));
  let used = 0;
  for (let i = 0; i < indices.length; i++) {
    const vertex = indices[i];
    if (places[vertex] < 0) {
      const [x, y, z] = [position.getX(vertex), position.getY(vertex), position.getZ(vertex)];
      positions[3 * used] = e[0] * x + e[4] * y + e[8] * z + e[12];
      positions[3 * used + 1] = e[1] * x + e[5] * y + e[9] * z + e[13];
      positions[3 * used + 2] = e[2] * x + e[6] * y + e[10] * z + e[14];
      places[vertex] = used++;
    }
    // Corners 7, 3, 7 become 0, 1, 0, with two vertices kept.
    indices[i] = places[vertex];
  }
  return { positions: positions.subarray(0, 3 * used), indices };
}
