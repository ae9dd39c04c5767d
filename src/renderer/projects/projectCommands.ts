import { create } from "zustand";
import type { Project } from "../../shared/project/project";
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
      const open = askToOpen();
      const file = await window.tirva.project.open();
      if (file) open(await readProjectFile(file), "Φορτώθηκε");
    }),
  );

/** Records that stand in a file of the user as they are. */
const saved = new WeakSet<Project>();

export const isSaved = (project: Project): boolean => saved.has(project);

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
    if (!path) return;
    saved.add(project);
    store().toast(`Αποθηκεύτηκε: ${path}`);
  });
  useSaving.setState({ isSaving: false });
}

/** Goes on with a work as its copy tells it. */
export const recoverProject = (work: string) =>
  attempt("Επαναφορά αυτόματης αποθήκευσης", () =>
    busyWhile("Επαναφορά έργου…", async () => {
      const open = askToOpen();
      const stored = await window.tirva.snapshots.readAutosave(work);
      if (!stored) throw new Error("Το αντίγραφο δεν διαβάζεται πια.");
      open(await readProject(stored), "Επαναφέρθηκε η αυτόματη αποθήκευση", work);
    }),
  );

let asked = 0;
/** What was opened last in this way, and when that was asked for. */
let last = { opened: -1, asked: 0 };

/**
 * A large project takes seconds to read, and the user may have gone on meanwhile: it only takes the place of what was open
 * when it was asked for, or of a project that was asked for earlier.
 */
function askToOpen(): (stored: unknown, how: string, work?: string) => void {
  const own = ++asked;
  const { opened } = store().ui;
  return (stored, how, work) => {
    const isNow = (opening: number) => store().ui.opened === opening;
    if (!isNow(opened) && !(isNow(last.opened) && last.asked < own)) {
      return store().toast("Το έργο που διάλεξες πρώτα δεν άνοιξε, γιατί στο μεταξύ άνοιξε άλλο.");
    }
    store().loadProject(stored, work);
    last = { opened: store().ui.opened, asked: own };
    store().toast(`${how}: ${store().project.name}`);
  };
}
