import type { ImportedMesh } from "../../../shared/bim/model";

export interface GeometryGroup {
  /** The IFC class, or the meshes' own name. */
  key: string;
  count: number;
  triangles: number;
  /** What the first of them is made of. */
  material: string;
}

const SHOWN = 60;

/** The heaviest groups of an imported model's meshes, heaviest first. */
export function geometryGroups(meshes: readonly ImportedMesh[], by: "ifcType" | "name"): GeometryGroup[] {
  const groups = new Map<string, GeometryGroup>();
  for (const mesh of meshes) {
    const key = mesh[by];
    const group = groups.get(key) ?? { key, count: 0, triangles: 0, material: materialOf(mesh) };
    group.count++;
    group.triangles += mesh.triangles;
    groups.set(key, group);
  }
  return [...groups.values()].sort((a, b) => b.triangles - a.triangles).slice(0, SHOWN);
}

const materialOf = ({ materialSlot, baseColor }: ImportedMesh): string =>
  materialSlot || (baseColor ? `χρώμα ${baseColor}` : "—");
