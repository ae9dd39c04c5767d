import { type Material, Mesh, type MeshPhysicalMaterial, type Object3D, Texture } from "three";

/** The path tracer lays all images into one array, and not every graphics card has longer ones. */
const MOST_IMAGES = 256;

/** Path tracers find such shadows and dents themselves, but would keep room for their images. */
const UNUSED = ["aoMap", "bumpMap"] as const;
type Map = (typeof UNUSED)[number] | "normalMap";

/** Runs `work` while the materials of these parts have only images that path tracers use, and no more than they can. */
export function withFewerImages<Result>(parts: readonly Object3D[], work: () => Result): Result {
  const materials = new Set(
    parts.flatMap((part) => (part instanceof Mesh ? (part.material as MeshPhysicalMaterial) : [])),
  );
  const taken: (() => void)[] = [];
  const take = (material: MeshPhysicalMaterial, name: Map) => {
    const map = material[name];
    if (!map) return;
    material[name] = null;
    taken.push(() => {
      material[name] = map;
    });
  };
  for (const material of materials) for (const name of UNUSED) take(material, name);
  // Colours show more than relief, and what was built last is most often furniture.
  let images = imagesOf(materials);
  for (const material of [...materials].reverse()) {
    if (images <= MOST_IMAGES) break;
    take(material, "normalMap");
    images = imagesOf(materials);
  }
  try {
    return work();
  } finally {
    for (const giveBack of taken) giveBack();
  }
}

const imagesOf = (materials: Iterable<Material>): number =>
  new Set(
    [...materials].flatMap((material) =>
      Object.values(material).flatMap((value) => (value instanceof Texture ? value.source.uuid : [])),
    ),
  ).size;
