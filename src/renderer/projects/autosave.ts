import { create } from "zustand";
import type { Project } from "../../shared/project/project";
import { summaryOf } from "../../shared/project/snapshot";
import { type StageId, stageIndex } from "../../shared/project/stages";
import { messageOf } from "../../shared/text/messageOf";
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
/** Records that wait for the disk, at most one a project. */
let queue: Project[] = [];
let writing: Promise<void> | null = null;
/** `updatedAt` of the project at its last snapshot. */
let lastSnapshot = "";
/** When closing the window last had to wait for a save; 0 when something has changed since. */
let heldAt = 0;

/** Saves a while after every change, and keeps a snapshot whenever the user goes on to a later stage. */
export function startAutosave(): () => void {
  if (started) return () => {};
  started = true;
  let { project, ui } = useStore.getState();

  const unsubscribe = useStore.subscribe((state) => {
    if (state.project !== project) {
      const left = project;
      project = state.project;
      if (left.id !== project.id) onProjectSwitch(left);
      schedule();
      // A new image of the AI was paid for: whoever loses it pays again.
      if (left.id === project.id && left.aiImages.length < project.aiImages.length) autosaveNow();
    }
    if (state.ui.stage !== ui.stage) {
      const left = ui.stage;
      if (stageIndex(state.ui.stage) > stageIndex(left)) {
        takeSnapshot(`Μετά το στάδιο «${STAGE_LABEL[left]}»`, left).catch(() => {});
      }
    }
    ui = state.ui;
  });
  window.addEventListener("beforeunload", holdWindow);

  return () => {
    unsubscribe();
    window.removeEventListener("beforeunload", holdWindow);
    started = false;
  };
}

/** Writes at once; resolves when everything that waited is on disk or has failed. */
export function autosaveNow(): Promise<void> {
  stopTimer();
  return enqueue(useStore.getState().project);
}

/** Answers whether one was written: an unchanged project needs none unless it is forced, an empty one never. */
export async function takeSnapshot(label: string, stage: StageId, force = false): Promise<boolean> {
  const { project } = useStore.getState();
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

/** What isn't on disk yet of the project that was left must not go with it. */
function onProjectSwitch(left: Project): void {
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

function enqueue(project: Project): Promise<void> {
  if (snapshots() && (hasModelOrPlans(project) || project.renders.length > 0)) {
    queue = [...queue.filter(({ id }) => id !== project.id), project];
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
  while (queue.length > 0) {
    const [project, ...later] = queue;
    queue = later;
    try {
      const { at, size } = await window.tirva.snapshots.autosave(projectText(project), summaryOf(project));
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
