import { Box3, type BufferGeometry, Group, Mesh, type MeshStandardMaterial, type Object3D, Vector3 } from "three";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import type { LibraryModel } from "../../shared/channels/library";
import { base64ToBytes } from "../../shared/geometry/meshEncoding";
import { closedLoader } from "./kit/closedLoader";
import { knownModels, refreshModels, useLibraryLists } from "./libraryLists";

/** A piece of furniture of the library, as its file has it: metres, y up. */
export interface LoadedModel {
  info: LibraryModel;
  scene: Object3D;
  /** What it fills of its own space. */
  box: Box3;
  size: Vector3;
}

const loaded = new Map<string, LoadedModel>();
const loading = new Map<string, Promise<LoadedModel | null>>();

/** Models that can't be drawn: none is chosen for a piece until the library is read again. */
const failed = new Set<string>();
useLibraryLists.subscribe(({ models }, before) => {
  if (models !== before.models) failed.clear();
});

/** Null for a file that holds nothing to see; the next call tries again. */
export function loadModel(info: LibraryModel): Promise<LoadedModel | null> {
  const known = loaded.get(info.id);
  if (known) return Promise.resolve(known);
  const load =
    loading.get(info.id) ??
    readModel(info)
      .catch(() => null)
      .then((model) => {
        if (model) loaded.set(info.id, model);
        else failed.add(info.id);
        loading.delete(info.id);
        return model;
      });
  loading.set(info.id, load);
  return load;
}

async function readModel(info: LibraryModel): Promise<LoadedModel | null> {
  const bytes = base64ToBytes(await window.tirva.library.model(info.id));
  const loader = new GLTFLoader(closedLoader("outside address in a model"));
  const { scene } = await loader.parseAsync(bytes.slice().buffer, "");
  scene.updateMatrixWorld(true);
  scene.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    part.castShadow = true;
    part.receiveShadow = true;
    for (const { map } of [part.material as MeshStandardMaterial].flat()) if (map) map.anisotropy = 8;
    separate(part.geometry);
  });
  const box = new Box3().setFromObject(scene);
  const size = box.getSize(new Vector3());
  const isSolid = Number.isFinite(size.x) && Math.min(size.x, size.y, size.z) > 0;
  return isSolid ? { info, scene, box, size } : null;
}

/** Several attributes in one array can't be handed to each scene on their own. */
function separate(geometry: BufferGeometry): void {
  for (const [name, attribute] of Object.entries(geometry.attributes)) {
    if ("data" in attribute) geometry.setAttribute(name, attribute.clone());
  }
}

const readList = async () => {
  if (useLibraryLists.getState().models === null) await refreshModels();
};

/** Those that the user has chosen for single pieces. */
export async function preloadModelsByIds(ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return;
  await readList();
  const chosen = knownModels().filter(({ id }) => ids.includes(id));
  await Promise.all(chosen.map(loadModel));
}

/** The models that `getModel` will choose for these pieces, and no others: a library may hold gigabytes. */
export async function preloadModelsFor(pieces: readonly { kind: string; id: string }[]): Promise<void> {
  await readList();
  const choose = () => {
    const chosen = pieces.flatMap(({ kind, id }) => chosenFor(kind, id) ?? []);
    return new Set(chosen.filter(({ id }) => !loaded.has(id)));
  };
  // In the place of one that fails another is chosen.
  for (let chosen = choose(); chosen.size > 0; chosen = choose()) await Promise.all([...chosen].map(loadModel));
}

const modelsForKind = (kind: string): LibraryModel[] => knownModels().filter((model) => model.kind === kind);

function chosenFor(kind: string, seed: string): LibraryModel | undefined {
  const models = modelsForKind(kind).filter(({ id }) => !failed.has(id));
  return models[hash(seed) % models.length];
}

/** FNV-1a, 32 bits. */
function hash(text: string): number {
  let value = 2166136261;
  for (let i = 0; i < text.length; i++) value = Math.imul(value ^ text.charCodeAt(i), 16777619);
  return value >>> 0;
}

export const getModelById = (id: string): LoadedModel | null => loaded.get(id) ?? null;

/** One of a kind, always the same for a seed; null while it isn't loaded. */
export function getModel(kind: string, seed = ""): LoadedModel | null {
  const chosen = chosenFor(kind, seed);
  return chosen ? getModelById(chosen.id) : null;
}

/** No piece is shrunk or stretched beyond what people take for a chair. */
const [LEAST_SCALE, MOST_SCALE] = [0.5, 1.6];
const LEAST_UNDER_LIMIT = 0.4;

/**
 * A copy fitted to a footprint: its middle on the group's origin, its floor on z = 0, its longer side along x. Metres.
 */
export function instantiateModel(
  { info, scene, box, size }: LoadedModel,
  long: number,
  deep: number,
  maxHeight?: number,
): Group {
  const isTurned = size.z > size.x;
  const fit = Math.min(long / Math.max(size.x, size.z), deep / Math.min(size.x, size.z));
  let scale = Math.min(MOST_SCALE, Math.max(LEAST_SCALE, Number.isFinite(fit) && fit > 0 ? fit : 1));
  if (maxHeight && size.y * scale > maxHeight) scale = Math.max(LEAST_UNDER_LIMIT, maxHeight / size.y);

  const holder = new Group().add(scene.clone(true));
  holder.rotation.x = Math.PI / 2;
  holder.scale.setScalar(scale);
  const center = box.getCenter(new Vector3());
  holder.position.set(-center.x * scale, center.z * scale, -box.min.y * scale);
  const group = new Group().add(holder);
  if (isTurned) group.rotation.z = Math.PI / 2;
  group.userData.libraryModel = info.id;
  return group;
}
