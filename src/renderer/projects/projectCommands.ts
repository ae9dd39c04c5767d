import { create } from "zustand";
import { attempt, busyWhile } from "../store/attempt";
import { store } from "../store/store";
import { autosaveNow, isUnsaved } from "./autosave";
import { projectText } from "./projectText";
import { readProject, readProjectFile } from "./readProject";

export function newProject(): void {
  store().newProject();
  store().setError(null);
  store().toast(null);
}

export const openProject = () =>
  attempt("Σφάλμα ανοίγματος έργου", () =>
    busyWhile("Άνοιγμα έργου…", async () => {
      const file = await window.tirva.project.open();
      if (!file) return;
      store().loadProject(await readProjectFile(file));
      store().toast(`Φορτώθηκε: ${store().project.name}`);
    }),
  );

/** A large project takes seconds, and the user works on meanwhile: only the button waits. */
export const useSaving = create(() => ({ isSaving: false }));

export async function saveProject(): Promise<void> {
  if (useSaving.getState().isSaving) return;
  useSaving.setState({ isSaving: true });
  await attempt("Σφάλμα αποθήκευσης", async () => {
    const { project } = store();
    // A large one isn't written twice at the same time without need.
    if (isUnsaved()) void autosaveNow();
    const path = await window.tirva.project.save(projectText(project), project.name);
    if (path) store().toast(`Αποθηκεύτηκε: ${path}`);
  });
  useSaving.setState({ isSaving: false });
}

/** The newest copy, or an older one by its file. */
export const recoverProject = (file?: string) =>
  attempt("Επαναφορά αυτόματης αποθήκευσης", () =>
    busyWhile("Επαναφορά έργου…", async () => {
      const stored = await window.tirva.snapshots.readAutosave(file);
      if (!stored) throw new Error("Το αντίγραφο δεν διαβάζεται πια.");
      store().loadProject(await readProject(stored));
      store().toast(`Επαναφέρθηκε η αυτόματη αποθήκευση: ${store().project.name}`);
    }),
  );
