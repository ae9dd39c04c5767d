import { toPx } from "../../src/renderer/plan2d/view";
import type { PlanAnalysis } from "../../src/shared/bim/analysis/types";
import type { DxfModel } from "../../src/shared/dxf/model";
import type { Point } from "../../src/shared/geometry/vector";
import type { FolderItem } from "../../src/shared/reading/study/records";
import { cornersOf, drawLines, drawReading, tracer, whitePaper } from "./picture";

/** Pixels. */
const PER_METRE = 40;

export interface ReadFloor {
  name: string;
  dxf: DxfModel;
  toMeters: number;
  analysis: PlanAnalysis;
}

/** A whole sheet: what each drawing on it was taken for, red where it stayed out, and the plans as they were read. */
export function sheetPicture(dxf: DxfModel, items: readonly FolderItem[], floors: readonly ReadFloor[]): Buffer {
  const { canvas, ctx, view } = whitePaper(dxf.bbox, 1 / (items[0]?.toMeters ?? 1), PER_METRE);
  const at = (p: Readonly<Point>) => toPx(view, p);
  drawLines(ctx, dxf, at);
  for (const { dxf: own, toMeters, analysis } of floors) {
    drawReading(ctx, own, analysis, at, ([x, y]) => [x / toMeters, y / toMeters]);
  }
  ctx.font = "bold 22px sans-serif";
  ctx.lineWidth = 4;
  const trace = tracer(ctx, at);
  for (const { sheet, dxf: own } of items) {
    if (!own?.bbox) continue;
    const floor = floors.find((one) => one.dxf === own);
    const color = floor ? "#1f8f3a" : sheet.use ? "#2f6fe0" : "#d03030";
    ctx.strokeStyle = color;
    ctx.fillStyle = color;
    trace(cornersOf(own.bbox));
    const [x, y] = at([own.bbox.minX, own.bbox.maxY]);
    ctx.fillText(`${floor ? `${floor.name}: ` : ""}${sheet.kind}, ${sheet.title}`, x, y - 8);
  }
  return canvas.toBuffer("image/png");
}
