import { stat } from "node:fs/promises";
import { basename, isAbsolute } from "node:path";
import type { HdriFile } from "../../shared/channels/records";
import { extensionOf } from "../files/extensionOf";
import { readPlain } from "../files/readPlain";
import type { OpenRequest } from "../shell/shell";

const EXTENSIONS = ["hdr", "pic", "rgbe"];

export const OPEN_HDRI: OpenRequest = {
  title: "Άνοιγμα HDRI (equirectangular .hdr)",
  what: "file",
  filters: [{ name: "HDRI", extensions: EXTENSIONS }],
};

/** The longest text that the engine can hold takes this much in base64. */
const MOST_BYTES = 400_000_000;

/**
 * A sky image; null where there is no file. Its path comes from the project, which may be a stranger's and is read as
 * soon as it is opened: nothing but a sky on this machine may come of it, or one of the user's own library, wherever
 * the office keeps that.
 */
export async function readHdri(path: string, isOfLibrary: (path: string) => boolean): Promise<HdriFile | null> {
  if (!EXTENSIONS.includes(extensionOf(path))) {
    throw new Error(`Δεν είναι εικόνα ουρανού (.hdr, .pic, .rgbe): ${basename(path)}`);
  }
  if (!isAbsolute(path) || isDevice(path) || (isRemote(path) && !isOfLibrary(path))) {
    throw new Error("Οι ουρανοί διαβάζονται μόνο από δίσκους του υπολογιστή: αντίγραψε εκεί το αρχείο.");
  }
  const entry = await stat(path).catch(() => null);
  if (!entry?.isFile()) return null;
  if (entry.size > MOST_BYTES) {
    throw new Error(`Η εικόνα ουρανού είναι πολύ μεγάλη (έως ${MOST_BYTES / 1e6} MB): ${basename(path)}`);
  }
  return { path, name: basename(path), data: await readPlain(path, "base64") };
}

/** "\\server\share": asking Windows for it sends the user's login there. */
const isRemote = (path: string): boolean => /^[\\/]{2}/.test(path);

/** "\\.\" and names like "com1". */
const isDevice = (path: string): boolean =>
  /^[\\/]{2}[.?][\\/]/.test(path) || /^(con|prn|aux|nul|com\d|lpt\d)\./i.test(basename(path));
