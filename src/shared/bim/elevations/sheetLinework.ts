import { explodeInsert } from "../../dxf/explode";
import type { DxfEntity, DxfModel, PolylineEntity } from "../../dxf/model";
import { arcPoints, bulgePolyline } from "../../geometry/curve";
import type { Point } from "../../geometry/vector";
import { shownDrawing } from "../../interpretation/hiddenLayers";
import { parseLevelText } from "../../interpretation/levelText";

/** A drawing as lines and texts, in metres of its sheet. */
export interface SheetLinework {
  /** Four numbers for each: x1, y1, x2, y2. */
  segs: number[];
  texts: SheetText[];
  levels: LevelMark[];
}

export interface SheetText {
  t: string;
  x: number;
  y: number;
  h: number;
  /** Radians. */
  r: number;
}

/** A spot level: what it says, and where it stands. */
export interface LevelMark {
  value: number;
  y: number;
}

const MOST_TEXTS = 3000;
const DEEPEST_INSERT = 4;

export function sheetLinework(dxf: DxfModel, toMeters: number, maxSegs = 60_000): SheetLinework {
  const { entities, blocks } = shownDrawing(dxf);
  const k = toMeters || 1;
  const sheet: SheetLinework = { segs: [], texts: [], levels: [] };
  const { segs, texts, levels } = sheet;
  const draw = (path: readonly Point[]) => {
    for (let i = 1; i < path.length && segs.length < 4 * maxSegs; i++) {
      const [[x1, y1], [x2, y2]] = [path[i - 1], path[i]];
      if (Math.abs(x1 - x2) + Math.abs(y1 - y2) >= 1e-9) segs.push(x1 * k, y1 * k, x2 * k, y2 * k);
    }
  };
  const walk = (entity: DxfEntity, depth: number) => {
    switch (entity.kind) {
      case "line":
        return draw([entity.a, entity.b]);
      case "polyline":
        return draw(pathOf(entity));
      case "arc":
        return draw(arcPoints(entity.center, entity.radius, entity.startAngle, entity.endAngle, 12));
      case "circle":
        return draw(arcPoints(entity.center, entity.radius, 0, 2 * Math.PI, 16));
      case "text": {
        const { text: t, position, height, rotation: r } = entity;
        const [x, y] = [position[0] * k, position[1] * k];
        const value = parseLevelText(t);
        if (value !== null) levels.push({ value, y });
        if (texts.length < MOST_TEXTS) texts.push({ t, x, y, h: height * k, r });
        return;
      }
      case "insert":
        if (depth < DEEPEST_INSERT) for (const part of explodeInsert(entity, blocks)) walk(part, depth + 1);
    }
  };
  for (const entity of entities) walk(entity, 0);
  return sheet;
}

function pathOf({ points, bulges, closed }: PolylineEntity): Point[] {
  const path = bulgePolyline(points, bulges, closed);
  return closed && path.length > 0 ? [...path, path[0]] : path;
}

/** How many times larger than its units say a drawing may be, or smaller. */
const SCALES = [
  ...[0.001, 0.002, 0.0025, 0.005, 0.01, 0.02, 0.025, 0.05, 0.1, 0.2, 0.25, 0.5],
  ...[2, 2.5, 4, 5, 10, 20, 25, 40, 50, 100, 200, 250, 500, 1000],
];
/** More say nothing new, and every one is compared with every other. */
const MOST_MARKS = 500;

/**
 * What the drawing's coordinates have to be divided by: the distances between its level marks tell, where a plan in
 * centimetres lies beside elevations in metres, or a copy at 1:100 on a sheet at 1:50.
 */
export function levelScale(levels: readonly LevelMark[]): number {
  const marks = levels.slice(0, MOST_MARKS);
  const ratios = marks.flatMap((a, i) =>
    marks
      .slice(i + 1)
      .filter((b) => Math.abs(b.value - a.value) >= 1)
      .map((b) => (b.y - a.y) / (b.value - a.value)),
  );
  if (ratios.length < 2) return 1;
  const k = middleOf(ratios);
  if (!(k > 0) || Math.abs(k - 1) <= 0.08) return 1;
  return SCALES.find((scale) => Math.abs(k / scale - 1) < 0.04) ?? 1;
}

/** The upper one of two. */
export const middleOf = (values: readonly number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

/** A line that runs along the sheet: x of an upright one, y of a level one, and how far it reaches. */
export interface AxisLine {
  at: number;
  w: number;
  lo: number;
  hi: number;
}

const SHORTEST_LINE = 0.25;
/** Metres beyond which a line counts for no more: a long ground line isn't worth ten sills. */
const MOST_WEIGHT = { vertical: 4, horizontal: 6 };

export function sheetAxisLines({ segs }: Pick<SheetLinework, "segs">): {
  verticals: AxisLine[];
  horizontals: AxisLine[];
} {
  const lines = { verticals: [] as AxisLine[], horizontals: [] as AxisLine[] };
  for (let i = 0; i < segs.length; i += 4) {
    const [x1, y1, x2, y2] = [segs[i], segs[i + 1], segs[i + 2], segs[i + 3]];
    const length = Math.hypot(x2 - x1, y2 - y1);
    if (length < SHORTEST_LINE) continue;
    const slack = 0.004 * length + 0.002;
    if (Math.abs(x2 - x1) <= slack) {
      const w = Math.min(length, MOST_WEIGHT.vertical);
      lines.verticals.push({ at: (x1 + x2) / 2, w, lo: Math.min(y1, y2), hi: Math.max(y1, y2) });
    } else if (Math.abs(y2 - y1) <= slack) {
      const w = Math.min(length, MOST_WEIGHT.horizontal);
      lines.horizontals.push({ at: (y1 + y2) / 2, w, lo: Math.min(x1, x2), hi: Math.max(x1, x2) });
    }
  }
  return lines;
}
