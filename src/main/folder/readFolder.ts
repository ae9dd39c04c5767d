import { dirname, isAbsolute, relative, sep } from "node:path";
import type { FolderFile, FolderRead } from "../../shared/channels/folder";
import { KIND_OF } from "../../shared/channels/folder";
import type { Preferences } from "../../shared/channels/records";
import { extensionOf } from "../files/extensionOf";
import { readContent } from "./readContent";
import { statOf, walk } from "./walk";

const MAX_FILES = 80;
/** Of all contents together: they are sent as one text, which can't be longer than 536 million with its line ends doubled. */
const MAX_CHARACTERS = 350_000_000;

/** Lists the chosen files and folders and reads what the application can use, one file after the other. */
export async function readFolder(
  paths: readonly string[],
  preferences: Preferences = {},
  maxCharacters = MAX_CHARACTERS,
): Promise<FolderRead> {
  const { root, listed } = await list(Array.isArray(paths) ? paths.filter((path) => typeof path === "string") : []);
  const usable = listed.filter((path) => KIND_OF.has(extensionOf(path)));
  const dxfDrawings = new Set(usable.filter((path) => extensionOf(path) === "dxf").map(drawingOf));

  const files: FolderFile[] = [];
  let skipped = listed.length - usable.length;
  let characters = 0;
  for (const path of usable) {
    const hasTwin = extensionOf(path) === "dwg" && dxfDrawings.has(drawingOf(path));
    if (files.length >= MAX_FILES || hasTwin) {
      skipped++;
      continue;
    }
    const entry = await statOf(path);
    if (!entry) continue;
    const file = await readContent(path, relativeTo(root, path), entry.size, preferences);
    const length = contentLength(file);
    const fits = characters + length <= maxCharacters;
    files.push(fits ? file : withoutContent(file));
    if (fits) characters += length;
  }
  return { root, files, skipped };
}

const contentLength = ({ text = "", data = "", dataUrl = "", mtl = "" }: FolderFile): number =>
  text.length + data.length + dataUrl.length + mtl.length;

const withoutContent = ({ text, data, dataUrl, mtl, ...file }: FolderFile): FolderFile => ({
  ...file,
  error: "δεν χώρεσε μαζί με τα υπόλοιπα αρχεία: άνοιξέ το χωριστά",
});

/** The first path that exists gives the root. */
async function list(paths: string[]): Promise<{ root: string; listed: string[] }> {
  let root = "";
  const listed: string[] = [];
  for (const path of paths) {
    const entry = await statOf(path);
    if (!entry) continue;
    const isFolder = entry.isDirectory();
    root ||= isFolder ? path : dirname(path);
    if (isFolder) await walk(path, 0, listed);
    else listed.push(path);
  }
  return { root, listed };
}

/** A DWG and a DXF of the same name are the same drawing. Some systems store accents as characters of their own. */
const drawingOf = (path: string): string => path.slice(0, -".dxf".length).toLowerCase().normalize("NFC");

/** The bare name for a file that was chosen elsewhere. */
function relativeTo(root: string, path: string): string {
  const steps = relative(root, path);
  return isAbsolute(steps) || steps.split(sep)[0] === ".." ? path.slice(dirname(path).length + 1) : steps;
}
