import { constants } from "node:fs";
import { extensionOf } from "../files/extensionOf";
import { openPlain } from "../files/readPlain";

/** What stands near the beginning of each kind of drawing and model, and in no letter or list of passwords. */
const SIGNS: Readonly<Record<string, RegExp>> = {
  dwg: /^AC1\d{3}/,
  dxf: /^AC1\d{3}|^AutoCAD Binary DXF|^[ \t]*SECTION[ \t\r]*$/m,
  ifc: /^ISO-10303-21|=[ \t]*IFC[A-Z0-9]+[ \t]*\(/m,
  obj: /^[ \t]*v[ \t]+[-+.\d]/m,
  glb: /^glTF/,
  gltf: /"(asset|accessors|meshes)"\s*:/,
};

const HEAD = 1_000_000;

/** Whether a file is the drawing or model that its name promises. */
export async function isWhatItSays(path: string): Promise<boolean> {
  const file = await openPlain(path, constants.O_RDONLY).catch(() => null);
  if (!file) return false;
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(HEAD), 0, HEAD, 0);
    return SIGNS[extensionOf(path)]?.test(buffer.toString("latin1", 0, bytesRead)) ?? false;
  } catch {
    return false;
  } finally {
    await file.close();
  }
}
