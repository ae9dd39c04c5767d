/*
 * Cuts meshes with several materials into one piece for each draw group and swaps them in for the
 * originals. Splitting hides an original and puts a holder with its pieces beside it; restoring
 * undoes both, so the two calls belong together. Pieces share the vertex data of their original
 * and own only an index.
 */
import { BufferAttribute, BufferGeometry, Group, type Material, Mesh, type Object3D } from "three";

/** A mesh of several materials, hidden, and what stands in its place. */
export interface SplitMesh {
  original: Mesh;
  holder: Group;
}

/** Gives a path tracer, which knows one material a mesh, a piece for each. */
export function splitMultiMaterialMeshes(root: Object3D): SplitMesh[] {
  // Gathered first, so that the tree doesn't change while it is walked.
  const found: Mesh[] = [];
  root.traverseVisible((part) => {
    if (part instanceof Mesh && Array.isArray(part.material) && part.geometry.groups.length > 0) found.push(part);
  });
  const splits: SplitMesh[] = [];
  for (const original of found) {
    const holder = splitMeshByGroups(original);
    // A mesh of which no piece is left stays in place, visible.
    if (!holder || holder.children.length === 0) continue;
    original.parent?.add(holder);
    original.visible = false;
    splits.push({ original, holder });
  }
  return splits;
}

export function restoreSplitMeshes(splits: readonly SplitMesh[]): void {
  for (const { original, holder } of splits) {
    holder.removeFromParent();
    for (const piece of holder.children) (piece as Mesh).geometry.dispose();
    // Right for each of them, since only visible meshes are ever split.
    original.visible = true;
  }
}

/** Belongs under the mesh's parent. Null when there is nothing to split. */
export function splitMeshByGroups(mesh: Mesh): Group | null {
  const { geometry, material: materials } = mesh;
  if (!Array.isArray(materials) || geometry.groups.length === 0) return null;
  const total = (geometry.index ?? geometry.getAttribute("position")).count;
  const holder = new Group();
  holder.name = `${mesh.name}#pt`;
  // The holder takes the mesh's local placement, so the pieces need none of their own. World
  // matrices are left to the caller.
  holder.position.copy(mesh.position);
  holder.quaternion.copy(mesh.quaternion);
  holder.scale.copy(mesh.scale);
  for (const { start, count, materialIndex = 0 } of geometry.groups) {
    const material = materials[materialIndex];
    // A group may run past the end or be endless: from 24 of 36 corners at most 12 are left. One
    // that starts at the end or later gives no piece.
    const length = Math.min(count, total - start);
    if (material && length > 0) holder.add(pieceOf(mesh, material, start, length, materialIndex));
  }
  return holder;
}

function pieceOf(mesh: Mesh, material: Material, start: number, length: number, materialIndex: number): Mesh {
  const { attributes, index, boundingBox, boundingSphere } = mesh.geometry;
  const geometry = new BufferGeometry();
  for (const [name, attribute] of Object.entries(attributes)) geometry.setAttribute(name, attribute);
  // Indices still point into the full vertex arrays. Without an index, start 6 and length 6 give 6
  // to 11.
  const corners = index
    ? index.array.slice(start, start + length)
    : Uint32Array.from({ length }, (_, corner) => start + corner);
  geometry.setIndex(new BufferAttribute(corners, 1));
  // The bounds of the whole mesh are wider than a piece needs, but surely contain it.
  geometry.boundingBox = boundingBox;
  geometry.boundingSphere = boundingSphere;

  const piece = new Mesh(geometry, material);
  piece.name = `${mesh.name}#${materialIndex}`;
  piece.castShadow = mesh.castShadow;
  piece.receiveShadow = mesh.receiveShadow;
  return piece;
}
