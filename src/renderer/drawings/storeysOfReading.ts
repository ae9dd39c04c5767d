import type { Project } from "../../shared/project/project";
import type { FloorDrawing } from "../../shared/project/readFloor";
import { type StackedSheets, storeysFromSheets } from "../../shared/project/storeysFromSheets";
import { currentReading, useFolder } from "./folderImport";

/** The storeys that the open reading's plans in use make, with what is to be told of their files. */
export function storeysOfReading(project: Pick<Project, "floors">): StackedSheets {
  const { items, fileNotes } = useFolder.getState();
  const told = items.map((item) => {
    const { interpretation } = item;
    if (!interpretation) return item;
    const notes = [...(fileNotes[item.fileIndex] ?? []), interpretation.notes].join("\n");
    return { ...item, interpretation: { ...interpretation, notes } };
  });
  return storeysFromSheets(told, project);
}

/** The drawing of a single file that doesn't come apart, or the largest one where no plan was found. */
export function wholeDrawing(): FloorDrawing | null {
  const { items } = useFolder.getState();
  const drawings = [...currentReading().parsed.values()];
  const hasPlan = items.some(({ sheet, dxf }) => dxf && sheet.kind === "plan" && sheet.use);
  if (hasPlan && drawings.length > 1) return null;
  const [largest] = drawings.sort((a, b) => b.dxf.entities.length - a.dxf.entities.length);
  return largest?.interpretation ? { dxf: largest.dxf, interpretation: largest.interpretation } : null;
}
