import { create } from "zustand";
import { activeFloorOf, emptyProject } from "../../shared/project/projectRecord";
import { annotationActions } from "./actions/annotations";
import { resultActions } from "./actions/results";
import { sessionActions } from "./actions/session";
import { deepFreeze } from "./deepFreeze";
import type { StoreState, UiState } from "./state";
import { storeTools } from "./tools";

const startUi: UiState = {
  stage: "import",
  busy: null,
  error: null,
  toast: null,
  settingsOpen: false,
  helpOpen: false,
  guideOpen: false,
  historyOpen: false,
  stale: {},
};

/** The one project in memory with its way back, what the window shows, and every action that changes them. */
export const useStore = create<StoreState>()((set, get) => {
  const tools = storeTools(set, get);
  return {
    project: emptyProject(),
    history: [],
    future: [],
    gesture: null,
    ui: startUi,
    ...sessionActions(tools),
    ...annotationActions(tools),
    ...resultActions(tools),
  } as unknown as StoreState;
});

export const useActiveFloor = () => useStore((state) => activeFloorOf(state.project));

// A record that is changed in place corrupts the way back without a sound; while developing it throws instead.
if (import.meta.env?.DEV) {
  deepFreeze(useStore.getState().project);
  useStore.subscribe(({ project }) => deepFreeze(project));
}
