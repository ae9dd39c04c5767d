import { basename, dirname, relative } from "node:path";
import type { FolderFile, FolderRead } from "../../shared/channels/folder";
import type { Preferences } from "../../shared/channels/records";
import { extensionOf } from "../files/extensionOf";
import { isBelow } from "../files/isBelow";
import { readContent } from "./readContent";
import { addFile, isDrawingOrModel, kindOf, type Listing, placeOf, statOf, walk } from "./walk";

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
  const usable = listed.filter(kindOf);
  const dxfDrawings = new Set(usable.filter((path) => extensionOf(path) === "dxf").map(drawingOf));

  const wanted = usable.filter((path) => extensionOf(path) !== "dwg" || !dxfDrawings.has(drawingOf(path)));
  // However many photographs lie before them.
  const chosen = new Set(
    [...wanted.filter(isDrawingOrModel), ...wanted.filter((path) => !isDrawingOrModel(path))].slice(0, MAX_FILES),
  );

  const files: FolderFile[] = [];
  let characters = 0;
  for (const path of wanted.filter((path) => chosen.has(path))) {
    const entry = await statOf(path);
    if (!entry) continue;
    const file = await readContent(path, relativeTo(root, path), entry.size, preferences);
    const length = contentLength(file);
    const fits = characters + length <= maxCharacters;
    files.push(fits ? file : withoutContent(file));
    if (fits) characters += length;
  }
  const unread = wanted.length - chosen.size;
  return { root, files, skipped: listed.length - chosen.size, ...(unread > 0 && { unread }) };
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
  const homes = (await Promise.all(paths.map(placeOf))).filter((place) => place !== null);
  const listing: Listing = { homes, files: new Map(), folders: new Set(), photographs: 0 };
  for (const path of paths) {
    const [entry, place] = [await statOf(path), await placeOf(path)];
    if (!entry || place === null) continue;
    const isFolder = entry.isDirectory();
    root ||= isFolder ? path : dirname(path);
    if (isFolder) await walk(path, listing);
    else addFile(listing, path, place);
  }
  return { root, listed: [...listing.files.values()] };
}

/** A DWG and a DXF of the same name are the same drawing. Some systems store accents as characters of their own. */
const drawingOf = (path: string): string => path.slice(0, -".dxf".length).toLowerCase().normalize("NFC");

/** The bare name for a file that was chosen elsewhere. */
const relativeTo = (root: string, path: string): string =>
  isBelow(root, path) ? relative(root, path) : basename(path);
