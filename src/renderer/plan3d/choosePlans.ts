import { storeyLabel } from "../../shared/bim/storeyLabel";
import type { DxfModel } from "../../shared/dxf/model";
import type { FolderItem } from "../../shared/reading/study/records";
import { drawingName } from "../../shared/text/drawingName";
import { currentReading, setSheet, useFolder } from "../drawings/folderImport";
import { splitByPieces } from "../drawings/splitByPieces";
import { proposedLine } from "../drawings/tellReading";
import { usePlan3D } from "./progress";
import type { DrawnItem } from "./readSheet";

export const hasDrawing = (item: FolderItem): item is DrawnItem => item.dxf !== undefined;

export const isPlanInUse = ({ sheet }: FolderItem): boolean => sheet.kind === "plan" && sheet.use;

/** Whether a drawing has fewer lines than a single room: solids and texts alone show no plan. */
export const isNearlyEmpty = ({ entities }: DxfModel): boolean => {
  const lines = entities.map((entity) => {
    if (entity.kind === "polyline") return entity.points.length;
    return entity.kind === "line" || entity.kind === "arc" ? 1 : entity.kind === "insert" ? 4 : 0;
  });
  return lines.reduce((sum, count) => sum + count, 0) < 4;
};

const entitiesOf = ({ sheet, dxf }: DrawnItem): number => sheet.entities ?? dxf.entities.length;

const drawingsFound = (): DrawnItem[] => useFolder.getState().items.filter(hasDrawing);

/**
 * Sees to it that a drawing counts as a plan. Where none is known for one, all that stands apart in the files is laid
 * out, and the largest is proposed. The user hears what it looks like.
 */
export async function proposePlans(): Promise<void> {
  const reading = currentReading();
  if (!drawingsFound().some(isPlanInUse)) await splitByPieces();
  const drawings = drawingsFound();
  if (!reading.isWanted || drawings.length === 0 || drawings.some(isPlanInUse)) return;
  const { sheet } = drawings.reduce((largest, item) => (entitiesOf(item) > entitiesOf(largest) ? item : largest));
  usePlan3D.setState({ log: [proposedLine(sheet)] });
  // The user has said nothing of it yet: the assistant may know better.
  setSheet(sheet.id, { kind: "plan", use: true, storey: sheet.storey ?? 0 }, "heuristic");
}

/**
 * Plans go by their storeys, as in a whole building: what is written in one may be the name of a room. Those of one storey
 * are told apart by their titles, and what the user has typed stays.
 */
export const titled = <Plan extends Pick<FolderItem, "sheet">>(plans: readonly Plan[]): Plan[] =>
  plans.map((plan) => {
    const { title, storey, isNamed } = plan.sheet;
    const isOther = ({ sheet }: Plan) => sheet.storey === storey && sheet.title !== title;
    if (isNamed || plans.some(isOther)) return plan;
    return { ...plan, sheet: { ...plan.sheet, title: storeyLabel(storey ?? 0) } };
  });

/**
 * What the project is called: a single drawing's name, or that of the folder of several. Copies of dropped files lie in
 * one that has only a number.
 */
export function planName(folder: string | undefined, chosen: readonly FolderItem[]): string {
  const { root, files } = useFolder.getState();
  const inside = folder ?? root.split(/[/\\]/).findLast((step) => step !== "") ?? "";
  const isAlone = folder === undefined && files.length === 1;
  const name = isAlone || /^\d*$/.test(inside) ? chosen[0]?.sheet.file : inside;
  return drawingName(name || "3D κάτοψη");
}
