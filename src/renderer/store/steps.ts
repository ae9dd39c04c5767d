import type { Project } from "../../shared/project/project";
import type { StageId } from "../../shared/project/stages";
import { store, useStore } from "./store";

/** One step back undoes all that the work stores. Within a gesture it is a part of that gesture's step. */
export function inOneStep<Result>(work: () => Result): Result {
  const { gesture, beginGesture, endGesture } = store();
  if (gesture) return work();
  beginGesture();
  try {
    return work();
  } finally {
    endGesture();
  }
}

/** The same for what arrives while the user may be typing or dragging: it is no part of what they take back then. */
export function inStepOfItsOwn<Result>(work: () => Result): Result {
  const apart = () => {
    if (store().gesture) store().beginGesture();
  };
  apart();
  try {
    return inOneStep(work);
  } finally {
    apart();
  }
}

/** What follows by itself from the last step is none of its own to take back, and ends no way forward. */
export function withoutStep<Result>(work: () => Result): Result {
  const { history, future, gesture } = store();
  const result = work();
  useStore.setState({ history, future, gesture });
  return result;
}

/** The stages, by default all, are no older for what the work changes. */
export function keepingStale<Result>(work: () => Result, stages?: readonly StageId[]): Result {
  const { project: old, ui: before } = store();
  const result = work();
  const kept = stages ? Object.fromEntries(stages.map((stage) => [stage, !!before.stale[stage]])) : before.stale;
  const fresh = stages?.filter((stage) => !before.stale[stage]);
  useStore.setState(({ project, ui }) => ({
    project: project === old ? old : { ...project, ...asFresh(project, old, fresh) },
    ui: { ...ui, stale: stages ? { ...ui.stale, ...kept } : kept },
  }));
  return result;
}

/** The same for the times that tell it when the project is opened again. */
function asFresh({ stageStamps }: Project, { stageChanges }: Project, stages?: readonly StageId[]): Partial<Project> {
  if (!stages) return { stageChanges };
  const now = new Date().toISOString();
  const done = stages.filter((stage) => stageStamps[stage]).map((stage) => [stage, now]);
  return { stageStamps: { ...stageStamps, ...Object.fromEntries(done) } };
}

/** Answers a way to bring all of it back as it is now, as if nothing had been stored since. */
export function rememberProject(): () => void {
  const { project, history, future, gesture, ui } = store();
  const { stale } = ui;
  return () => useStore.setState((now) => ({ project, history, future, gesture, ui: { ...now.ui, stale } }));
}
