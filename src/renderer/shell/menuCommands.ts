import type { MenuCommand } from "../../shared/channels/pushes";
import { useAccount } from "../account/account";
import { testClaude } from "../account/testClaude";
import { openPlan } from "../drawings/drawingCommands";
import { newProject, openProject, saveProject } from "../projects/projectCommands";
import { exportIfc } from "../stages/export/exportIfc";
import { attempt } from "../store/attempt";
import { store } from "../store/store";

/** What the application menu asks of the page. */
const COMMANDS: Record<MenuCommand, () => unknown> = {
  new: newProject,
  "open-dxf": () => openPlan(),
  "open-project": openProject,
  "save-project": saveProject,
  "export-ifc": exportIfc,
  settings: () => store().openSettings(true),
  help: () => store().openHelp(true),
  guide: () => store().openGuide(true),
  history: () => store().openHistory(true),
  undo: () => store().undo(),
  redo: () => store().redo(),
  "test-claude": () => attempt("Έλεγχος σύνδεσης", async () => store().toast((await testClaude()).message)),
};

export const onMenuCommand = (command: MenuCommand): void => {
  // The menu and its keys reach the page behind the gate.
  if (!useAccount.getState().locked) COMMANDS[command]();
};
