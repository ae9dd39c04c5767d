import { BufferAttribute, BufferGeometry, Color, DoubleSide, type MeshPhysicalMaterial } from "three";
import type { ImportedMesh } from "../../../shared/bim/model";
import { grown, ownVolume } from "../../../shared/geometry/triMesh";
import { buffersOf, type Triangles } from "../../../shared/meshes/meshBuffers";
import { perRecord } from "../../../shared/perRecord";
import { MATERIAL_SLOTS, type MaterialDef, type MaterialSlot } from "../../../shared/scene/material";
import { groupFaces } from "../kit/faceGroups";
import { plainMaterial } from "../kit/plainMaterial";
import { solid } from "../kit/solids";
import type { SceneBuild } from "../kit/types";

export function addImportedMeshes(build: SceneBuild): void {
  const { setup, pool, root, geometries } = build;
  for (const record of build.bim.imported ?? []) {
    const faces = facesOf(record);
    if (!faces) continue;
    const geometry = new BufferGeometry();
    // The arrays serve every build; only the geometry that holds them is disposed.
    geometry.setAttribute("position", new BufferAttribute(faces.positions, 3));
    geometry.setAttribute("normal", new BufferAttribute(faces.normals, 3));
    // Only materials of the scene have patterns.
    if (isSlot(record.materialSlot)) {
      faces.uvs ??= uvsOf(faces);
      geometry.setAttribute("uv", new BufferAttribute(faces.uvs, 2));
    }
    const name = `imported:${record.ifcType}:${record.name}`;
    const material = materialOf(record, build);
    if (record.materialSlot !== "roof") {
      root.add(solid(geometry, material, geometries, name));
      continue;
    }
    // A roof may be one solid, and nobody wants to look up at its tiles.
    groupFaces(geometry, (vertex) => (faces.normals[3 * vertex + 2] < -0.1 ? 1 : 0));
    root.add(solid(geometry, [material, pool.get(setup.materials.exteriorWall, DoubleSide)], geometries, name));
  }
}

const isSlot = (name: string | undefined): name is MaterialSlot => MATERIAL_SLOTS.includes(name as MaterialSlot);

function materialOf(record: ImportedMesh, { setup, pool }: SceneBuild): MeshPhysicalMaterial {
  if (isSlot(record.materialSlot)) return pool.get(setup.materials[record.materialSlot], DoubleSide);
  const { baseColor = "#9a9a9a", roughness = 0.7, metalness = 0, opacity } = record;
  // Meshes that look alike share a material: then they are drawn together.
  const look =
    opacity !== undefined && opacity < GLASS
      ? { ...setup.materials.glass, ...paneOf(baseColor, opacity, isSolid(record) ? 2 : 1) }
      : plainMaterial(baseColor, baseColor, roughness, { metalness, opacity });
  return pool.get(look, DoubleSide);
}

/** What is clearer than this share is the glass of the scene, in its own colour. */
const GLASS = 0.6;

/** Nobody builds half-clear windows, though many programs write them so: they would hang before the view as sheets. */
const MOST_HIDDEN = 0.15;

/**
 * Lets through what the file says, with what hides and tints the view spread over the faces that one looks through.
 */
function paneOf(baseColor: string, opacity: number, faces: number): Pick<MaterialDef, "baseColor" | "transmission"> {
  const onEach = (hidden: number) => 1 - (1 - hidden) ** (1 / faces);
  return {
    baseColor: `#${new Color("white").lerp(new Color(baseColor), onEach(opacity)).getHexString()}`,
    transmission: 1 - onEach(Math.min(opacity, MOST_HIDDEN)),
  };
}

/** One looks through two faces of it, where a mere plane has one. */
const isSolid = perRecord((record: ImportedMesh): boolean => {
  const { positions, indices } = buffersOf(record);
  return Math.abs(ownVolume({ positions: [...positions], indices: [...indices] })) > 1e-6;
});

interface Faces {
  positions: Float32Array<ArrayBuffer>;
  normals: Float32Array<ArrayBuffer>;
  uvs?: Float32Array<ArrayBuffer>;
}

const facesOf = perRecord((record: ImportedMesh) => flatFaces(isFlush(record) ? proud(record) : buffersOf(record)));

/** Beams end in the faces of the roofs and floors that they carry, and would flicker through them. */
const isFlush = ({ ifcType, triangles }: ImportedMesh) => /^IFC(BEAM|MEMBER)/.test(ifcType) && triangles < 200;

/** Metres. */
const PROUD = 0.003;

function proud(record: ImportedMesh): Triangles {
  const { positions, indices } = buffersOf(record);
  return grown({ positions: [...positions], indices: [...indices] }, PROUD);
}

/** Three corners of its own for every triangle, all with its normal. */
function flatFaces({ positions: corners, indices }: Triangles): Faces | null {
  const count = Math.floor(indices.length / 3) * 3;
  if (corners.length === 0 || count === 0) return null;
  const positions = new Float32Array(count * 3);
  const normals = new Float32Array(count * 3);
  for (let i = 0; i < count; i++) {
    const corner = indices[i] * 3;
    for (let axis = 0; axis < 3; axis++) positions[i * 3 + axis] = corners[corner + axis];
  }
  for (let i = 0; i < positions.length; i += 9) {
    const ux = positions[i + 3] - positions[i];
    const uy = positions[i + 4] - positions[i + 1];
    const uz = positions[i + 5] - positions[i + 2];
    const vx = positions[i + 6] - positions[i];
    const vy = positions[i + 7] - positions[i + 1];
    const vz = positions[i + 8] - positions[i + 2];
    const nx = uy * vz - uz * vy;
    const ny = uz * vx - ux * vz;
    const nz = ux * vy - uy * vx;
    const length = Math.hypot(nx, ny, nz) || 1;
    for (let k = i; k < i + 9; k += 3) {
      normals[k] = nx / length;
      normals[k + 1] = ny / length;
      normals[k + 2] = nz / length;
    }
  }
  return { positions, normals };
}

/** Metres on the upright or level plane that each face is nearest to; model files bring no texture coordinates. */
function uvsOf({ positions, normals }: Faces): Float32Array<ArrayBuffer> {
  const uvs = new Float32Array((positions.length / 3) * 2);
  for (let i = 0, k = 0; i < positions.length; i += 3, k += 2) {
    const facesX = Math.abs(normals[i]);
    const facesY = Math.abs(normals[i + 1]);
    const isLevel = Math.abs(normals[i + 2]) >= Math.max(facesX, facesY);
    uvs[k] = !isLevel && facesX > facesY ? positions[i + 1] : positions[i];
    uvs[k + 1] = isLevel ? positions[i + 1] : positions[i + 2];
  }
  return uvs;
}
