import { entityPoints } from "../../dxf/blocks";
import type { DxfEntity, DxfModel } from "../../dxf/model";
import { type BBox, isInBox } from "../../geometry/box";
import { dist, type Point, round } from "../../geometry/vector";
import { shownDrawing } from "../../interpretation/hiddenLayers";

/** The places in metres of each shape that a drawing holds, from left to right, those above each other upwards. */
export type Marks = ReadonlyMap<string, readonly Point[]>;

export function marksOf(dxf: DxfModel, toMeters: number): Marks {
  const marks = new Map<string, Point[]>();
  for (const entity of shownDrawing(dxf).entities) {
    const shape = shapeOf(entity, toMeters);
    if (shape === null) continue;
    const [[x, y]] = entityPoints(entity);
    const place: Point = [round(x * toMeters, 3), round(y * toMeters, 3)];
    const places = marks.get(shape);
    if (places) places.push(place);
    else marks.set(shape, [place]);
  }
  for (const places of marks.values()) places.sort((p, q) => p[0] - q[0] || p[1] - q[1]);
  return marks;
}

const KINDS: ReadonlySet<DxfEntity["kind"]> = new Set(["line", "polyline", "arc", "circle"]);

/** What an entity has in common with its copies, wherever they lie. */
function shapeOf(entity: DxfEntity, toMeters: number): string | null {
  if (entity.kind === "insert") return [entity.layer, entity.name, entity.rotation, ...entity.scale].join(" ");
  if (!KINDS.has(entity.kind)) return null;
  const [[x, y], ...rest] = entityPoints(entity);
  return `${entity.layer} ${rest.map((p) => [p[0] - x, p[1] - y].map((by) => Math.round(by * toMeters * 1000)))}`;
}

/** Shapes that two drawings have at one distance, at least: fewer may be chance. */
const FEWEST = 10;
/** How many more they are than at any other distance. */
const CLEARLY = 2;
/** Metres between the places of a thing and its copy, at most. */
const SAME = 0.02;

/**
 * The shift in metres from one plan to another that was begun as its copy: an office draws the next storey over the last
 * one, and what stays of that, be it stairs, outer walls or the street, lies where it did. Null where too little stays.
 */
export function copiedBy(under: Marks, over: Marks): Point | null {
  const counts = new Map<string, { shift: Point; count: number }>();
  for (const [shape, places] of over) {
    const known = under.get(shape);
    // What there is more of on one storey is furniture, or has no counterparts.
    if (known?.length !== places.length) continue;
    const shifts = new Map(
      places.map(([x, y], i) => {
        const shift: Point = [round(known[i][0] - x, 3), round(known[i][1] - y, 3)];
        return [shift.map((by) => Math.round(by * 100)).join(), shift];
      }),
    );
    for (const [key, shift] of shifts) {
      const same = counts.get(key);
      if (same) same.count++;
      else counts.set(key, { shift, count: 1 });
    }
  }
  const [most, ...others] = [...counts.values()].sort((a, b) => b.count - a.count);
  const next = others.find(({ shift }) => dist(shift, most.shift) > SAME);
  return most?.count >= FEWEST && most.count > CLEARLY * (next?.count ?? 0) ? most.shift : null;
}

/** The share of what lies in a box in one drawing that the other has, too, once it is shifted, from 0 to 1. */
export function shareOfCopies(under: Marks, over: Marks, [dx, dy]: Point, box: BBox): number {
  const cellOf = (x: number, y: number) => `${Math.round(x / CELL)} ${Math.round(y / CELL)}`;
  let [copies, all] = [0, 0];
  for (const [shape, places] of over) {
    const inside = places.filter((place) => isInBox(place, box));
    if (inside.length === 0) continue;
    const known = new Set(under.get(shape)?.map(([x, y]) => cellOf(x, y)));
    copies += inside.filter(([x, y]) => known.has(cellOf(x + dx, y + dy))).length;
    all += inside.length;
  }
  return all > 0 ? copies / all : 0;
}

/** Metres. */
const CELL = 0.05;
