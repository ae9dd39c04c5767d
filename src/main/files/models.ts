import { realpath } from "node:fs/promises";
import { basename, dirname, join, resolve, win32 } from "node:path";
import type { ModelFile, OpenedModel } from "../../shared/channels/records";
import { decodeTextBuffer } from "../../shared/text/decode";
import type { OpenRequest } from "../shell/shell";
import { extensionOf } from "./extensionOf";
import { ALL_FILES } from "./filters";
import { isBelow } from "./isBelow";
import { readPlain } from "./readPlain";

export const OPEN_MODEL: OpenRequest = {
  title: "Άνοιγμα μοντέλου (IFC / OBJ / GLB / glTF)",
  what: "file",
  filters: [
    { name: "Μοντέλα 3D/BIM", extensions: ["ifc", "obj", "glb", "gltf"] },
    { name: "IFC", extensions: ["ifc"] },
    { name: "Wavefront OBJ", extensions: ["obj"] },
    { name: "glTF", extensions: ["glb", "gltf"] },
    ALL_FILES,
  ],
};

/** For the page, which reads it beside its window. */
export async function openModel(path: string): Promise<OpenedModel> {
  const bytes = await readPlain(path);
  const file = { name: basename(path), ext: extensionOf(path), content: new Blob([bytes]) };
  return { ...file, ...(await materialsOf(path, bytes)) };
}

/** A model among the files of a folder. */
export async function readModel(path: string): Promise<ModelFile> {
  const file = { path, name: basename(path), ext: extensionOf(path) };
  const bytes = await readPlain(path);
  if (file.ext === "glb") return { ...file, data: bytes.toString("base64") };
  return { ...file, text: decodeTextBuffer(bytes), ...(await materialsOf(path, bytes)) };
}

/** Bytes within which an OBJ names its materials. */
const HEAD = 1_000_000;

/** The library that an OBJ names, else the one that is named like it. */
async function materialsOf(path: string, obj: Buffer): Promise<Pick<OpenedModel, "mtl">> {
  if (extensionOf(path) !== "obj") return {};
  // Whole lines: half a letter would count as another encoding.
  const head = obj.subarray(0, obj.length > HEAD ? obj.lastIndexOf("\n", HEAD) : HEAD);
  const named = /^[ \t]*mtllib[ \t]+(.*)$/m.exec(decodeTextBuffer(head))?.[1].trim();
  const paths = [path.replace(/\.obj$/i, ".mtl")];
  if (named) paths.unshift(besideOrBelow(dirname(path), named));
  // A link may lie in its place, to a text that is nobody's business.
  const homes = await Promise.all([realpath(dirname(path)), realpath(path).then(dirname)]);
  for (const library of paths) {
    const lies = await realpath(library).catch(() => null);
    if (!lies || !homes.some((home) => isBelow(home, lies))) continue;
    const bytes = await readPlain(lies).catch(() => null);
    if (bytes) return { mtl: decodeTextBuffer(bytes) };
  }
  return {};
}

/** A received OBJ may name a file elsewhere on this machine, or on a server that would be sent the user's login. */
function besideOrBelow(folder: string, name: string): string {
  const path = resolve(folder, name.replaceAll("\\", "/"));
  return isBelow(folder, path) ? path : join(folder, win32.basename(name));
}
