import { type InstancedMesh, type Material, Matrix4, type Mesh, type Object3D } from "three";
import { type Welded, weld } from "../../shared/meshes/weld";

/** A mesh of a model file, in the file's own unit and axes. */
export interface RawMesh extends Welded {
  name: string;
  /** What the file calls its material. */
  material?: string;
  /** A # and six hexadecimal digits in small letters. */
  colour?: string;
  roughness?: number;
  metalness?: number;
  opacity?: number;
}

/** What a scene shows, parents first. Pictures on its surfaces are left behind. */
export function rawMeshes(object: Object3D, fileName: string): RawMesh[] {
  object.updateMatrixWorld(true);
  const found: RawMesh[] = [];
  object.traverse((node) => {
    const mesh = node as Mesh;
    if (!mesh.isMesh || !mesh.geometry?.getAttribute("position")) return;
    const material = Array.isArray(mesh.material) ? mesh.material[0] : mesh.material;
    const name = mesh.name || mesh.parent?.name || material?.name || fileName;
    found.push({ ...weld(cornersOf(mesh)), name, material: material?.name, ...looksOf(material) });
  });
  return found;
}

function looksOf(material: Material | undefined): Pick<RawMesh, "colour" | "roughness" | "metalness" | "opacity"> {
  const {
    color,
    roughness,
    metalness,
    transparent,
    opacity = 1,
    transmission = 0,
  } = (material ?? {}) as Partial<MeshPhysicalLike>;
  return {
    ...(color && { colour: `#${color.getHexString()}` }),
    ...(roughness !== undefined && { roughness }),
    ...(metalness !== undefined && { metalness }),
    // Glass is either blended, or solid and lets light through.
    ...((transparent || transmission > 0) && { opacity: opacity * (1 - transmission) }),
  };
}

interface MeshPhysicalLike {
  color: { getHexString(): string };
  roughness: number;
  metalness: number;
  transparent: boolean;
  opacity: number;
  transmission: number;
}

/** x, y and z of each triangle's corners in the world. What a mirrored node shows keeps its outside. */
function cornersOf(mesh: Mesh): Float64Array<ArrayBuffer> {
  const position = mesh.geometry.getAttribute("position");
  const index = mesh.geometry.getIndex();
  const count = Math.floor((index ?? position).count / 3) * 3;
  const placements = placementsOf(mesh);
  const corners = new Float64Array(placements.length * count * 3);
  let at = 0;
  for (const placement of placements) {
    const m = placement.elements;
    const [second, third] = placement.determinant() < 0 ? [2, 1] : [1, 2];
    for (let i = 0; i < count; i += 3) {
      const start = at;
      for (const corner of [i, i + second, i + third]) {
        const vertex = index ? index.getX(corner) : corner;
        const [x, y, z] = [position.getX(vertex), position.getY(vertex), position.getZ(vertex)];
        for (let axis = 0; axis < 3; axis++) {
          corners[at++] = m[axis] * x + m[axis + 4] * y + m[axis + 8] * z + m[axis + 12];
        }
      }
      // Damaged files name vertices that they don't have, or that lie nowhere.
      let sum = 0;
      for (let k = start; k < at; k++) sum += corners[k];
      if (!Number.isFinite(sum)) at = start;
    }
  }
  return corners.subarray(0, at);
}

/** Of each copy, where one node stands for many. */
function placementsOf(mesh: Mesh): Matrix4[] {
  if (!(mesh as InstancedMesh).isInstancedMesh) return [mesh.matrixWorld];
  const copies = mesh as InstancedMesh;
  return Array.from({ length: copies.count }, (_, i) => {
    const own = new Matrix4();
    copies.getMatrixAt(i, own);
    return own.premultiply(mesh.matrixWorld);
  });
}
