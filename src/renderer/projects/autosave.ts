import { create } from "zustand";
import type { Project } from "../../shared/project/project";
import { summaryOf } from "../../shared/project/snapshot";
import { type StageId, stageIndex } from "../../shared/project/stages";
import { messageOf } from "../../shared/text/messageOf";
import { storeTyped } from "../lib/storeTyped";
import type { StoreState } from "../store/state";
import { useStore } from "../store/store";
import { projectText } from "./projectText";

interface AutosaveStatus {
  /** As the host tells it. */
  lastAt: string | null;
  lastSize: number;
  /** A change waits for its autosave, or the write is under way. */
  pending: boolean;
  error: string | null;
  /** Since the page started. */
  snapshotsTaken: number;
}

export const useAutosave = create<AutosaveStatus>()(() => ({
  lastAt: null,
  lastSize: 0,
  pending: false,
  error: null,
  snapshotsTaken: 0,
}));

export const DEBOUNCE_MS = 6000;

/** Stage names for the version history. */
export const STAGE_LABEL: Readonly<Record<StageId, string>> = {
  import: "Εισαγωγή",
  plan3d: "3D κάτοψη",
  interpret: "Ερμηνεία",
  params: "Παράμετροι",
  bim: "BIM",
  scene: "Σκηνή",
  render: "Render",
  ai: "AI εικόνες",
  export: "Εξαγωγές",
};

let started = false;
let timer: ReturnType<typeof setTimeout> | null = null;
/** Works that wait for the disk with their newest record. */
const queue = new Map<string, Project>();
let writing: Promise<void> | null = null;
/** `updatedAt` of the project at its last snapshot. */
let lastSnapshot = "";
/** When closing the window last had to wait for a save; 0 when something has changed since. */
let heldAt = 0;

/** Saves a while after every change, and keeps a snapshot whenever the user goes on to a later stage. */
export function startAutosave(): () => void {
  if (started) return () => {};
  started = true;
  const unsubscribe = useStore.subscribe((state, left) => {
    // What was only opened has a file or a copy already.
    if (state.ui.work !== left.ui.work) return onLeave(left);
    if (state.project !== left.project) {
      schedule();
      // A new image of the AI was paid for: whoever loses it pays again.
      if (left.project.aiImages.length < state.project.aiImages.length) autosaveNow();
    }
    if (state.future.length === 0) keepUndone(left);
    if (state.ui.opened === left.ui.opened) keepVersions(state, left);
  });
  window.addEventListener("beforeunload", holdWindow);

  return () => {
    unsubscribe();
    window.removeEventListener("beforeunload", holdWindow);
    started = false;
  };
}

function keepVersions(state: StoreState, left: StoreState): void {
  const { stage } = left.ui;
  // A step back has a way forward.
  const isLoad = state.future.length === 0 && left.project.stageStamps.import !== state.project.stageStamps.import;
  if (isLoad) keep(left.project, "Πριν από νέο σχέδιο ή μοντέλο", stage).catch(() => {});
  if (stageIndex(state.ui.stage) > stageIndex(stage)) {
    takeSnapshot(`Μετά το στάδιο «${STAGE_LABEL[stage]}»`, stage).catch(() => {});
  }
}

/** A few steps back are meant. Whoever goes back further may only have held the keys. */
const FAR_BACK = 5;

/** Of what was undone no copy is left, once the state after it is on disk and there is no way forward. */
function keepUndone({ future, ui }: StoreState): void {
  const last = future.at(-1);
  if (last && future.length >= FAR_BACK) keep(last, "Πριν από τις αναιρέσεις", ui.stage).catch(() => {});
}

/** Writes at once; resolves when everything that waited is on disk or has failed. */
export function autosaveNow(): Promise<void> {
  stopTimer();
  return enqueue(useStore.getState());
}

/** Resolves when the work that was just left is on disk or has failed. */
export async function leftIsKept(): Promise<void> {
  // It is queued while the store tells all who watch it.
  await Promise.resolve();
  await writing;
}

/** Answers whether one was written: an unchanged project needs none unless it is forced, an empty one never. */
export const takeSnapshot = (label: string, stage: StageId, force = false): Promise<boolean> =>
  keep(useStore.getState().project, label, stage, force);

async function keep(project: Project, label: string, stage: StageId, force = false): Promise<boolean> {
  if (!force && project.updatedAt === lastSnapshot) return false;
  if (!hasModelOrPlans(project) || !snapshots()) return false;
  lastSnapshot = project.updatedAt;
  try {
    await window.tirva.snapshots.add(projectText(project), label, stage, summaryOf(project));
  } catch (error) {
    lastSnapshot = "";
    throw error;
  }
  useAutosave.setState(({ snapshotsTaken }) => ({ snapshotsTaken: snapshotsTaken + 1 }));
  return true;
}

/** What isn't on disk yet of the work that was left must not go with it. */
function onLeave(left: StoreState): void {
  lastSnapshot = "";
  if (!isUnsaved()) return;
  stopTimer();
  enqueue(left);
}

function schedule(): void {
  stopTimer();
  heldAt = 0;
  timer = setTimeout(autosaveNow, DEBOUNCE_MS);
  useAutosave.setState({ pending: true });
}

function stopTimer(): void {
  if (timer) clearTimeout(timer);
  timer = null;
}

function enqueue(state: StoreState): Promise<void> {
  const { project, ui } = state;
  keepUndone(state);
  if (snapshots() && (hasModelOrPlans(project) || project.renders.length > 0)) {
    queue.delete(ui.work);
    queue.set(ui.work, project);
    writing ??= writeQueue().finally(() => {
      writing = null;
      settle();
    });
  }
  settle();
  return writing ?? Promise.resolve();
}

/** One write at a time: a project may take seconds, and what changes meanwhile is written after it. */
async function writeQueue(): Promise<void> {
  for (const [work, project] of queue) {
    queue.delete(work);
    try {
      const summary = { ...summaryOf(project), work };
      const { at, size } = await window.tirva.snapshots.autosave(projectText(project), summary);
      takeBack();
      useAutosave.setState({ lastAt: at, lastSize: size, error: null });
    } catch (error) {
      fail(error);
    }
  }
}

/** Said once in the window's error line: a user who doesn't open the history must know too. */
function fail(error: unknown): void {
  const message = messageOf(error);
  if (!useAutosave.getState().error) useStore.getState().setError(failureText(message));
  useAutosave.setState({ error: message });
}

function takeBack(): void {
  const { ui, setError } = useStore.getState();
  const { error } = useAutosave.getState();
  if (error && ui.error === failureText(error)) setError(null);
}

const failureText = (message: string) => `Αυτόματη αποθήκευση: ${message}`;

export const isSaveFailure = (message: string | null): boolean =>
  message === failureText(useAutosave.getState().error ?? "");

/** Something waits that no write under way brings to the disk. */
export const isUnsaved = (): boolean => timer !== null || useAutosave.getState().error !== null;

const settle = () => useAutosave.setState({ pending: timer !== null || writing !== null });

/** Whoever closes a window again so soon has read why it stayed. */
const MEANS_IT_MS = 20_000;

/**
 * Closing waits for what isn't on disk yet; the window's shell tries again by itself. When the disk doesn't take it, the
 * window stays and says so.
 */
function holdWindow(event: BeforeUnloadEvent): void {
  storeTyped();
  if (isUnsaved() && !writing && Date.now() - heldAt > MEANS_IT_MS) {
    heldAt = Date.now();
    useAutosave.setState({ error: null });
    autosaveNow();
  }
  if (writing) event.preventDefault();
}

const hasModelOrPlans = ({ floors, bim, site }: Project): boolean => floors.length > 0 || bim !== null || site !== null;

/** Absent where no host stands behind the page. */
const snapshots = () => window.tirva?.snapshots;
