import type { DxfEntity } from "../../dxf/model";
import { type BBox, bboxCenter } from "../../geometry/box";
import type { Point } from "../../geometry/vector";
import { bboxArea } from "./boxes";
import type { Sheet } from "./takeApart";

export type Side = "top" | "bottom" | "left" | "right";
const SIDES: readonly Side[] = ["top", "bottom", "left", "right"];

export const isUpright = ({ minX, maxX, minY, maxY }: BBox): boolean => maxY - minY > maxX - minX;

/** Whether such a line lies between two things. */
export function isBetween(line: BBox, a: BBox, b: BBox): boolean {
  const [p, q] = [bboxCenter(a), bboxCenter(b)];
  const [across, along, at, from, to] = isUpright(line)
    ? ([0, 1, line.minX, line.minY, line.maxY] as const)
    : ([1, 0, line.minY, line.minX, line.maxX] as const);
  if ((p[across] - at) * (q[across] - at) >= 0) return false;
  const where = p[along] + ((q[along] - p[along]) * (at - p[across])) / (q[across] - p[across]);
  return where >= from && where <= to;
}

export interface Border {
  border: number[];
  rest: number[];
  /** The lines that part what lies on their two sides: the edges of the sheet, and what runs across it. */
  parting: BBox[];
}

/** The members that draw a border along the edges of a box, on so many sides at least, and the others. */
export function borderOf({ dxf, prints }: Sheet, ids: readonly number[], bbox: BBox, fewest = 4): Border | null {
  if (bboxArea(bbox) <= 0) return null;
  const bySide = new Map<Side, BBox[]>(SIDES.map((side) => [side, []]));
  const border: number[] = [];
  const rest: number[] = [];
  for (const i of ids) {
    const box = prints.box(i);
    const drawn = borderSides(dxf.entities[i], box, bbox);
    if (box) for (const side of drawn) bySide.get(side)?.push(box);
    (drawn.length > 0 ? border : rest).push(i);
  }
  if ([...bySide.values()].filter((lines) => lines.length > 0).length < fewest) return null;
  const inner = innerBorder(bySide) ?? bbox;
  const isAcross = (i: number) => runsAcross(dxf.entities[i], prints.box(i), inner);
  const across = rest.filter(isAcross);
  return {
    border: [...border, ...across],
    rest: rest.filter((i) => !isAcross(i)),
    parting: [...edgesOf(inner), ...across.flatMap((i) => prints.box(i) ?? [])],
  };
}

/**
 * The innermost of the lines on each side, if they run all the way round: what parts a sheet ends there. The inner faces
 * of a house's walls have gaps.
 */
function innerBorder(bySide: ReadonlyMap<Side, readonly BBox[]>): BBox | null {
  const at = (side: Side) => bySide.get(side) ?? [];
  const minX = Math.max(...at("left").map((line) => line.minX));
  const maxX = Math.min(...at("right").map((line) => line.maxX));
  const minY = Math.max(...at("bottom").map((line) => line.minY));
  const maxY = Math.min(...at("top").map((line) => line.maxY));
  const [nearX, nearY] = [0.01 * (maxX - minX), 0.01 * (maxY - minY)];
  const isWhole = (line: BBox) =>
    isUpright(line)
      ? line.minY <= minY + nearY && line.maxY >= maxY - nearY
      : line.minX <= minX + nearX && line.maxX >= maxX - nearX;
  const isRound =
    at("left").some((line) => line.minX === minX && isWhole(line)) &&
    at("right").some((line) => line.maxX === maxX && isWhole(line)) &&
    at("bottom").some((line) => line.minY === minY && isWhole(line)) &&
    at("top").some((line) => line.maxY === maxY && isWhole(line));
  return isRound ? { minX, minY, maxX, maxY } : null;
}

const edgesOf = (box: BBox): BBox[] => [
  { ...box, maxX: box.minX },
  { ...box, minX: box.maxX },
  { ...box, maxY: box.minY },
  { ...box, minY: box.maxY },
];

/** Whether a line parts the whole sheet, as the one above a title block does. */
function runsAcross(entity: DxfEntity, box: BBox | null, sheet: BBox): boolean {
  if (!box) return false;
  const width = box.maxX - box.minX;
  const height = box.maxY - box.minY;
  const isAcross =
    (height < 0.004 * width && width >= 0.98 * (sheet.maxX - sheet.minX)) ||
    (width < 0.004 * height && height >= 0.98 * (sheet.maxY - sheet.minY));
  return isAcross && straightLine(entity) !== null;
}

/** Of what a sheet holds, so much may end on its border. */
export const MOST_ON_BORDER = 0.08;

/** The share of what a border holds that ends on it: little on a sheet, much within the walls of a house. */
export function shareOnBorder(
  { dxf, prints, metre }: Sheet,
  border: readonly number[],
  rest: readonly number[],
): number {
  const near = 0.05 * metre;
  const lines = border.flatMap((i) => prints.box(i) ?? []);
  const xs = new Set(lines.flatMap(({ minX, maxX }) => [minX, maxX]));
  const ys = new Set(lines.flatMap(({ minY, maxY }) => [minY, maxY]));
  const meets = (edges: ReadonlySet<number>, min: number, max: number) => {
    for (const edge of edges) if (Math.abs(edge - min) <= near || Math.abs(edge - max) <= near) return true;
    return false;
  };
  const drawn = rest.filter((i) => dxf.entities[i].kind !== "text" && dxf.entities[i].kind !== "dimension");
  const touching = drawn.filter((i) => {
    const box = prints.box(i);
    return box && (meets(xs, box.minX, box.maxX) || meets(ys, box.minY, box.maxY));
  });
  return touching.length / Math.max(1, drawn.length);
}

/** The sides of the sheet that an entity draws. */
export function borderSides(entity: DxfEntity, box: BBox | null, sheet: BBox): readonly Side[] {
  if (!box) return [];
  const width = sheet.maxX - sheet.minX;
  const height = sheet.maxY - sheet.minY;
  const ownWidth = box.maxX - box.minX;
  const ownHeight = box.maxY - box.minY;
  // Nearly everything on a sheet is far too short.
  if (ownWidth < 0.6 * width && ownHeight < 0.6 * height) return [];
  if (!straightLine(entity)) {
    return ownWidth >= 0.82 * width && ownHeight >= 0.82 * height && followsBox(entity, box) ? SIDES : [];
  }
  if (ownHeight < 0.004 * ownWidth && ownWidth >= 0.6 * width) {
    const near = 0.09 * height;
    if (sheet.maxY - box.maxY <= near) return ["top"];
    return box.minY - sheet.minY <= near ? ["bottom"] : [];
  }
  if (ownWidth < 0.004 * ownHeight && ownHeight >= 0.6 * height) {
    const near = 0.09 * width;
    if (box.minX - sheet.minX <= near) return ["left"];
    return sheet.maxX - box.maxX <= near ? ["right"] : [];
  }
  return [];
}

/** The ends of a single straight line. */
export function straightLine(entity: DxfEntity): readonly [Point, Point] | null {
  if (entity.kind === "line") return [entity.a, entity.b];
  if (entity.kind === "polyline" && entity.points.length === 2) return [entity.points[0], entity.points[1]];
  return null;
}

/** Whether a polyline of few vertices keeps to the edges of its own box. */
export function followsBox(entity: DxfEntity, box: BBox): boolean {
  if (entity.kind !== "polyline" || entity.points.length < 4 || entity.points.length > 9) return false;
  const nearX = 0.01 * (box.maxX - box.minX);
  const nearY = 0.01 * (box.maxY - box.minY);
  return entity.points.every(
    ([x, y]) => Math.min(x - box.minX, box.maxX - x) <= nearX || Math.min(y - box.minY, box.maxY - y) <= nearY,
  );
}
