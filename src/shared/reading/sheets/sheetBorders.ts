import type { DxfEntity } from "../../dxf/model";
import { type BBox, bboxCenter, bboxGrown, bboxOverlap, bboxSize } from "../../geometry/box";
import { distPointSeg } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import {
  type Border,
  borderOf,
  followsBox,
  isUpright,
  MOST_ON_BORDER,
  type Side,
  shareOnBorder,
  straightLine,
} from "./borderLines";
import { bboxArea, bboxGap, bboxInside, bboxSide, holdsCenter } from "./boxes";
import type { EntityGroup } from "./footprints";
import { isSubstantial, type Sheet, takeApart } from "./takeApart";

/** Smaller groups are never taken apart. */
const FEWEST_ON_SHEET = 25;
/** Frames within frames. */
const DEEPEST = 2;

/** What hangs together only through the border of a sheet, each drawing for itself; else the group as it is. */
export function openSheets(sheet: Sheet, group: EntityGroup, depth = 0): EntityGroup[] {
  if (group.drawn < FEWEST_ON_SHEET || depth > DEEPEST) return [group];
  const opened = openBorder(sheet, group) ?? openFrames(sheet, group) ?? openRow(sheet, group);
  if (!opened) {
    const parts = takeApart(sheet, group);
    return parts ? parts.flatMap((part) => (part.sheets ? [part] : openSheets(sheet, part, depth + 1))) : [group];
  }
  const { inner, frames } = opened;
  sheet.opened += frames.length;
  const frame = sheet.prints.group(opened.border.filter((i) => !returnLine(sheet, i, inner)));
  return [
    ...(frame ? [{ ...frame, bbox: group.bbox, sheets: frames }] : []),
    ...inner.flatMap((part) => (part.sheets ? [part] : openSheets(sheet, part, depth + 1))),
  ];
}

/** Gives a line that only looks like border, an outer wall near it, back to the drawing whose lines it ends on. */
function returnLine({ dxf, prints, metre }: Sheet, i: number, drawings: readonly EntityGroup[]): boolean {
  const line = straightLine(dxf.entities[i]);
  const box = prints.box(i);
  if (!line || !box) return false;
  const near = 0.05 * metre;
  const meets = (end: Point) => (member: number) => {
    const own = prints.box(member);
    const isNear = own !== null && bboxInside({ minX: end[0], minY: end[1], maxX: end[0], maxY: end[1] }, own, near);
    return isNear && touches(dxf.entities[member], end, near);
  };
  const drawing = drawings.find(
    ({ ids, bbox }) => bboxInside(box, bbox, near) && line.every((end) => ids.some(meets(end))),
  );
  if (!drawing) return false;
  drawing.ids.push(i);
  drawing.cells += prints.cellCount(i);
  return true;
}

function touches(entity: DxfEntity, p: Point, near: number): boolean {
  const points = entity.kind === "line" ? [entity.a, entity.b] : entity.kind === "polyline" ? entity.points : [];
  return points.some((a, i) => {
    const isLast = i === points.length - 1;
    if (isLast && !(entity.kind === "polyline" && entity.closed)) return false;
    return distPointSeg(p, a, points[isLast ? 0 : i + 1]) <= near;
  });
}

interface OpenedSheets {
  /** Places of the entities that are border and no drawing. */
  border: number[];
  inner: EntityGroup[];
  frames: BBox[];
}

/** A border on the edges of the group's own box, drawn as one line or as many. */
function openBorder(sheet: Sheet, { ids, bbox }: EntityGroup): OpenedSheets | null | undefined {
  const found = borderOf(sheet, ids, bbox);
  if (!found) return undefined;
  const inner = splitInside(sheet, fieldsOf(sheet, found), bboxArea(bbox));
  if (inner) sheet.parting.push(...found.parting);
  return inner && { border: found.border, inner, frames: [bbox] };
}

/** What a border holds, field by field, where lines part the sheet. */
function fieldsOf({ prints }: Sheet, { parting, rest }: Border): number[][] {
  const upright = parting.filter(isUpright);
  const flat = parting.filter((line) => !isUpright(line));
  const fields = new Map<string, number[]>();
  for (const i of rest) {
    const box = prints.box(i);
    if (!box) continue;
    const [x, y] = bboxCenter(box);
    const left = upright.filter((line) => line.minX < x);
    // The lines between two rows of drawings end at the title block beside them.
    const below = flat.filter((line) => line.minY < y && line.minX < x && x < line.maxX);
    const place = `${left.length} ${below.length}`;
    const field = fields.get(place);
    if (field) field.push(i);
    else fields.set(place, [i]);
  }
  return [...fields.values()];
}

/** Closed rectangles that hold nearly all of the group, each with drawings that don't fill it. */
function openFrames(sheet: Sheet, { ids, bbox }: EntityGroup): OpenedSheets | null {
  const { dxf, prints } = sheet;
  const smallest = 0.08 * bboxArea(bbox);
  const frameBox = (i: number): BBox | null => {
    const box = prints.box(i);
    return box && bboxArea(box) >= smallest && isRectangle(dxf.entities[i], box) ? box : null;
  };
  const candidates = ids.flatMap((i) => frameBox(i) ?? []);
  if (candidates.length === 0) return null;
  const frames = candidates.filter(
    (box, at) =>
      !candidates.some(
        (other, k) =>
          bboxInside(box, other, 1e-9) &&
          (bboxArea(other) > bboxArea(box) || (k < at && bboxArea(other) === bboxArea(box))),
      ),
  );
  const isBorder = (i: number): boolean => {
    const box = frameBox(i);
    if (box) return frames.some((frame) => bboxInside(box, frame, 0) && bboxArea(box) > 0.85 * bboxArea(frame));
    const line = straightLine(dxf.entities[i]);
    return line !== null && frames.some((frame) => liesOnSide(line, frame));
  };
  const border: number[] = [];
  const inside = frames.map((): number[] => []);
  const outside: number[] = [];
  for (const i of ids) {
    const box = prints.box(i);
    if (isBorder(i)) border.push(i);
    else if (box) (inside[frames.findIndex((frame) => holdsCenter(frame, box))] ?? outside).push(i);
  }
  const rest = ids.length - border.length;
  if (rest < 20 || outside.length > 0.1 * rest) return null;
  const inner: EntityGroup[] = [];
  for (const [at, frame] of frames.entries()) {
    const parts = splitInside(sheet, [inside[at]], bboxArea(frame));
    if (!parts) return null;
    inner.push(...parts);
  }
  return { border, inner: [...inner, ...prints.groups(outside)], frames };
}

/** Metres of a sheet's longer side, at least. */
export const SMALLEST_SHEET = 8;
/** Metres between two sheets that share no edge, at least: the walls of rooms are nearer to each other. */
const BETWEEN_SHEETS = 0.6;

/** Sheets of one format that stand too near each other to come apart, each with a frame that may hold a single drawing. */
function openRow(sheet: Sheet, { ids }: EntityGroup): OpenedSheets | null {
  const { dxf, prints } = sheet;
  const frames = sheetsInRow(sheet, ids);
  if (frames.length < 2) return null;
  const isBorder = (i: number, box: BBox): boolean => {
    const line = straightLine(dxf.entities[i]);
    if (line) return frames.some((frame) => liesOnSide(line, frame));
    return followsBox(dxf.entities[i], box) && frames.some((frame) => areOneFormat(box, frame));
  };
  const border: number[] = [];
  const inside = frames.map((): number[] => []);
  const outside: number[] = [];
  for (const i of ids) {
    const box = prints.box(i);
    if (!box) continue;
    if (isBorder(i, box)) border.push(i);
    else (inside[frames.findIndex((frame) => holdsCenter(frame, box))] ?? outside).push(i);
  }
  // The ground and the trees of an elevation may reach the edge of its sheet.
  const isHouse = inside.filter((members) => shareOnBorder(sheet, border, members) > MOST_ON_BORDER);
  if (outside.length > 0.1 * ids.length || 2 * isHouse.length >= frames.length) return null;
  if (frames.some((frame, i) => isWalled(sheet, inside[i], frame))) return null;
  return { border, inner: [...inside, outside].flatMap((members) => prints.groups(members)), frames };
}

const THICKEST_WALL = 0.5;

/** Whether further lines run along most sides of a rectangle at a wall's distance: it is the outline of a house. */
function isWalled({ prints, metre }: Sheet, ids: readonly number[], frame: BBox): boolean {
  const isNear = (distance: number) => distance > 0 && distance <= THICKEST_WALL * metre;
  const sides = new Set<Side>();
  for (const i of ids) {
    const box = prints.box(i);
    if (!box) continue;
    if (box.maxX - box.minX >= (frame.maxX - frame.minX) / 2) {
      if (isNear(box.minY - frame.minY)) sides.add("bottom");
      if (isNear(frame.maxY - box.maxY)) sides.add("top");
    }
    if (box.maxY - box.minY >= (frame.maxY - frame.minY) / 2) {
      if (isNear(box.minX - frame.minX)) sides.add("left");
      if (isNear(frame.maxX - box.maxX)) sides.add("right");
    }
  }
  return sides.size > 2;
}

/** Rectangles of one format that stand apart, drawn as one line or as four. */
function sheetsInRow({ dxf, prints, metre }: Sheet, ids: readonly number[]): BBox[] {
  const lines: BBox[] = [];
  const drawn: BBox[] = [];
  for (const i of ids) {
    const box = prints.box(i);
    if (!box || bboxSide(box) < (SMALLEST_SHEET * metre) / 2) continue;
    if (straightLine(dxf.entities[i])) lines.push(box);
    else if (isRectangle(dxf.entities[i], box)) drawn.push(box);
  }
  const large = [...drawn, ...fourLines(lines)].filter((box) => bboxSide(box) >= SMALLEST_SHEET * metre);
  const isInner = (box: BBox) => large.some((other) => bboxArea(other) > bboxArea(box) && bboxInside(box, other, 0));
  const outer = large.filter((box) => !isInner(box));
  const frames = outer.filter((box) => outer.some((other) => other !== box && areOneFormat(box, other)));
  const areApart = (a: BBox, b: BBox) => bboxGap(a, b) >= BETWEEN_SHEETS * metre || shareEdge(a, b, 0.01 * metre);
  return frames.every((box, i) => frames.slice(i + 1).every((other) => areApart(box, other))) ? frames : [];
}

/** Whether two boxes touch without lying over each other. */
const shareEdge = (a: BBox, b: BBox, near: number): boolean =>
  bboxOverlap(bboxGrown(a, near), b) !== null && bboxOverlap(bboxGrown(a, -near), b) === null;

/** Of the proportion of their sides. */
const SAME_FORMAT = 0.01;

/** Whether two sheets have one format, at whatever scale. */
function areOneFormat(a: BBox, b: BBox): boolean {
  const [p, q] = [a, b].map((box) => (box.maxX - box.minX) / (box.maxY - box.minY));
  return Math.abs(p / q - 1) < SAME_FORMAT;
}

/** The lines that a row of sheets has at most. */
const MOST_LONG_LINES = 400;

/** The rectangles that four of these lines draw together. */
function fourLines(lines: readonly BBox[]): BBox[] {
  if (lines.length > MOST_LONG_LINES) return [];
  const flat = lines.filter(({ minX, maxX, minY, maxY }) => maxY - minY < 0.001 * (maxX - minX));
  const upright = lines.filter(({ minX, maxX, minY, maxY }) => maxX - minX < 0.001 * (maxY - minY));
  return flat.flatMap((bottom) => {
    const near = 0.002 * (bottom.maxX - bottom.minX);
    const meet = (a: number, b: number) => Math.abs(a - b) <= near;
    const sides = upright.filter((side) => meet(side.minY, bottom.minY));
    return sides.flatMap((left) => {
      const { minX, maxX, minY } = bottom;
      const isClosed =
        meet(left.minX, minX) &&
        sides.some((right) => meet(right.minX, maxX) && meet(right.maxY, left.maxY)) &&
        flat.some((top) => meet(top.minY, left.maxY) && meet(top.minX, minX) && meet(top.maxX, maxX));
      return isClosed ? [{ minX, minY, maxX, maxY: left.maxY }] : [];
    });
  });
}

function isRectangle(entity: DxfEntity, box: BBox): boolean {
  if (entity.kind !== "polyline" || !followsBox(entity, box)) return false;
  const { points, closed } = entity;
  return closed || dist(points[0], points[points.length - 1]) <= 1e-6 * Math.max(1, box.maxX - box.minX);
}

function liesOnSide([a, b]: readonly [Point, Point], frame: BBox): boolean {
  const near = 0.004 * bboxSide(frame);
  const along = (axis: 0 | 1, at: number, side: number) =>
    Math.abs(a[axis] - at) <= near && Math.abs(b[axis] - at) <= near && dist(a, b) >= 0.3 * side;
  const width = frame.maxX - frame.minX;
  const height = frame.maxY - frame.minY;
  return (
    along(0, frame.minX, height) ||
    along(0, frame.maxX, height) ||
    along(1, frame.minY, width) ||
    along(1, frame.maxY, width)
  );
}

/** How many times as long as wide a title block at the edge of a sheet is, at least. */
const STRIP = 5;

/**
 * The drawings that a border of this area holds, field by field; null when it holds only one. All that stands in a field
 * with a single drawing belongs to it.
 */
function splitInside(sheet: Sheet, fields: readonly number[][], area: number): EntityGroup[] | null {
  const { prints, metre } = sheet;
  const isDrawing = (group: EntityGroup) => !group.sheets && isSubstantial(group, metre);
  const fits = ({ bbox, sheets }: EntityGroup) => sheets || bboxArea(bbox) <= 0.55 * area;
  const inFields = fields.map((members) =>
    prints.groups(members).flatMap((group) => (group.drawn >= FEWEST_ON_SHEET && takeApart(sheet, group)) || [group]),
  );
  const groups = inFields.flat();
  if (groups.filter(isDrawing).length < 2 || !groups.every(fits)) return null;
  if (fields.length === 1) return groups;
  return inFields.flatMap((field, i) => {
    const whole = field.some(({ sheets }) => sheets) ? null : prints.group(fields[i]);
    if (!whole) return field;
    const [width, height] = bboxSize(whole.bbox);
    const isStrip = Math.max(width, height) >= STRIP * Math.min(width, height);
    return isStrip || field.filter(isDrawing).length === 1 ? [whole] : field;
  });
}
