import { migrateProject } from "../../../shared/project/migrateProject";
import type { Project } from "../../../shared/project/project";
import { emptyProject } from "../../../shared/project/projectRecord";
import { stageAvailable, staleStages } from "../../../shared/project/stageRules";
import type { StageId } from "../../../shared/project/stages";
import { redo, undo } from "../history";
import { nameWork } from "../opened";
import { services } from "../services";
import type { SessionActions, StoreState } from "../state";
import type { StoreTools } from "../tools";

export function sessionActions({ get, set, commit, amend, showUi, markFresh }: StoreTools): SessionActions {
  const open = (project: Project, stage: StageId, work?: string) =>
    set(({ ui, gesture }): Partial<StoreState> => {
      const opened = ui.opened + 1;
      return {
        project,
        history: [],
        future: [],
        gesture: gesture && { recorded: false },
        ui: { ...ui, stage, opened, work: work ?? nameWork(opened), stale: staleStages(project), error: null },
      };
    });

  /** Over what was loaded it leads to where the work on that project goes on. */
  const step = (move: typeof undo) =>
    set((state): Partial<StoreState> => {
      const { project: left, ui } = state;
      const moved = move(state);
      const { project = left } = moved;
      const isLoad = project.stageStamps.import !== left.stageStamps.import;
      // What the stage on screen shows may be undone.
      if (!isLoad && stageAvailable(project, ui.stage)) return moved;
      // Drawings that were read lie there for a choice again.
      return { ...moved, ui: { ...ui, stage: firstStage(project, left.source === "dxf" ? "plan3d" : "import") } };
    });

  return {
    setStage: (stage) => showUi({ stage }),
    setBusy: (busy, cancel, stop) => showUi({ busy, cancel: cancel ?? null, stop: stop ?? null }),
    setError: (error) => showUi({ error }),
    toast: (toast) => showUi({ toast }),
    openSettings: (settingsOpen) => showUi({ settingsOpen }),
    openHelp: (helpOpen) => showUi({ helpOpen }),
    openTerms: (termsOpen) => showUi({ termsOpen }),
    openGuide: (guideOpen) => showUi({ guideOpen }),
    openHistory: (historyOpen) => showUi({ historyOpen }),

    newProject: () => open(emptyProject(), "import"),
    loadProject(stored, work) {
      const project = migrateProject(stored);
      // It may come from a machine that has more of the library, or was left before its materials had come.
      const { setup: scene, missing } = project.scene
        ? services.resolveLibraryRefs(project.scene)
        : { setup: null, missing: [] };
      open({ ...project, scene }, firstStage(project), work);
      services.installMissingLibrary(missing);
    },
    setProjectName: (name) => commit({ ...get().project, name }),
    completeStage(stage) {
      amend({ stageStamps: { ...get().project.stageStamps, [stage]: new Date().toISOString() } });
      markFresh(stage);
    },

    undo: () => step(undo),
    redo: () => step(redo),
    beginGesture: () => set({ gesture: { recorded: false } }),
    endGesture: () => set({ gesture: null }),
  };
}

/** Where work on a stored project goes on: a stage that its side list shows. */
function firstStage({ plan3d, bim, floors }: Project, empty: StageId = "import"): StageId {
  if (plan3d) return "plan3d";
  if (bim) return "bim";
  return floors.length > 0 ? "interpret" : empty;
}
