import type { MenuCommand } from "../../shared/channels/pushes";
import { openPlan } from "../drawings/drawingCommands";
import { newProject, openProject, saveProject } from "../projects/projectCommands";
import { exportIfc } from "../stages/export/exportIfc";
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
};

export const onMenuCommand = (command: MenuCommand): void => {
  COMMANDS[command]?.();
};
