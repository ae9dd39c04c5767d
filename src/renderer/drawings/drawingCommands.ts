import type { FolderFile } from "../../shared/channels/folder";
import type { DrawingFile } from "../../shared/channels/records";
import { activeStorey } from "../store/activeStorey";
import { attempt, busyWhile } from "../store/attempt";
import { rememberOpened } from "../store/opened";
import { store } from "../store/store";
import type { Dropped } from "./dropped";
import { cancelReading, useFolder } from "./folderImport";
import { loadFiles, loadPaths, openFolder } from "./loadPaths";
import { storeysOfReading, wholeDrawing } from "./storeysOfReading";
import { failureLine, leftLine, outcomeLine } from "./tellReading";

type Mode = "replace" | "add";

/**
 * The road of every new drawing, dropped on the window or chosen in the dialog. Its plans become the storeys of the
 * project, on top of those that are there, and the interpretation of their layers comes next.
 */
export async function openPlan(find?: () => Promise<Dropped>): Promise<void> {
  if (!find) return store().project.floors.length > 0 ? openDrawing("add") : read(() => openFolder("files"), addPlans);
  let folder: string | undefined;
  const load = async () => {
    const dropped = await find();
    folder = dropped.folder;
    return loadPaths(dropped.paths);
  };
  return read(load, () => addPlans(folder));
}

export function openDrawing(mode: Mode = "replace"): Promise<void> {
  const load = async () => {
    const file = await window.tirva.dxf.open();
    return file !== null && loadFiles(async () => ({ root: "", files: [asRead(file)], skipped: 0 }));
  };
  return mode === "add" ? read(load, addPlans) : read(load, replacePlan, store().project.activeFloorId);
}

const asRead = ({ path, name, text, note }: DrawingFile) =>
  ({ path, name, rel: name, ext: "dxf", size: text.length, kind: "cad", text, note }) as const;

/** Reads files, and hands them over if the project, or the floor that they are for, is still the one on screen. */
function read(load: () => Promise<boolean>, take: () => void, floorId?: string): Promise<void> {
  const isOpen = rememberOpened(store);
  return attempt("Σφάλμα ανάγνωσης αρχείου", () =>
    busyWhile("Άνοιγμα σχεδίου…", async (waiting) => {
      const stop = useFolder.subscribe(({ progress }) => progress && waiting.tell(progress, cancel));
      const isRead = await load().finally(stop);
      if (!isRead) return;
      const { files, items, error } = useFolder.getState();
      const { project, setError, toast } = store();
      if (!isOpen() || (floorId !== undefined && project.activeFloorId !== floorId)) {
        toast(`Το «${files[0]?.name}» δεν φορτώθηκε, γιατί στο μεταξύ άλλαξε το έργο.`);
        return;
      }
      const hasDrawing = items.some(({ dxf }) => dxf);
      if (hasDrawing) take();
      setError(error ?? failureLine(files, hasDrawing));
    }),
  );
}

function cancel(): void {
  cancelReading();
  store().toast("Η ανάγνωση των σχεδίων ακυρώθηκε.");
}

function addPlans(folder?: string): void {
  if (loadWhole("add")) return;
  const { project, loadStoreys, toast } = store();
  const { files, root } = useFolder.getState();
  const storeys = storeysOfReading(project);
  loadStoreys(storeys, folder ?? nameOf(files, root));
  toast(outcomeLine(storeys, files));
}

/** The plan of the same storey takes the active floor's place, else the largest. */
function replacePlan(): void {
  if (loadWhole("replace")) return;
  const { project, loadDrawing } = store();
  const { floors, storeyPlans, basements } = storeysOfReading({ floors: [] });
  const id = storeyPlans[basements + activeStorey() - (project.params?.basements ?? 0)];
  const [largest] = floors.toSorted((a, b) => b.dxf.entities.length - a.dxf.entities.length);
  const { dxf, interpretation } = floors.find((floor) => floor.id === id) ?? largest;
  loadDrawing({ dxf, interpretation }, "replace");
}

/** Hands over a drawing that doesn't come apart; answers whether there is one. */
function loadWhole(mode: Mode): boolean {
  const drawing = wholeDrawing();
  if (!drawing) return false;
  store().loadDrawing(drawing, mode);
  const { files } = useFolder.getState();
  const how = files.find(({ note }) => note)?.note;
  store().toast([how, leftLine([], files)].filter(Boolean).join(" ") || null);
  return true;
}

/** The name of a single drawing, of several that of their folder. */
function nameOf(files: readonly FolderFile[], root: string): string {
  const drawings = files.filter(({ kind }) => kind === "cad");
  const folder = root.split(/[/\\]/).findLast((step) => step !== "") ?? "";
  // Copies of dropped files lie in a folder that has only a number.
  return drawings.length > 1 && !/^\d*$/.test(folder) ? folder : drawings[0].name;
}
