import { BufferAttribute, BufferGeometry, type Group, type Material, Mesh } from "three";
import type { GeometryList, MaterialPool } from "../kit/types";
import { library } from "../library";
import type { LoadedModel } from "../libraryModels";
import { sharedGeometry } from "./sharedGeometry";

/** A model of the library fitted to a footprint, in the light of its place. Scenes share it, so each disposes its own. */
export function placeModel(
  model: LoadedModel,
  [long, deep, height]: readonly [number, number, number],
  pool: MaterialPool,
  geometries: GeometryList,
): Group {
  const group = library.instantiateModel(model, long, deep, height > 0.3 ? 1.3 * height : undefined);
  group.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    const { geometry } = part;
    part.geometry = sharedGeometry(pool, geometries, geometry.uuid, () => ownGeometry(geometry));
    part.material = pool.adopt(part.material as Material);
  });
  return group;
}

/** Its parts are large and stand in many places. */
export const isOfModel = ({ geometry }: Mesh): boolean => geometry.userData.isOfModel === true;

/** Over the same arrays. */
function ownGeometry({ attributes, index, groups }: BufferGeometry): BufferGeometry {
  const geometry = new BufferGeometry();
  const copyOf = ({ array, itemSize, normalized }: BufferAttribute) => new BufferAttribute(array, itemSize, normalized);
  for (const [name, attribute] of Object.entries(attributes)) {
    geometry.setAttribute(name, copyOf(attribute as BufferAttribute));
  }
  if (index) geometry.setIndex(copyOf(index));
  geometry.groups = groups;
  geometry.userData.isOfModel = true;
  return geometry;
}
