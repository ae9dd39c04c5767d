import type { OpenedModel } from "../../shared/channels/records";
import { decodeTextBuffer } from "../../shared/text/decode";
import type { ModelSource } from "./importModelFile";

/** Bytes that a browser holds as one text. */
const LONGEST_TEXT = 536_000_000;

/** What a chosen file says. Only a worker has the time for it. */
export async function modelSource({ content, ...file }: OpenedModel): Promise<ModelSource> {
  if (file.ext !== "glb" && content.size > LONGEST_TEXT) {
    throw new Error("Το αρχείο είναι πολύ μεγάλο για να διαβαστεί: εξήγαγέ το ξανά σε μικρότερα μέρη.");
  }
  const bytes = new Uint8Array(await content.arrayBuffer());
  return file.ext === "glb" ? { ...file, data: bytes } : { ...file, text: decodeTextBuffer(bytes) };
}
