import { Group, type InstancedMesh, type Mesh } from "three";
import { GLTFLoader, type GLTFParser } from "three/addons/loaders/GLTFLoader.js";
import { type Effort, effortFor, TooMuchWork } from "../../shared/effort";
import { closedLoader } from "../graphics/kit/closedLoader";

/** The parts of a glTF's description that are looked at before the engine reads it. */
interface GltfHead {
  asset?: { version?: string };
  extensionsRequired?: string[];
  buffers?: { uri?: string }[];
  nodes?: { children?: number[]; mesh?: number }[];
  meshes?: { primitives?: unknown[] }[];
  accessors?: { count?: number; bufferView?: number }[];
  bufferViews?: { byteLength?: number }[];
}

const OUTSIDE = "Το glTF αναφέρεται σε εξωτερικό .bin — εξήγαγέ το ως .glb (ενιαίο αρχείο).";

/** The scene of a GLB's bytes or a glTF's text, without pictures. */
export async function readGltf(file: string | Uint8Array<ArrayBuffer>): Promise<Group> {
  const head = headOf(file);
  refuse(head);
  const effort = effortFor(file.length);
  payForNumbers(head, effort);
  payForParts(head, effort);
  const loader = new GLTFLoader(closedLoader(OUTSIDE));
  loader.register(() => ({ name: "TIRVA_no_pictures", loadTexture: () => Promise.resolve(null) }) as never);
  const data = typeof file === "string" ? file : file.slice().buffer;
  try {
    // A file may have things, but no scene that shows them.
    const { scene = new Group(), parser } = await loader.parseAsync(data, "");
    payForCopies(scene, effort);
    nameAsWritten(scene, parser);
    return scene;
  } catch (error) {
    // The reader trusts what a file says of itself, and ends in words that tell nobody what to do.
    const isOwn = error instanceof TooMuchWork || (error instanceof Error && error.message === OUTSIDE);
    throw isOwn ? error : new Error("Το αρχείο είναι κατεστραμμένο — εξήγαγέ το ξανά.");
  }
}

/**
 * The engine takes colons and dots out of names, and calls the parts of a thing of several materials after their shape,
 * not after the thing.
 */
function nameAsWritten(scene: Group, { associations }: GLTFParser): void {
  scene.traverse((part) => {
    const thing = associations.get(part)?.nodes === undefined ? part.parent : part;
    const name: unknown = thing?.userData.name;
    // What came from a file before has its name from there.
    if (typeof name === "string" && name) part.name = name.replace(/^imported:mesh:/, "");
  });
}

/** What the engine would wait for without end, or refuse in words that tell nobody what to do. */
function refuse({ asset, extensionsRequired = [], buffers = [], nodes = [] }: GltfHead): void {
  if (!(Number.parseInt(asset?.version ?? "", 10) >= 2)) {
    throw new Error("Υποστηρίζεται μόνο το glTF 2.0 — εξήγαγε ξανά το μοντέλο σε αυτό, ή ως .glb.");
  }
  if (buffers.some(({ uri }) => uri !== undefined && !uri.startsWith("data:"))) throw new Error(OUTSIDE);
  if (extensionsRequired.some((name) => /draco|meshopt/i.test(name))) {
    throw new Error("Η γεωμετρία του αρχείου είναι συμπιεσμένη (Draco / meshopt) — εξήγαγέ το χωρίς συμπίεση.");
  }
  if (containsItself(nodes)) {
    throw new Error("Το αρχείο είναι κατεστραμμένο: αντικείμενά του περιέχουν τον εαυτό τους.");
  }
}

const BYTES_OF_A_POINT = 12;

/** A list may have no numbers behind it, only their count, and views may show the same bytes again and again. */
function payForNumbers({ accessors = [], bufferViews = [] }: GltfHead, effort: Effort): void {
  for (const { count = 0, bufferView } of accessors) if (bufferView === undefined) effort.spend(count);
  for (const { byteLength = 0 } of bufferViews) effort.spend(byteLength / BYTES_OF_A_POINT);
}

/** In points: the engine makes an object of its own for each part of a mesh, wherever that stands. */
const PART = 100;

function payForParts({ nodes = [], meshes = [] }: GltfHead, effort: Effort): void {
  for (const { mesh } of nodes) {
    const parts = mesh === undefined ? 0 : meshes[mesh]?.primitives?.length;
    effort.spend(PART * (parts ?? 0));
  }
}

/** The triangles of a mesh are made anew for each place where it stands. */
function payForCopies(scene: Group, effort: Effort): void {
  scene.traverse((node) => {
    const { isMesh, geometry } = node as Mesh;
    if (!isMesh) return;
    const corners = (geometry.getIndex() ?? geometry.getAttribute("position"))?.count ?? 0;
    effort.spend(((node as InstancedMesh).count ?? 1) * (1 + corners / 3));
  });
}

function containsItself(nodes: NonNullable<GltfHead["nodes"]>): boolean {
  // Whoever is nobody's child or only of such nodes can be taken off; what is left goes round in circles.
  const parents = nodes.map(() => 0);
  const children = (node: number) => nodes[node]?.children?.filter((child) => child in parents) ?? [];
  for (const node of nodes.keys()) for (const child of children(node)) parents[child]++;
  const free = [...nodes.keys()].filter((node) => parents[node] === 0);
  for (const node of free) for (const child of children(node)) if (--parents[child] === 0) free.push(child);
  return free.length < nodes.length;
}

const [JSON_START, JSON_LENGTH] = [20, 12];

function headOf(file: string | Uint8Array<ArrayBuffer>): GltfHead {
  const text = typeof file === "string" ? file : descriptionIn(file);
  try {
    return JSON.parse(text);
  } catch {
    throw new Error("Το αρχείο δεν είναι glTF, ή είναι κομμένο.");
  }
}

/** A GLB begins with its description, after a head that tells its length; some are a glTF's text under that name. */
function descriptionIn(file: Uint8Array<ArrayBuffer>): string {
  const isBinary = new TextDecoder().decode(file.subarray(0, 4)) === "glTF" && file.length > JSON_START;
  if (!isBinary) return new TextDecoder().decode(file);
  const length = new DataView(file.buffer, file.byteOffset).getUint32(JSON_LENGTH, true);
  return new TextDecoder().decode(file.subarray(JSON_START, JSON_START + length));
}
