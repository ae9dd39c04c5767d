import type { DrawingFile } from "../../shared/channels/records";
import { activeFloorOf } from "../../shared/project/projectRecord";
import { activeStorey } from "../store/activeStorey";
import { attempt, busyWhile } from "../store/attempt";
import { rememberOpened } from "../store/opened";
import { store } from "../store/store";
import type { Dropped } from "./dropped";
import { cancelReading, useFolder } from "./folderImport";
import { loadDropped, loadFiles, openFolder } from "./loadPaths";
import { openPicker } from "./planPicker";
import { storeysOfReading, wholeDrawing } from "./storeysOfReading";
import { failureLine, leftLine, outcomeLine } from "./tellReading";

type Mode = "replace" | "add";

/**
 * The road of every new drawing, dropped on the window or chosen in the dialog. Plans go on top of the storeys of a
 * building that is there; everything else is shown for a choice first.
 */
export function openPlan(find?: () => Promise<Dropped>): Promise<void> {
  const { floors, plan3d } = store().project;
  if (floors.length === 0 || plan3d) return choosePlans(find);
  if (!find) return openDrawing("add");
  return read(async () => loadDropped(await find()), addPlans);
}

/**
 * Shows what drawings hold for a choice. The picker tells how the reading goes, and what becomes of it.
 */
export async function choosePlans(from: "files" | "folder" | (() => Promise<Dropped>) = "files"): Promise<void> {
  let folder: string | undefined;
  const stop = useFolder.subscribe(({ status }, before) => {
    // Once: whoever goes elsewhere meanwhile stays there.
    if (status !== "reading" || before.status === "reading") return;
    openPicker(folder);
    store().setStage("plan3d");
  });
  await attempt("Σφάλμα ανάγνωσης αρχείου", async () => {
    if (typeof from === "string") {
      await openFolder(from);
      return;
    }
    const dropped = await from();
    folder = dropped.folder;
    await loadDropped(dropped);
  });
  stop();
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
      const { files, unread, items, error } = useFolder.getState();
      const { project, setError, toast } = store();
      if (!isOpen() || (floorId !== undefined && project.activeFloorId !== floorId)) {
        toast(`Το «${files[0]?.name}» δεν φορτώθηκε, γιατί στο μεταξύ άλλαξε το έργο.`);
        return;
      }
      const hasDrawing = items.some(({ dxf }) => dxf);
      if (hasDrawing) take();
      setError(error ?? failureLine(files, hasDrawing, unread));
    }),
  );
}

function cancel(): void {
  cancelReading();
  store().toast("Η ανάγνωση των σχεδίων ακυρώθηκε.");
}

function addPlans(): void {
  // A drawing that doesn't come apart goes on top of the house, a basement below it.
  const isBasement = useFolder.getState().items.some(({ sheet }) => sheet.use && (sheet.storey ?? 0) < 0);
  if (!isBasement && loadWhole("add")) return;
  const { project, loadStoreys, toast } = store();
  const { files } = useFolder.getState();
  const storeys = storeysOfReading(project);
  loadStoreys(storeys);
  // The house may number them anew.
  const added = new Set(storeys.floors.map(({ id }) => id));
  const floors = store().project.floors.filter(({ id }) => added.has(id));
  toast(`${outcomeLine({ ...storeys, floors }, files)} ${SAME_BUILDING}`);
}

const SAME_BUILDING = "Ανήκει στο κτίριο που έχεις ανοιχτό· για άλλο κτίριο διάλεξε «Αρχείο → Νέο έργο».";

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
  const added = mode === "add" && `Προστέθηκε ο όροφος: ${activeFloorOf(store().project)?.name}. ${SAME_BUILDING}`;
  store().toast([added, how, leftLine([], files)].filter(Boolean).join(" ") || null);
  return true;
}
