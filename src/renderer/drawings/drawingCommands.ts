import type { DrawingFile } from "../../shared/channels/records";
import { attempt, busyWhile } from "../store/attempt";
import { store } from "../store/store";
import { isDwg, readDropped } from "./droppedDrawing";
import { readDrawing } from "./readDrawing";

type Mode = "replace" | "add";

/**
 * The road of every new drawing, dropped on the window or chosen in the dialog: the first one starts the project, a
 * further one becomes its next floor, and the interpretation of its layers comes next.
 */
export function openPlan(dropped?: File): Promise<void> {
  const mode = store().project.floors.length > 0 ? "add" : "replace";
  if (!dropped) return openDrawing(mode);
  const busy = isDwg(dropped) ? "Ανάγνωση DWG…" : "Ανάγνωση σχεδίου…";
  return attempt("Σφάλμα ανάγνωσης αρχείου", () => busyWhile(busy, () => load(() => readDropped(dropped), mode)));
}

export const openDrawing = (mode: Mode = "replace"): Promise<void> =>
  attempt("Σφάλμα ανάγνωσης DXF", () => busyWhile("Άνοιγμα σχεδίου…", () => load(window.tirva.dxf.open, mode)));

async function load(fetch: () => Promise<DrawingFile | null>, mode: Mode): Promise<void> {
  const { project, toast } = store();
  /** The drawing that is to be replaced, or the project that is to grow, is still the one on screen. */
  const isAwaited = ({ id, activeFloorId }: typeof project) =>
    id === project.id && (mode === "add" || activeFloorId === project.activeFloorId);

  const file = await fetch();
  if (!file) return;
  const drawing = await readDrawing(file.text, file.name);
  if (!isAwaited(store().project)) {
    toast(`Το «${file.name}» δεν φορτώθηκε, γιατί στο μεταξύ άλλαξε το έργο.`);
    return;
  }
  store().loadDrawing(drawing, mode);
  if (file.note) toast(file.note);
}
