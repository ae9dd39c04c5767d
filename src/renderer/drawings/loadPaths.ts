import type { FolderFile, FolderRead } from "../../shared/channels/folder";
import type { SheetFile } from "../../shared/project/readSheets";
import { heuristicStudy } from "../../shared/reading/study/heuristicStudy";
import type { FolderItem } from "../../shared/reading/study/records";
import { messageOf } from "../../shared/text/messageOf";
import { fewAtOnce } from "../lib/fewAtOnce";
import { whileOpen } from "../store/attempt";
import type { Dropped } from "./dropped";
import { beginReading, type FolderReading, NOTHING, rebuild, useFolder } from "./folderImport";
import { readDrawing } from "./readDrawing";

/** Lets the user choose; without a choice nothing changes. */
export async function openFolder(mode: "files" | "folder"): Promise<boolean> {
  return loadPaths(await whileOpen(window.tirva.folder.pick(mode)));
}

/** Whoever drops a folder without drawings hears of it. */
export const loadDropped = ({ paths }: Dropped): Promise<boolean> => loadFiles(() => window.tirva.folder.read(paths));

export const loadPaths = async (paths: readonly string[]): Promise<boolean> =>
  paths.length > 0 && loadFiles(() => window.tirva.folder.read([...paths]));

/**
 * Reads files into a new list of sheets and answers whether it is the one on show: a newer reading ends an older one.
 * What fails is told by the store's `error`.
 */
export async function loadFiles(fetch: () => Promise<FolderRead>): Promise<boolean> {
  const own = beginReading("Ανάγνωση αρχείων (τα DWG διαβάζονται απευθείας ή μέσω ODA)…");
  try {
    const ended = new Promise<never>((_, reject) => own.signal.addEventListener("abort", reject));
    const { root, files: fetched, skipped, unread = 0 } = await Promise.race([fetch(), ended]);
    const read = await fewAtOnce(fetched, (file) => parse(own, file));
    if (!own.isWanted) return false;
    for (const [fileIndex, { drawing }] of read.entries()) if (drawing) own.parsed.set(fileIndex, drawing);
    const files = read.map(({ file }) => file);
    const { items, fileNotes } = rebuild(files, {}, []);
    useFolder.setState({
      status: "ready",
      progress: "",
      root,
      files,
      skipped,
      unread,
      items,
      fileNotes,
      study: heuristicStudy(items, files),
      baseModel: baseModelOf(files, items),
      error: files.length > 0 ? null : NO_FILES,
    });
  } catch (error) {
    if (own.isWanted) useFolder.setState({ ...NOTHING, error: `Σφάλμα ανάγνωσης: ${messageOf(error)}` });
  }
  return own.isWanted;
}

const NO_FILES =
  "Δεν βρέθηκαν αρχεία που να μπορεί να διαβάσει η Tirva (DXF, DWG, IFC, OBJ, GLB, PDF, εικόνες, κείμενα).";

/** The file without its text, which is as large as its drawing. */
async function parse(own: FolderReading, file: FolderFile): Promise<{ file: FolderFile; drawing?: SheetFile }> {
  if (file.kind !== "cad" || file.text === undefined || !own.isWanted) return { file };
  useFolder.setState({ progress: `Ανάλυση σχεδίου ${file.name}…` });
  await new Promise((resolve) => setTimeout(resolve));
  const { text, ...rest } = file;
  try {
    return { file: rest, drawing: await readDrawing(text, file.name, own.signal) };
  } catch (error) {
    return { file: { ...rest, error: `δεν αναλύθηκε: ${messageOf(error)}` } };
  }
}

function baseModelOf(files: readonly FolderFile[], items: readonly FolderItem[]): number | null {
  const ifc = files.findIndex(({ ext, error }) => ext === "ifc" && !error);
  const hasPlan = items.some(({ sheet }) => sheet.kind === "plan" && sheet.use);
  const model = ifc < 0 && !hasPlan ? files.findIndex(({ kind, error }) => kind === "model" && !error) : ifc;
  return model < 0 ? null : model;
}
