import { explodeInsert } from "../../shared/dxf/explode";
import type { DxfEntity, DxfModel, HatchEntity, TextEntity } from "../../shared/dxf/model";
import { type BBox, bboxOfPoints } from "../../shared/geometry/box";
import { bulgePolyline, sweepAngle } from "../../shared/geometry/curve";
import type { Point } from "../../shared/geometry/vector";
import { makePatches, type Patch } from "./patches";

/** Entities of one layer, ready to be painted in one colour. */
export interface PlanRun {
  layer: string;
  areas: Patch[];
  lines: Patch[];
  texts: TextEntity[];
}

/** "drawn": later entities lie over earlier ones. "layers": one run a layer, where their order can't be seen. */
export type RunOrder = "drawn" | "layers";

const prepared = new WeakMap<DxfModel, Partial<Record<RunOrder, PlanRun[]>>>();

/** The whole drawing with its insertions, prepared once. */
export function planRuns(model: DxfModel, order: RunOrder): readonly PlanRun[] {
  let runs = prepared.get(model);
  if (!runs) {
    runs = {};
    prepared.set(model, runs);
  }
  runs[order] ??= prepare(model, order);
  return runs[order];
}

function prepare(model: DxfModel, order: RunOrder): PlanRun[] {
  const runs: { layer: string; entities: DxfEntity[] }[] = [];
  const ofLayer = new Map<string, DxfEntity[]>();
  const add = (entity: DxfEntity) => {
    const { layer } = entity;
    const last = order === "drawn" ? runs.at(-1) : undefined;
    let entities = order === "drawn" ? (last?.layer === layer ? last.entities : undefined) : ofLayer.get(layer);
    if (!entities) {
      entities = [];
      runs.push({ layer, entities });
      ofLayer.set(layer, entities);
    }
    entities.push(entity);
  };
  for (const entity of model.entities) {
    if (entity.kind === "insert") explodeInsert(entity, model.blocks).forEach(add);
    else add(entity);
  }
  return runs.map(({ layer, entities }) => runOf(layer, entities));
}

type Stroked = { points: Point[] } | { center: Point; radius: number; start: number; sweep: number };

function runOf(layer: string, entities: readonly DxfEntity[]): PlanRun {
  const run: PlanRun = { layer, areas: [], lines: [], texts: [] };
  const strokes: Stroked[] = [];
  for (const entity of entities) {
    if (entity.kind === "text") run.texts.push(entity);
    else if (entity.kind === "hatch") run.areas.push(...areaOf(entity));
    else {
      const stroke = strokeOf(entity);
      if (stroke) strokes.push(stroke);
    }
  }
  run.lines = makePatches(strokes, boxOfStroke, traceStroke);
  return run;
}

function areaOf({ loops }: HatchEntity): Patch[] {
  const box = bboxOfPoints(loops.flat());
  if (!box) return [];
  return makePatches(
    [loops],
    () => box,
    (path, rings, origin) => {
      for (const ring of rings) tracePoints(path, ring, origin);
    },
  );
}

function strokeOf(entity: DxfEntity): Stroked | null {
  switch (entity.kind) {
    case "line":
      return { points: [entity.a, entity.b] };
    case "polyline": {
      const points = bulgePolyline(entity.points, entity.bulges, entity.closed);
      if (points.length < 2) return null;
      // Line ends are round, so a line back to the start looks closed; closing a path costs Chromium its whole length.
      if (entity.closed) points.push(points[0]);
      return { points };
    }
    case "arc":
      return { ...entity, start: entity.startAngle, sweep: sweepAngle(entity.startAngle, entity.endAngle) };
    case "circle":
      return { ...entity, start: 0, sweep: 2 * Math.PI };
    default:
      return null;
  }
}

function boxOfStroke(stroke: Stroked): BBox {
  if ("points" in stroke) return bboxOfPoints(stroke.points) as BBox;
  const {
    center: [x, y],
    radius,
  } = stroke;
  return { minX: x - radius, minY: y - radius, maxX: x + radius, maxY: y + radius };
}

function traceStroke(path: Path2D, stroke: Stroked, origin: Point): void {
  if ("points" in stroke) {
    tracePoints(path, stroke.points, origin);
    return;
  }
  const { center, radius, start, sweep } = stroke;
  const x = center[0] - origin[0];
  const y = center[1] - origin[1];
  path.moveTo(x + radius * Math.cos(start), y + radius * Math.sin(start));
  path.arc(x, y, radius, start, start + sweep);
}

function tracePoints(path: Path2D, points: readonly Point[], [ox, oy]: Point): void {
  points.forEach(([x, y], i) => {
    if (i === 0) path.moveTo(x - ox, y - oy);
    else path.lineTo(x - ox, y - oy);
  });
}
