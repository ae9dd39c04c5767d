/*
 * Packs a glTF document and the files it names into a single GLB. `packGltfToGlb` works on a copy:
 * it lays the buffers end to end, moves the existing views to their new offsets and then adds the
 * images as further views. Its `append` hands out the offsets from one running length, which also
 * becomes the size of the only buffer left. `glbOf` finally writes the headers, the JSON and the
 * pieces at those offsets.
 */
import { base64ToBytes } from "../geometry/meshEncoding";

interface BufferView {
  buffer: number;
  byteOffset?: number;
  byteLength: number;
}

interface GltfImage {
  uri?: string;
  mimeType?: string;
  bufferView?: number;
}

export interface GltfDocument {
  asset?: { version?: string; generator?: string };
  buffers?: { uri?: string; byteLength: number }[];
  bufferViews?: BufferView[];
  images?: GltfImage[];
  [more: string]: unknown;
}

const IMAGE_TYPES = new Map([
  ["png", "image/png"],
  ["webp", "image/webp"],
  ["ktx2", "image/ktx2"],
]);

/**
 * Rounds up to a multiple of 4, as GLB chunks need: 5 becomes 8, and 8 stays 8.
 */
const padded = (length: number): number => Math.ceil(length / 4) * 4;

/**
 * A glTF document with its buffers and images in one binary file. `resolve` gives the bytes of a file that the document
 * names, by its relative address.
 */
export async function packGltfToGlb(
  gltf: GltfDocument,
  resolve: (uri: string) => Promise<Uint8Array>,
): Promise<Uint8Array> {
  const document = structuredClone(gltf);
  const pieces: { at: number; bytes: Uint8Array }[] = [];
  let length = 0;
  const append = async (uri: string) => {
    const isHere = uri.startsWith("data:");
    const bytes = isHere ? base64ToBytes(uri.slice(uri.indexOf(",") + 1)) : await resolve(decodeURIComponent(uri));
    // Read only after the bytes have arrived; nothing waits between here and the new `length`, so
    // no two pieces get the same place.
    const at = length;
    pieces.push({ at, bytes });
    length = padded(at + bytes.length);
    return { byteOffset: at, byteLength: bytes.length };
  };

  const starts: number[] = [];
  for (const { uri } of document.buffers ?? []) {
    if (!uri) throw new Error("glTF buffer without uri (already GLB?)");
    starts.push((await append(uri)).byteOffset);
  }
  document.bufferViews ??= [];
  const views = document.bufferViews;
  for (const view of views) {
    // Needs the view's old buffer number, so it must run before the next line sets that to 0. If
    // the second buffer starts at 8, a view at offset 4 in it moves to 12.
    view.byteOffset = (view.byteOffset ?? 0) + (starts[view.buffer] ?? 0);
    view.buffer = 0;
  }
  for (const image of document.images ?? []) {
    if (!image.uri) continue;
    // A type that the document states is kept. Otherwise the file's ending decides, and one that
    // isn't in the table counts as JPEG.
    image.mimeType ??= IMAGE_TYPES.get(image.uri.split(".").at(-1)?.toLowerCase() ?? "") ?? "image/jpeg";
    // `push` returns the new number of views, so one less is the index of the view just added. The
    // address goes afterwards, as a glTF image has either `uri` or `bufferView`, not both.
    image.bufferView = views.push({ buffer: 0, ...(await append(image.uri)) }) - 1;
    delete image.uri;
  }
  document.buffers = [{ byteLength: length }];
  const { version = "2.0", generator = "glTF" } = document.asset ?? {};
  document.asset = { ...document.asset, version, generator: `${generator} · packed by Tirva` };
  return glbOf(document, pieces, length);
}

function glbOf(
  document: GltfDocument,
  pieces: readonly { at: number; bytes: Uint8Array }[],
  binaryLength: number,
): Uint8Array {
  const json = new TextEncoder().encode(JSON.stringify(document));
  // Counted in bytes after encoding, not in characters: the "·" in the generator takes two.
  const jsonLength = padded(json.length);
  const glb = new Uint8Array(28 + jsonLength + binaryLength);
  const words = new DataView(glb.buffer);
  const word = (at: number, value: number) => words.setUint32(at, value, true);
  word(0, 0x46546c67); // "glTF"
  word(4, 2);
  word(8, glb.length);
  word(12, jsonLength);
  word(16, 0x4e4f534a); // "JSON"
  glb.set(json, 20);
  // JSON is filled up with spaces, which a parser skips. Gaps between the binary pieces need no
  // step, as a new array holds zeros.
  glb.fill(0x20, 20 + json.length, 20 + jsonLength);
  word(20 + jsonLength, binaryLength);
  word(24 + jsonLength, 0x004e4942); // "BIN"
  for (const { at, bytes } of pieces) glb.set(bytes, 28 + jsonLength + at);
  return glb;
}
