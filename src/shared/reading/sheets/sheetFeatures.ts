import { explode, reducedTo } from "../../dxf/explode";
import type { DxfEntity, DxfModel, TextEntity } from "../../dxf/model";
import { doorLeaves } from "../../dxf/sizes/doorLeaves";
import { bboxSize } from "../../geometry/box";
import { round } from "../../geometry/vector";
import { shownDrawing } from "../../interpretation/hiddenLayers";
import { parseLevelText } from "../../interpretation/levelText";
import { bboxSide } from "./boxes";
import { kindFromText } from "./sheetWords";

/** What a drawing shows, in metres unless said. */
export interface SheetFeatures {
  /** Hidden ones too, without what insertions hold. */
  entities: number;
  /** Doors that open: a leaf with its swing. Wheels, hooks and trees have arcs too, but no leaves. */
  doorArcs: number;
  /** Doors for the size of the drawing, which may have a scale of its own. */
  swings: number;
  /** Level marks by value; `y` is where they stand, in drawing units. */
  levels: { value: number; y: number }[];
  /** Whether the marks stand at their heights, as on an elevation. */
  levelsVertical: boolean;
  contours: number;
  spots: number;
  /** Whether the drawing lies at the coordinates of a national grid. */
  gridCoords: boolean;
  dims: number;
  /** What may be a title, in large letters first. */
  titles: string[];
  sizeM: [number, number];
  /** The square metres of its rooms, of a plan that doesn't name its storey. */
  floorArea?: number;
  /** The doors to the outside of such a plan, where its outline is closed. */
  waysOut?: number;
}

interface Mark {
  value: number;
  x: number;
  y: number;
}

const MOST_MARKS = 400;
const PLAIN_MARK = /^([-−]?)\s?(\d{1,2})[.,](\d{2})$/;

export function sheetFeatures(drawing: DxfModel, toMeters: number): SheetFeatures {
  const dxf = shownDrawing(drawing);
  let contours = 0;
  let spots = 0;
  const signed: Mark[] = [];
  const marks: Mark[] = [];
  const readText = ({ text, position: [x, y], z }: TextEntity) => {
    const level = parseLevelText(text);
    if (level !== null) signed.push({ value: round(level, 2), x, y });
    else if (isHeight(z)) spots++;
    const value = level ?? plainMark(text);
    if (value !== null && marks.length < MOST_MARKS) marks.push({ value, x, y });
  };
  const blocks = reducedTo(dxf.blocks, mayTellHeight);
  const walk = (entities: readonly DxfEntity[]) => {
    for (const entity of entities) {
      if (entity.kind === "insert") walk(explode(entity, blocks));
      else if (entity.kind === "text") readText(entity);
      else if (entity.kind === "point" && isHeight(entity.z)) spots++;
      else if (isContour(entity)) contours++;
    }
  };
  walk(dxf.entities);

  const levels = levelsOf(signed);
  const column = standAtHeights(levels, toMeters) ? levels : columnOf(marks, toMeters);
  const side = dxf.bbox ? bboxSide(dxf.bbox) : 0;
  const size = dxf.bbox ? bboxSize(dxf.bbox).map((side) => side * toMeters) : [0, 0];
  const farthest = dxf.bbox ? Math.max(...Object.values(dxf.bbox).map(Math.abs)) * toMeters : 0;
  return {
    entities: drawing.entities.length,
    doorArcs: doorsBetween(dxf, 0.55 / toMeters, 1.3 / toMeters),
    swings: doorsBetween(dxf, side / 60, side / 6),
    levels: column ?? levels,
    levelsVertical: column !== null,
    contours,
    spots,
    gridCoords: farthest > 100_000 && Math.max(...size) < 5000,
    dims: dxf.dimensions.length,
    titles: titlesOf(dxf.texts),
    sizeM: [round(size[0], 2), round(size[1], 2)],
  };
}

const isHeight = (z: number | undefined): boolean => z !== undefined && Math.abs(z) > 1e-6;

const isContour = (entity: DxfEntity): boolean =>
  entity.kind === "polyline" && (isHeight(entity.elevation) || (entity.zs?.some(isHeight) ?? false));

const mayTellHeight = (entity: DxfEntity): boolean => entity.kind === "text" || isContour(entity);

/** How many doors have a width between these, in drawing units. */
const doorsBetween = (dxf: DxfModel, narrowest: number, widest: number): number =>
  doorLeaves(dxf).reduce((sum, { width, count }) => sum + (width >= narrowest && width <= widest ? count : 0), 0);

/** A height without a sign, or with a minus. */
function plainMark(text: string): number | null {
  const match = PLAIN_MARK.exec(text.trim());
  if (!match) return null;
  const value = Number(`${match[2]}.${match[3]}`);
  return match[1] ? 0 - value : value;
}

function levelsOf(marks: readonly Mark[]): SheetFeatures["levels"] {
  const heights = new Map<number, number[]>();
  for (const { value, y } of marks) heights.set(value, [...(heights.get(value) ?? []), y]);
  return [...heights]
    .map(([value, ys]) => ({ value, y: ys.reduce((sum, y) => sum + y, 0) / ys.length }))
    .sort((a, b) => a.value - b.value);
}

/** Whether most marks stand as far above each other as they say. */
function standAtHeights(levels: SheetFeatures["levels"], toMeters: number): boolean {
  if (levels.length < 3) return false;
  const offsets = levels.map(({ value, y }) => y * toMeters - value);
  const middle = offsets.toSorted((a, b) => a - b)[Math.floor(offsets.length / 2)];
  return offsets.filter((offset) => Math.abs(offset - middle) <= 0.3).length >= Math.ceil(0.6 * offsets.length);
}

/** The marks of one column that stand at their heights; null when there are fewer than four. */
function columnOf(marks: readonly Mark[], toMeters: number): SheetFeatures["levels"] | null {
  let best = new Map<number, number>();
  for (const p of marks) {
    const column = new Map<number, number>();
    const offset = p.y * toMeters - p.value;
    for (const { value, x, y } of marks) {
      if (Math.abs(y * toMeters - value - offset) <= 0.08 && Math.abs(x - p.x) * toMeters <= 1.5) {
        column.set(round(value, 2), y);
      }
    }
    if (column.size > best.size) best = column;
  }
  if (best.size < 4) return null;
  return [...best].map(([value, y]) => ({ value, y })).sort((a, b) => a.value - b.value);
}

const ONLY_FIGURES = /^[\d.,\s%°±+\-−Øx×:/]*$/;

/** The middle one of the letterings' heights; 0 without any. */
export function usualHeight(texts: DxfModel["texts"]): number {
  const heights = texts.map(({ height }) => height).filter((height) => height > 0);
  return heights.sort((a, b) => a - b)[Math.floor(heights.length / 2)] ?? 0;
}

function titlesOf(texts: DxfModel["texts"]): string[] {
  const usual = usualHeight(texts);
  const largest = texts
    .filter(({ text }) => text.trim().length >= 3 && text.length <= 60 && !ONLY_FIGURES.test(text))
    .sort((a, b) => b.height - a.height)
    .slice(0, 40)
    .filter(({ text, height }) => height >= 1.2 * usual || kindFromText(text) !== null);
  return [...new Set(largest.map(({ text }) => text.trim()))].slice(0, 12);
}
