import type { Project } from "../../shared/project/project";
import type { StageId } from "../../shared/project/stages";
import { commit } from "./history";
import type { StoreState, UiState } from "./state";

type Change = Partial<StoreState> | ((state: StoreState) => Partial<StoreState>);

/** What the actions work with. */
export interface StoreTools {
  get(): StoreState;
  set(change: Change): void;
  /** Stores an undoable change. */
  commit(next: Project, staleFrom?: StageId): void;
  /** Changes the project without a step back and without `updatedAt`. */
  amend(patch: Partial<Project>): void;
  showUi(patch: Partial<UiState>): void;
  markFresh(stage: StageId): void;
}

export function storeTools(set: StoreTools["set"], get: StoreTools["get"]): StoreTools {
  const showUi = (patch: Partial<UiState>) => set(({ ui }) => ({ ui: { ...ui, ...patch } }));
  return {
    get,
    set,
    commit: (next, staleFrom) => set((state) => commit(state, next, staleFrom)),
    amend: (patch) => set(({ project }) => ({ project: { ...project, ...patch } })),
    showUi,
    markFresh: (stage) => showUi({ stale: { ...get().ui.stale, [stage]: false } }),
  };
}
