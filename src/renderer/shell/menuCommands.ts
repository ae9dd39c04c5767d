import type { MenuCommand } from "../../shared/channels/pushes";
import { useAccount } from "../account/account";
import { testClaude } from "../account/testClaude";
import { isModalOpen } from "../components/Modal";
import { openPlan } from "../drawings/drawingCommands";
import { storeTyped } from "../lib/storeTyped";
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

/** They change what an open dialog covers, or put something else in its place. */
const BEHIND_DIALOGS: ReadonlySet<MenuCommand> = new Set(["new", "open-dxf", "open-project", "undo", "redo"]);

/** The menu and its keys reach the page behind the gate, and behind every dialog. */
export const onMenuCommand = (command: MenuCommand): void => {
  if (useAccount.getState().locked) return;
  storeTyped();
  if (isModalOpen() && BEHIND_DIALOGS.has(command)) store().toast("Κλείσε πρώτα τον διάλογο που είναι ανοιχτός.");
  else COMMANDS[command]();
};
