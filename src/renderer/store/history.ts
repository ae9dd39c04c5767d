import type { Project } from "../../shared/project/project";
import { withKeptViews } from "../../shared/project/roomViews";
import { STAGE_ORDER, type StageId, stageIndex } from "../../shared/project/stages";
import type { Timeline, UiState } from "./state";

export const MAX_HISTORY = 60;

type Changing = Timeline & { ui: UiState };

/** The one way in which an undoable change reaches the store. Stages after `staleFrom` are marked stale. */
export function commit(state: Changing, next: Project, staleFrom?: StageId): Partial<Changing> {
  const joins = state.gesture?.recorded;
  // Marks of stages are the window's; this one has to lie in the project, to go with it through undo and into its file.
  const outdates = staleFrom !== undefined && staleAfter(staleFrom).bim && next.source === "dxf" && next.bim !== null;
  const project = outdates ? { ...next, isModelOutdated: true as const } : next;
  const updatedAt = new Date().toISOString();
  return {
    project: {
      ...withKeptViews(pairPlan3D(project), state.project),
      ...(staleFrom && { stageChanges: { ...next.stageChanges, [staleFrom]: updatedAt } }),
      updatedAt,
    },
    history: joins ? state.history : [...state.history, state.project].slice(-MAX_HISTORY),
    future: [],
    gesture: state.gesture && { recorded: true },
    ...(staleFrom && { ui: { ...state.ui, stale: { ...state.ui.stale, ...staleAfter(staleFrom) } } }),
  };
}

export function undo(state: Timeline): Partial<Timeline> {
  const project = state.history.at(-1);
  if (!project) return {};
  return {
    project: withSatellite(project, state.project),
    history: state.history.slice(0, -1),
    future: [state.project, ...state.future].slice(0, MAX_HISTORY),
    gesture: state.gesture && { recorded: false },
  };
}

export function redo(state: Timeline): Partial<Timeline> {
  const [project, ...future] = state.future;
  if (!project) return {};
  return {
    project: withSatellite(project, state.project),
    history: [...state.history, state.project].slice(-MAX_HISTORY),
    future,
    gesture: state.gesture && { recorded: false },
  };
}

/**
 * A satellite image is paid for and leaves no step of its own: a step back to before it doesn't take it away. Whoever
 * removed one left null.
 */
function withSatellite(project: Project, last: Project): Project {
  const satellite = last.ai.site?.satellite;
  if (!satellite || project.ai.site?.satellite !== undefined) return project;
  return { ...project, ai: { ...project.ai, site: { photos: [], ...project.ai.site, satellite } } };
}

export const staleAfter = (stage: StageId): UiState["stale"] =>
  Object.fromEntries(STAGE_ORDER.slice(stageIndex(stage) + 1).map((later) => [later, true]));

/** A 3D plan and its parameters live and go together: whoever drops one has dropped the other. */
function pairPlan3D(project: Project): Project {
  if (project.plan3d && !project.params?.plan3d) {
    const { plan3d: _, ...rest } = project;
    return rest;
  }
  if (!project.plan3d && project.params?.plan3d) {
    const { plan3d: _, ...params } = project.params;
    return { ...project, params };
  }
  return project;
}
