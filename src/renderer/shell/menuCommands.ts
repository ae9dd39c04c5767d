import type { MenuCommand } from "../../shared/channels/pushes";
import { testClaude } from "../account/testClaude";
import { openPlan } from "../drawings/drawingCommands";
import { newProject, openProject, saveProject } from "../projects/projectCommands";
import { exportIfc } from "../stages/export/exportIfc";
import { attempt } from "../store/attempt";
import { store } from "../store/store";

/** What the application menu asks of the page. A command without an entry here has no menu entry yet. */
const COMMANDS: Partial<Record<MenuCommand, () => unknown>> = {
  new: newProject,
  "open-dxf": () => openPlan(),
  "open-project": openProject,
  "save-project": saveProject,
  "export-ifc": exportIfc,
  history: () => store().openHistory(true),
  undo: () => store().undo(),
  redo: () => store().redo(),
  "test-claude": () => attempt("Έλεγχος σύνδεσης", async () => store().toast((await testClaude()).message)),
};

export const onMenuCommand = (command: MenuCommand): void => {
  COMMANDS[command]?.();
};
