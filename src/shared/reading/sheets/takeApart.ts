import { betterLayerRole } from "../../bim/roles/foreignNames";
import { entityPoints } from "../../dxf/blocks";
import type { Blocks, DxfEntity, DxfModel, InsertEntity } from "../../dxf/model";
import { type BBox, bboxCenter, bboxGrown, bboxUnion } from "../../geometry/box";
import type { Point } from "../../geometry/vector";
import { heuristicLayerRole } from "../../interpretation/heuristic";
import type { LayerRole } from "../../interpretation/layerRoles";
import { bboxGap, bboxInside, bboxSide, holdsCenter } from "./boxes";
import { countContents, type EntityGroup, Footprints } from "./footprints";

/** A drawing while it is taken apart. */
export interface Sheet {
  dxf: DxfModel;
  prints: Footprints;
  cell: number;
  /** One metre in drawing units. */
  metre: number;
  extent: BBox;
  /** How many framed sheets were opened. */
  opened: number;
  /** The lines that part them: what stands on one side belongs to no drawing on the other. */
  parting: BBox[];
}

const SECTION_RX = /(?:^|[\s_.-])(?:tom|τομ|sect|cut)/iu;
const CONNECTORS: ReadonlySet<LayerRole> = new Set(["axis", "dimension", "text"]);

/** Whether the lines of a layer run from one drawing to the next: sections, axes, dimensions, and the marks at their ends. */
function isConnector(name: string): boolean {
  const { role, confidence } = heuristicLayerRole(name, {});
  return SECTION_RX.test(name) || CONNECTORS.has(betterLayerRole(name, role, confidence) ?? role);
}

/** What may belong to several drawings at once, and so tells nothing of what hangs together. */
const isLoose = (entity: DxfEntity, blocks: Blocks): boolean =>
  entity.kind === "text" ||
  entity.kind === "dimension" ||
  entity.kind === "point" ||
  (entity.kind === "hatch" && entity.loops.length > 1) ||
  (entity.kind === "insert" && isMark(entity, blocks));

/** Things that the mark of a section, an axis or a level is drawn of, at most. */
const LARGEST_MARK = 12;

/** Whether a block stands for what is written in its fields. */
const isMark = ({ attributes, name }: InsertEntity, blocks: Blocks): boolean =>
  attributes !== undefined && (countContents(blocks).get(name) ?? 0) <= LARGEST_MARK;

/** The longer side of a drawing in metres, at least. */
const SMALLEST = 3;

/** Whether a group is large enough for a drawing. */
export const isSubstantial = ({ drawn, cells, bbox }: EntityGroup, metre: number): boolean =>
  drawn >= 10 && cells >= 25 && bboxSide(bbox) >= SMALLEST * metre;

/** Drawings that only dimensions, axes, section or ground lines tie together, each for itself; null for one drawing. */
export function takeApart(sheet: Sheet, group: EntityGroup): EntityGroup[] | null {
  const { dxf, prints, metre } = sheet;
  if (bboxSide(group.bbox) < 2 * SMALLEST * metre) return null;
  const lines = group.ids.filter((i) => !isLoose(dxf.entities[i], dxf.blocks));
  const connectors = new Set(dxf.layers.flatMap(({ name }) => (isConnector(name) ? name : [])));
  const drawn = lines.filter((i) => !connectors.has(dxf.entities[i].layer));
  // A section may be drawn on a layer of that name.
  if (drawn.length < lines.length / 4) return null;
  const bodies = apart(sheet, drawn) ?? cutRows(sheet, sheet.prints.group(drawn));
  if (!bodies) return null;
  const isIn = new Set(bodies.flatMap(({ ids }) => ids));
  const members = new Map(bodies.map((body) => [body, [...body.ids]]));
  const between: number[] = [];
  for (const i of group.ids) {
    const box = prints.box(i);
    if (!box || isIn.has(i)) continue;
    const body = ownerOf(bodies, box, 6 * metre);
    (body ? members.get(body) : between)?.push(i);
  }
  const left = prints.group(between);
  return [
    ...bodies.flatMap((body) => prints.group(members.get(body) ?? []) ?? []),
    ...(left ? [{ ...left, sheets: [] }] : []),
  ];
}

/** The body that something in or beside it belongs to; none for what runs on to a second one, as a ground line does. */
function ownerOf(bodies: readonly EntityGroup[], box: BBox, reach: number): EntityGroup | undefined {
  const around = bodies.filter(({ bbox }) => bboxInside(box, bbox, 0));
  if (around.length === 1) return around[0];
  if (bodies.filter(({ bbox }) => holdsCenter(box, bbox) || spans(box, bboxGrown(bbox, reach))).length > 1) {
    return undefined;
  }
  let nearest: EntityGroup | undefined;
  let distance = reach;
  for (const body of bodies) {
    const gap = holdsCenter(body.bbox, box) ? -1 : bboxGap(body.bbox, box);
    if (gap < distance) [nearest, distance] = [body, gap];
  }
  return nearest;
}

/** Whether a line runs past the middle of a drawing, in it or beside it. */
function spans(line: BBox, { minX, minY, maxX, maxY }: BBox): boolean {
  const isAlong = (min: number, max: number, from: number, to: number) =>
    min <= (from + to) / 2 && max >= (from + to) / 2;
  const isWide = line.maxX - line.minX > line.maxY - line.minY;
  return isWide
    ? isAlong(line.minX, line.maxX, minX, maxX) && line.minY <= maxY && line.maxY >= minY
    : isAlong(line.minY, line.maxY, minY, maxY) && line.minX <= maxX && line.maxX >= minX;
}

/** Larger groups are looked at in the coarse cells only. */
const MOST_MEMBERS = 20_000;
const MOST_CELLS = 200_000;

/** The bodies of drawings with free space between them. */
function apart(sheet: Sheet, members: readonly number[]): EntityGroup[] | null {
  const { dxf, prints, cell, extent } = sheet;
  const bodies = bodiesOf(sheet, prints.groups(members));
  const cells = members.reduce((sum, i) => sum + prints.cellCount(i), 0);
  if (bodies || members.length > MOST_MEMBERS || cells > MOST_CELLS) return bodies;
  const entities = members.map((i) => dxf.entities[i]);
  const size = cell / 3;
  const part = partOf(extent, prints.group(members)?.bbox ?? extent, size);
  const fine = new Footprints(entities, dxf, part, size, { total: Number.POSITIVE_INFINITY, each: 4000 });
  const groups = fine.linked([...members.keys()]);
  return bodiesOf(
    sheet,
    groups.flatMap((places) => prints.group(places.map((place) => members[place])) ?? []),
  );
}

/** The part of a sheet round a drawing that begins with a whole cell: a small grid is looked up far sooner. */
function partOf({ minX, minY }: BBox, box: BBox, size: number): BBox {
  const start = (from: number, at: number) => from + Math.floor((at - from) / size) * size;
  return { ...box, minX: start(minX, box.minX), minY: start(minY, box.minY) };
}

/** The groups large enough for a drawing, those near each other as one; null for a single one. */
function bodiesOf({ cell, metre }: Sheet, groups: readonly EntityGroup[]): EntityGroup[] | null {
  let bodies = groups.filter((group) => isSubstantial(group, metre)).sort((a, b) => b.cells - a.cells);
  for (let count = 0; count !== bodies.length; ) {
    count = bodies.length;
    const apart: EntityGroup[] = [];
    for (const body of bodies) {
      const at = apart.findIndex(({ bbox }) => bboxGap(bbox, body.bbox) < cell);
      if (at < 0) apart.push(body);
      else apart[at] = merged(apart[at], body);
    }
    bodies = apart;
  }
  return bodies.length < 2 ? null : bodies;
}

const merged = (a: EntityGroup, b: EntityGroup): EntityGroup => ({
  ids: [...a.ids, ...b.ids],
  bbox: bboxUnion(a.bbox, b.bbox) ?? a.bbox,
  cells: a.cells + b.cells,
  drawn: a.drawn + b.drawn,
});

/** Cuts a row or a column of drawings where no more than a ground line runs on from one to the next. */
function cutRows(sheet: Sheet, whole: EntityGroup | null): EntityGroup[] | null {
  if (!whole) return null;
  const parts = cutAlong(sheet, whole, 0) ?? cutAlong(sheet, whole, 1);
  return parts?.flatMap((part) => cutRows(sheet, part) ?? [part]) ?? null;
}

/** How much a ground line with its hatches may take, in metres. */
const GROUND = 0.8;
const MOST_STEPS = 20_000;

/** Cuts where what is drawn keeps within the height of a ground line, over the width of a gap. */
function cutAlong({ dxf, prints, metre }: Sheet, { ids, bbox }: EntityGroup, axis: 0 | 1): EntityGroup[] | null {
  const from = axis === 0 ? bbox.minX : bbox.minY;
  const length = (axis === 0 ? bbox.maxX : bbox.maxY) - from;
  const step = Math.max(0.4 * metre, length / MOST_STEPS);
  const count = Math.ceil(length / step) + 1;
  const low = new Float64Array(count).fill(Number.POSITIVE_INFINITY);
  const high = new Float64Array(count).fill(Number.NEGATIVE_INFINITY);
  const mark = (a: Readonly<Point>, b: Readonly<Point>) => {
    const [p, q] = a[axis] <= b[axis] ? [a, b] : [b, a];
    const first = Math.max(0, Math.floor((p[axis] - from) / step));
    const last = Math.min(count - 1, Math.floor((q[axis] - from) / step));
    const run = q[axis] - p[axis];
    for (let at = first; at <= last; at++) {
      for (const edge of [at, at + 1]) {
        const share = run > 0 ? Math.min(1, Math.max(0, (from + edge * step - p[axis]) / run)) : edge - at;
        const height = p[1 - axis] + share * (q[1 - axis] - p[1 - axis]);
        if (height < low[at]) low[at] = height;
        if (height > high[at]) high[at] = height;
      }
    }
  };
  for (const i of ids) {
    const entity = dxf.entities[i];
    const box = prints.box(i);
    if (!box) continue;
    if (entity.kind === "line" || entity.kind === "polyline") {
      const points = entityPoints(entity);
      for (let k = 1; k < points.length; k++) mark(points[k - 1], points[k]);
      if (entity.kind === "polyline" && entity.closed) mark(points[points.length - 1], points[0]);
    } else {
      mark([box.minX, box.minY], axis === 0 ? [box.maxX, box.minY] : [box.minX, box.maxY]);
      mark(axis === 0 ? [box.minX, box.maxY] : [box.maxX, box.minY], [box.maxX, box.maxY]);
    }
  }
  const cuts: [number, number][] = [];
  for (let at = 0, start = 0; at <= count; at++) {
    if (at < count && high[at] - low[at] <= GROUND * metre) continue;
    const isWide = (at - start) * step >= 1.2 * metre;
    if (start > 0 && at < count && isWide) cuts.push([from + start * step, from + at * step]);
    start = at + 1;
  }
  if (cuts.length === 0) return null;
  const parts: number[][] = [[], ...cuts.map(() => [])];
  for (const i of ids) {
    const box = prints.box(i);
    if (!box) continue;
    const [min, max] = axis === 0 ? [box.minX, box.maxX] : [box.minY, box.maxY];
    if (cuts.some(([start, end]) => min <= start && max >= end)) continue;
    const middle = bboxCenter(box)[axis];
    parts[cuts.filter(([start]) => start < middle).length].push(i);
  }
  const isDrawing = (part: readonly number[]) => prints.groups(part).some((body) => isSubstantial(body, metre));
  const drawings = parts.filter(isDrawing).flatMap((part) => prints.group(part) ?? []);
  return drawings.length < 2 ? null : drawings;
}
