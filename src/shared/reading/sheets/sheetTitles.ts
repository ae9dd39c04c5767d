import type { DxfModel } from "../../dxf/model";
import { type BBox, bboxCenter } from "../../geometry/box";
import { shownDrawing } from "../../interpretation/hiddenLayers";
import { bboxSide } from "./boxes";
import { type SheetGuess, TITLE_BLOCK } from "./classifySheet";
import type { SheetFeatures } from "./sheetFeatures";
import { countsInEnglish, isForTrade, isTitleBlockField, kindFromText, storeyFromText } from "./sheetWords";
import type { SheetBox } from "./splitDrawing";

/** A region of a split drawing with what it was taken for. */
export interface SheetPart {
  dxf: DxfModel;
  features: SheetFeatures;
  guess: SheetGuess;
}

const linesOf = (text: string): string[] => text.split(/\r\n|\r|\n/);

/** The names of drawings that a title block lists, from top to bottom. */
function titleBlockTitles(dxf: DxfModel): string[] {
  const candidates = shownDrawing(dxf).texts.filter(
    ({ text }) => linesOf(text).some((line) => kindFromText(line) !== null) && !isTitleBlockField(text),
  );
  const tallest = candidates.reduce((most, { height }) => Math.max(most, height), 0);
  const lines = candidates
    .filter(({ height }) => height >= 0.9 * tallest)
    .sort((a, b) => b.position[1] - a.position[1] || a.position[0] - b.position[0])
    .flatMap(({ text }) => linesOf(text).map((line) => line.replace(/\s+/g, " ").trim()));
  return [...new Set(lines.filter((line) => kindFromText(line) !== null))];
}

/** Row by row from the top, each row from the left. */
export function readingOrder<Item>(items: readonly Item[], box: (item: Item) => BBox): Item[] {
  const rows: { minY: number; maxY: number; items: Item[] }[] = [];
  for (const item of items.toSorted((a, b) => bboxCenter(box(b))[1] - bboxCenter(box(a))[1])) {
    const { minY, maxY } = box(item);
    const row = rows.find((known) => {
      const shared = Math.min(known.maxY, maxY) - Math.max(known.minY, minY);
      return shared > 0.3 * Math.min(known.maxY - known.minY, maxY - minY);
    });
    if (!row) {
      rows.push({ minY, maxY, items: [item] });
      continue;
    }
    row.minY = Math.min(row.minY, minY);
    row.maxY = Math.max(row.maxY, maxY);
    row.items.push(item);
  }
  return rows.flatMap((row) => row.items.sort((a, b) => box(a).minX - box(b).minX));
}

/** Gives the drawings of each sheet the titles that its title block lists, when there is one for each. */
export function titlesFromSheets(
  parts: readonly SheetPart[],
  sheets: readonly SheetBox[],
): { titled: Set<number>; inSheet: Set<number>; sheetsNamed: number } {
  const titled = new Set<number>();
  const inSheet = new Set<number>();
  let sheetsNamed = 0;
  for (const sheet of sheets) {
    const regions = sheet.regions.filter((index) => parts[index]);
    for (const index of regions) inSheet.add(index);
    const hasDoors = regions.some((index) => parts[index].features.doorArcs > 0);
    for (const index of regions) if (hasDoors && isLettering(parts[index])) Object.assign(parts[index].guess, BLOCK);
    const isBlock = (index: number) => parts[index].guess.kind === "other" && parts[index].guess.title === TITLE_BLOCK;
    const lines = [...new Set(regions.filter(isBlock).flatMap((index) => titleBlockTitles(parts[index].dxf)))];
    const drawings = drawingsOf(
      parts,
      regions.filter((index) => !isBlock(index)),
    );
    if (lines.length === 0 || lines.length !== drawings.length) continue;
    sheetsNamed++;
    drawings.forEach((index, k) => {
      if (nameDrawing(parts[index], lines[k])) titled.add(index);
    });
  }
  return { titled, inSheet, sheetsNamed };
}

const BLOCK = { kind: "other", storey: null, title: TITLE_BLOCK, why: "κείμενα δίπλα σε κάτοψη" } as const;

/** Whether a drawing is mostly letters: beside a plan in its frame these are its title block, in any language. */
const isLettering = ({ dxf, features }: SheetPart): boolean =>
  features.doorArcs === 0 && 2 * dxf.texts.length >= features.entities;

/** The regions that are no mere trifles beside the largest, in reading order. */
function drawingsOf(parts: readonly SheetPart[], regions: readonly number[]): number[] {
  const drawn = regions.flatMap((index) => {
    const { bbox, entities } = parts[index].dxf;
    return bbox ? [{ index, bbox, count: entities.length }] : [];
  });
  const most = Math.max(...drawn.map(({ count }) => count));
  const widest = Math.max(...drawn.map(({ bbox }) => bboxSide(bbox)));
  const large = drawn.filter(({ bbox, count }) => count >= 0.1 * most && bboxSide(bbox) >= 0.25 * widest);
  return readingOrder(large, ({ bbox }) => bbox).map(({ index }) => index);
}

function nameDrawing(part: SheetPart, line: string): boolean {
  const { guess, features } = part;
  const kind = kindFromText(line);
  const storey = kind === "plan" ? storeyFromText(line) : null;
  const own = isTitled(guess) ? kindFromText(guess.title) : null;
  // "Floor plan" below a plan says less than the line that names its storey.
  const saysMore = own === kind && storey !== null && guess.storey === null;
  if (!kind || (own && !saysMore)) return false;
  if (kind === "plan" && features.doorArcs === 0 && features.entities < 150) return false;
  Object.assign(guess, {
    kind,
    title: line,
    storey,
    confidence: 0.85,
    why: `τίτλος «${line}» από την πινακίδα του φύλλου`,
  });
  return true;
}

/**
 * Finds the ground floor where other plans name their storeys and none is it: the first floor, in a country that counts
 * from there, or the fullest plan that is titled as nothing but a plan.
 */
export function findGroundFloor(parts: readonly SheetPart[]): void {
  const plans = parts.filter(({ guess }) => guess.kind === "plan");
  const named = plans.flatMap(({ guess }) => (guess.storey === null ? [] : [guess]));
  const storeys = new Set(named.map(({ storey }) => storey));
  if (storeys.size === 0 || storeys.has(0)) return;
  const [plain] = plans
    .filter(({ guess }) => guess.storey === null && isTitled(guess) && !isForTrade(guess.title))
    .sort((a, b) => b.features.entities - a.features.entities);
  const upper = named.filter(({ storey }) => (storey ?? 0) > 0);
  const isFirstMissing = plain !== undefined && !storeys.has(1);
  // A framing plan names its storey in a line below its title.
  const titles = upper.map(({ title }) => title).filter((title) => storeyFromText(title) !== null);
  if ((storeys.size > 1 || isFirstMissing) && titles.length > 0 && titles.every(countsInEnglish)) {
    for (const guess of upper) guess.storey = (guess.storey ?? 1) - 1;
  }
  if (plain && !named.some(({ storey }) => storey === 0)) plain.guess.storey = 0;
}

export const isTitled = ({ why }: SheetGuess): boolean => why.startsWith("τίτλος");
