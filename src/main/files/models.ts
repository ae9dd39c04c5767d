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
  const file = { name: basename(path), ext: extensionOf(path), content: new Blob([await readPlain(path)]) };
  if (file.ext !== "obj") return file;
  const mtl = await readMaterials(path, await file.content.slice(0, HEAD).text());
  return mtl === null ? file : { ...file, mtl };
}

/** Bytes within which an OBJ names its materials. */
const HEAD = 1_000_000;

/** A model among the files of a folder. */
export async function readModel(path: string): Promise<ModelFile> {
  const file = { path, name: basename(path), ext: extensionOf(path) };
  const bytes = await readPlain(path);
  if (file.ext === "glb") return { ...file, data: bytes.toString("base64") };
  if (file.ext === "ifc") return { ...file, text: decodeTextBuffer(bytes) };
  const text = bytes.toString("utf8");
  if (file.ext !== "obj") return { ...file, text };
  const mtl = await readMaterials(path, text);
  return mtl === null ? { ...file, text } : { ...file, text, mtl };
}

/** The library that the OBJ names, else the one that is named like it. */
async function readMaterials(objPath: string, obj: string): Promise<string | null> {
  const named = /^[ \t]*mtllib[ \t]+(.*)$/m.exec(obj)?.[1].trim();
  const paths = [objPath.replace(/\.obj$/i, ".mtl")];
  if (named) paths.unshift(besideOrBelow(dirname(objPath), named));
  for (const path of paths) {
    const text = await readPlain(path, "utf8").catch(() => null);
    if (text !== null) return text;
  }
  return null;
}

/** A received OBJ may name a file elsewhere on this machine, or on a server that would be sent the user's login. */
function besideOrBelow(folder: string, name: string): string {
  const path = resolve(folder, name.replaceAll("\\", "/"));
  return isBelow(folder, path) ? path : join(folder, win32.basename(name));
}
