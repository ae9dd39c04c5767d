import type { DrawingFile } from "../../shared/channels/records";
import { decodeDxfBuffer } from "../../shared/text/decode";

export const isDwg = ({ name }: File): boolean => /\.dwg$/i.test(name);

/** The host reads a file that has a path; without one the page reads what it can by itself. */
export async function readDropped(file: File): Promise<DrawingFile> {
  const path = window.tirva.folder.pathOf(file);
  if (path) return window.tirva.dxf.readPath(path);
  if (isDwg(file)) {
    throw new Error("Το DWG πρέπει να ανοιχτεί από το κουμπί «Άνοιγμα DXF / DWG» (χρειάζεται η διαδρομή του αρχείου).");
  }
  return { path, name: file.name, text: decodeDxfBuffer(new Uint8Array(await file.arrayBuffer())) };
}
