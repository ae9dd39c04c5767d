/*
 * Reads one project file into a record with its content: text for drawings, base64 for PDFs, a
 * JPEG of limited size for pictures. `readContent` finds the kind by extension and calls that
 * kind's entry in `READERS`, which returns only content fields. The limits are checked against the
 * `size` that the caller passes in, before the file is read.
 */
import { basename } from "node:path";
import type { FolderFile } from "../../shared/channels/folder";
import { KIND_OF } from "../../shared/channels/folder";
import type { Preferences } from "../../shared/channels/records";
import { dwgVersionOf, NATIVE_DWG_VERSIONS } from "../../shared/dwg/index";
import { decodeTextBuffer } from "../../shared/text/decode";
import { describeFileError } from "../errors/fileErrors";
import { readDxfPath } from "../files/drawings";
import { extensionOf } from "../files/extensionOf";
import { readModel } from "../files/models";
import { readPlain } from "../files/readPlain";
import { toJpegDataUrl } from "../imageFiles/reencodeImage";

const MB = 1024 * 1024;
const MAX_CAD_BYTES = 120 * MB;
const MAX_MODEL_BYTES = 250 * MB;
const MAX_PDF_BYTES = 12 * MB;
const MAX_TEXT_CHARS = 20000;
const MAX_IMAGE_SIDE = 1400;

type Content = Pick<FolderFile, "text" | "note" | "data" | "dataUrl" | "mtl" | "error">;

/** A file that can't be read says why in its own record: the others are still of use. */
export async function readContent(
  path: string,
  rel: string,
  size: number,
  preferences: Preferences,
): Promise<FolderFile> {
  const ext = extensionOf(path);
  // `readFolder` passes on only files with a known kind; from any other caller an unknown
  // extension is read as text.
  const kind = KIND_OF.get(ext) ?? "text";
  const file = { path, name: basename(path), rel, ext, size, kind };
  try {
    // The `await` has to stay inside the `try`, so that a reader's rejection reaches the `catch`.
    return { ...file, ...(await READERS[kind](path, size, preferences)) };
  } catch (error) {
    return { ...file, error: describeFileError(error) };
  }
}

const READERS: Record<FolderFile["kind"], (path: string, size: number, preferences: Preferences) => Promise<Content>> =
  {
    async cad(path, size, preferences) {
      if (size > MAX_CAD_BYTES) return { error: `πολύ μεγάλο σχέδιο (${megabytes(size)} MB)` };
      // `explain` always rejects, so `text` and `note` come only from a successful read.
      const { text, note } = await readDxfPath(path, preferences).catch((error) => explain(path, error));
      return note ? { text, note } : { text };
    },
    async model(path, size) {
      if (size > MAX_MODEL_BYTES) return { error: `πολύ μεγάλο μοντέλο (${megabytes(size)} MB)` };
      // The model's own path, name and extension are dropped: spread last, they would replace
      // those of the record.
      const { path: _path, name: _name, ext: _ext, ...content } = await readModel(path);
      return content;
    },
    async image(path) {
      const dataUrl = await toJpegDataUrl(await readPlain(path), MAX_IMAGE_SIDE);
      // Null also stands for a picture that `isImageBomb` refuses.
      return dataUrl ? { dataUrl } : { error: "η εικόνα δεν διαβάζεται" };
    },
    async text(path) {
      return { text: shortened(decodeTextBuffer(await readPlain(path))) };
    },
    async pdf(path, size) {
      if (size > MAX_PDF_BYTES) return { error: `PDF ${megabytes(size)} MB — πάνω από το όριο των 12 MB ανά αρχείο` };
      return { data: await readPlain(path, "base64") };
    },
  };

/** Of a damaged DWG its reader says in which bytes, and how to convert one that is too old: neither is of any help. */
async function explain(path: string, error: unknown): Promise<never> {
  // Reads the file a second time, but only after a failure. If this read fails, its error is the
  // one reported.
  const version = dwgVersionOf(await readPlain(path));
  if (!version || !NATIVE_DWG_VERSIONS.has(version.code)) throw error;
  throw new Error("δεν διαβάζεται: έχει χαλάσει ή έχει κωδικό. Αποθήκευσέ το ξανά από το CAD σου.");
}

function shortened(text: string): string {
  // 20001 characters give 1, the count named in the note; exactly 20000 stay whole.
  const more = text.length - MAX_TEXT_CHARS;
  if (more <= 0) return text;
  return `${text.slice(0, MAX_TEXT_CHARS)}\n[… το κείμενο συνεχίζεται: ${more} χαρακτήρες δεν στάλθηκαν]`;
}

const megabytes = (size: number): number => Math.round(size / MB);
