/*
 * Opens, saves and recovers projects and drawings through the host, and puts the result in the
 * store. Each command runs in `attempt`, so its promise resolves even when the work fails, and the
 * user reads why in the error line.
 */
import { autosaveNow } from "../lib/autosave";
import { useStore } from "../store/store";

/**
 * Asks for the state at each call: after `loadProject`, `store().project` is the new project, and
 * so is the name in the message.
 */
const store = () => useStore.getState();
const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

/** Runs one of the window's operations; what goes wrong is said in the error line. */
async function attempt(failure: string, work: () => Promise<void>): Promise<void> {
  try {
    await work();
  } catch (error) {
    store().setError(`${failure}: ${messageOf(error)}`);
  }
}

export const openDrawing = (mode: "replace" | "add" = "replace") =>
  attempt("Σφάλμα ανάγνωσης DXF", async () => {
    const file = await window.tirva.dxf.open();
    // Without a file the open project stays as it is, and nothing is said.
    if (!file) return;
    store().loadDxf(file.text, file.name, mode);
    if (file.note) store().toast(file.note);
  });

/** A further drawing becomes the next floor; the first one starts the project. */
export const openPlan = () => openDrawing(store().project.floors.length > 0 ? "add" : "replace");

export const openProject = () =>
  attempt("Σφάλμα ανοίγματος έργου", async () => {
    const record = await window.tirva.project.open();
    if (!record) return;
    store().loadProject(record);
    store().toast(`Φορτώθηκε: ${store().project.name}`);
  });

export const saveProject = () =>
  attempt("Σφάλμα αποθήκευσης", async () => {
    // Taken before the autosave is awaited, so that a project opened meanwhile isn't the one
    // written.
    const { project } = store();
    await autosaveNow();
    const path = await window.tirva.project.save(project, project.name);
    if (path) store().toast(`Αποθηκεύτηκε: ${path}`);
  });

export const recoverProject = () =>
  attempt("Επαναφορά αυτόματης αποθήκευσης", async () => {
    const record = await window.tirva.snapshots.readAutosave();
    if (!record) return;
    store().loadProject(record);
    store().toast(`Επαναφέρθηκε η αυτόματη αποθήκευση: ${store().project.name}`);
  });
