import type { Project } from "../../shared/project/project";
import type { StageId } from "../../shared/project/stages";
import { commit, staleAfter } from "./history";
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
  /** The same for what no step is to touch: it is changed in the records of all steps. */
  amendAll(change: (project: Project) => Partial<Project>): void;
  showUi(patch: Partial<UiState>): void;
  markFresh(stage: StageId): void;
  /** All stages after this one. */
  markStale(stage: StageId): void;
}

export function storeTools(set: StoreTools["set"], get: StoreTools["get"]): StoreTools {
  const showUi = (patch: Partial<UiState>) => set(({ ui }) => ({ ui: { ...ui, ...patch } }));
  return {
    get,
    set,
    commit: (next, staleFrom) => set((state) => commit(state, next, staleFrom)),
    amend: (patch) => set(({ project }) => ({ project: { ...project, ...patch } })),
    amendAll: (change) =>
      set(({ project, history, future }) => {
        const amended = (record: Project): Project => ({ ...record, ...change(record) });
        return { project: amended(project), history: history.map(amended), future: future.map(amended) };
      }),
    showUi,
    markFresh: (stage) => showUi({ stale: { ...get().ui.stale, [stage]: false } }),
    markStale: (stage) => showUi({ stale: { ...get().ui.stale, ...staleAfter(stage) } }),
  };
}
