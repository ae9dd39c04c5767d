import { unitsOfScale } from "../../shared/dxf/units";
import { interpretPlan } from "../../shared/project/interpretPlan";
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

/** The drawing of a single file that doesn't come apart, or the largest one where no plan is in use. */
export function wholeDrawing(): FloorDrawing | null {
  const { items } = useFolder.getState();
  const drawings = [...currentReading().parsed.values()];
  const [largest] = drawings.sort((a, b) => b.dxf.entities.length - a.dxf.entities.length);
  const { dxf, interpretation, sheets } = largest;
  const plan = items.find((item) => item.dxf && item.sheet.kind === "plan" && item.sheet.use);
  if (plan) {
    // The user may have given it another unit since.
    const holds = interpretation?.units.toMeters === plan.toMeters;
    return drawings.length === 1 && interpretation && holds ? { dxf, interpretation } : null;
  }
  return { dxf, interpretation: interpretation ?? interpretPlan(dxf, unitsOfScale(sheets[0].toMeters)) };
}
