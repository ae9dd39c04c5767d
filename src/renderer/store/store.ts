import { create } from "zustand";
import { activeFloorOf, emptyProject } from "../../shared/project/projectRecord";
import { annotationActions } from "./actions/annotations";
import { floorActions } from "./actions/floors";
import { loaderActions } from "./actions/loaders";
import { modelActions } from "./actions/model";
import { resultActions } from "./actions/results";
import { sceneActions } from "./actions/scene";
import { sessionActions } from "./actions/session";
import { siteActions } from "./actions/site";
import { deepFreeze } from "./deepFreeze";
import { nameWork } from "./opened";
import type { StoreState, UiState } from "./state";
import { storeTools } from "./tools";

const START: UiState = {
  stage: "import",
  opened: 0,
  work: nameWork(0),
  busy: null,
  cancel: null,
  stop: null,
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
    ui: START,
    ...sessionActions(tools),
    ...floorActions(tools),
    ...modelActions(tools),
    ...loaderActions(tools),
    ...siteActions(tools),
    ...sceneActions(tools),
    ...annotationActions(tools),
    ...resultActions(tools),
  };
});

/** The store as it is now, for whoever acts and doesn't show. */
export const store = (): StoreState => useStore.getState();

export const useActiveFloor = () => useStore((state) => activeFloorOf(state.project));

/** Whether something runs that the user has to wait for. */
export const useIsBusy = () => useStore(({ ui }) => ui.busy !== null);

// A record that is changed in place corrupts the way back without a sound; while developing it throws instead.
if (import.meta.env?.DEV) {
  deepFreeze(useStore.getState().project);
  useStore.subscribe(({ project }) => deepFreeze(project));
}
