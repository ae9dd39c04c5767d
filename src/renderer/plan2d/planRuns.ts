import { explodeInsert } from "../../shared/dxf/explode";
import type { DxfEntity, DxfModel, TextEntity } from "../../shared/dxf/model";
import { type BBox, bboxOfPoints } from "../../shared/geometry/box";
import { bulgePolyline, sweepAngle } from "../../shared/geometry/curve";
import type { Point } from "../../shared/geometry/vector";
import { hiddenLayers } from "../../shared/interpretation/hiddenLayers";
import { perRecord } from "../../shared/perRecord";
import { boxAround, makePatches, type Patch, patchesOf } from "./patches";

/** Entities of one layer, ready to be painted in one colour. */
export interface PlanRun {
  layer: string;
  /** Around the areas and lines; null without any. */
  box: BBox | null;
  areas: Patch[];
  lines: Patch[];
  texts: TextEntity[];
}

/** "drawn": later entities lie over earlier ones. "layers": one run a layer, for colours that hide their order. */
export type RunOrder = "drawn" | "layers";

/** The whole drawing with its insertions. */
export function planRuns(model: DxfModel, order: RunOrder): readonly PlanRun[] {
  const making = makings(model, order);
  while (!making.runs) goOn(making);
  return making.runs;
}

/** Works on them until then, a little at a time: a large drawing would hold up the page. Answers whether they are there. */
export function prepareRuns(model: DxfModel, order: RunOrder, until: number): boolean {
  const making = makings(model, order);
  while (!making.runs && performance.now() < until) goOn(making);
  return making.runs !== null;
}

interface Making {
  steps: Generator<void, readonly PlanRun[]>;
  runs: readonly PlanRun[] | null;
}

const makings = perRecord(
  (model: DxfModel, order: RunOrder): Making => ({ steps: makeRuns(model, order), runs: null }),
);

function goOn(making: Making): void {
  const { done, value } = making.steps.next();
  if (done) making.runs = value;
}

/** Entities that are looked at in one step. */
const STEP = 1000;

function* makeRuns(model: DxfModel, order: RunOrder): Generator<void, readonly PlanRun[]> {
  const runs: PlanRun[] = [];
  for (const gathered of yield* gather(model, order)) runs.push(yield* runOf(gathered));
  return runs;
}

interface Gathered {
  layer: string;
  entities: DxfEntity[];
}

function* gather(model: DxfModel, order: RunOrder): Generator<void, Gathered[]> {
  const runs: Gathered[] = [];
  const latest = new Map<string, Gathered>();
  const add = (entity: DxfEntity) => {
    const { layer } = entity;
    let run = latest.get(layer);
    if (!run || (order === "drawn" && run !== runs[runs.length - 1])) {
      run = { layer, entities: [] };
      runs.push(run);
      latest.set(layer, run);
    }
    run.entities.push(entity);
  };
  const hidden = hiddenLayers(model);
  for (const [i, entity] of model.entities.entries()) {
    if (i % STEP === STEP - 1) yield;
    if (entity.kind !== "insert") add(entity);
    else {
      const { layer } = entity;
      const members = explodeInsert(entity, model.blocks);
      // A block is hidden with its own layer, whatever its parts lie on.
      for (const member of members) add(hidden.has(layer) ? { ...member, layer } : member);
    }
  }
  return runs;
}

function* runOf({ layer, entities }: Gathered): Generator<void, PlanRun> {
  const areas: Patch[] = [];
  const strokes: Stroke[] = [];
  const texts: TextEntity[] = [];
  for (const [i, entity] of entities.entries()) {
    if (i % STEP === STEP - 1) yield;
    if (entity.kind === "text") texts.push(entity);
    else if (entity.kind === "hatch") areas.push(...areaOf(entity.loops));
    else {
      const stroke = strokeOf(entity);
      if (stroke) strokes.push(stroke);
    }
  }
  const lines: Patch[] = [];
  for (const patch of patchesOf(strokes, traceStroke)) {
    lines.push(patch);
    yield;
  }
  const patches = [...areas, ...lines];
  return { layer, box: patches.length ? boxAround(patches) : null, areas, lines, texts };
}

/** Each hatch by itself: where two lie over each other, their colour is denser. */
function areaOf(loops: readonly Point[][]): Patch[] {
  const box = bboxOfPoints(loops.flat());
  if (!box) return [];
  return makePatches([{ box }], (path, _, origin) => {
    for (const loop of loops) tracePoints(path, loop, origin);
  });
}

interface Stroke {
  box: BBox;
  points?: readonly Point[];
  arc?: { center: Point; radius: number; start: number; sweep: number };
}

function strokeOf(entity: DxfEntity): Stroke | null {
  switch (entity.kind) {
    case "line":
      return strokeAlong([entity.a, entity.b]);
    case "polyline": {
      const points = bulgePolyline(entity.points, entity.bulges, entity.closed);
      if (points.length < 2) return null;
      // Line ends are round, so this looks closed. Path2D.closePath costs Chromium the length of the whole path.
      if (entity.closed) points.push(points[0]);
      return strokeAlong(points);
    }
    case "arc":
      return strokeAround(entity, entity.startAngle, sweepAngle(entity.startAngle, entity.endAngle));
    case "circle":
      return strokeAround(entity, 0, 2 * Math.PI);
    default:
      return null;
  }
}

const strokeAlong = (points: Point[]): Stroke => ({ box: bboxOfPoints(points) as BBox, points });

function strokeAround({ center, radius }: { center: Point; radius: number }, start: number, sweep: number): Stroke {
  const [x, y] = center;
  return {
    box: { minX: x - radius, minY: y - radius, maxX: x + radius, maxY: y + radius },
    arc: { center, radius, start, sweep },
  };
}

function traceStroke(path: Path2D, { points, arc }: Stroke, origin: Point): void {
  if (points) tracePoints(path, points, origin);
  if (!arc) return;
  const { center, radius, start, sweep } = arc;
  const x = center[0] - origin[0];
  const y = center[1] - origin[1];
  path.moveTo(x + radius * Math.cos(start), y + radius * Math.sin(start));
  path.arc(x, y, radius, start, start + sweep);
}

function tracePoints(path: Path2D, points: readonly Point[], [ox, oy]: Point): void {
  path.moveTo(points[0][0] - ox, points[0][1] - oy);
  for (let i = 1; i < points.length; i++) path.lineTo(points[i][0] - ox, points[i][1] - oy);
}
