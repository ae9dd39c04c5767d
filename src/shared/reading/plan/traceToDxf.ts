import { bboxOfPoints } from "../../geometry/box";
import type { Segment } from "../../geometry/segment";
import { add, dist, mul, type Point, perp, round } from "../../geometry/vector";
import type { CadArc } from "./cadGeometry";
import { lineOf, pointAt } from "./lineMath";
import { nearestWall } from "./openingsOnWalls";
import type { PlanTrace } from "./planTrace";

/** The layers of the clean drawing. Their names tell their roles, so that it is read like any good drawing. */
export const TRACE_LAYERS = {
  wall: { name: "A-WALL", color: 1 },
  partition: { name: "A-WALL-INT", color: 3 },
  door: { name: "A-DOOR", color: 30 },
  window: { name: "A-WIND", color: 4 },
  text: { name: "A-TEXT", color: 7 },
  stair: { name: "A-STAIR", color: 8 },
  balcony: { name: "A-BALC", color: 5 },
  column: { name: "A-COLS", color: 6 },
} as const;

type TraceLayer = keyof typeof TRACE_LAYERS;

/** What the drawing itself shows, in place of what would be drawn from the trace alone. */
export interface TraceExtras {
  /** Drawn in place of the walls' centre lines. */
  wallFaces?: readonly (Segment & { partition: boolean })[];
  /** The swings of doors; `opening` is a place in the trace's list. */
  doorArcs?: readonly { opening: number; arc: CadArc }[];
  /** One list for each stair of the trace. */
  stairLines?: readonly (readonly Segment[])[];
}

type TracedPlan = Pick<PlanTrace, "walls" | "openings" | "stairs" | "balconies" | "columns" | "rooms">;

/** A clean drawing of a plan: DXF text in local metres. */
export function traceToDxf(trace: TracedPlan, extras: TraceExtras = {}): string {
  const out = new DxfWriter();
  out.put(0, "SECTION", 2, "HEADER", 9, "$ACADVER", 1, "AC1021", 9, "$INSUNITS", 70, 6, 0, "ENDSEC");
  const layers = [{ name: "0", color: 7 }, ...Object.values(TRACE_LAYERS)];
  out.put(0, "SECTION", 2, "TABLES", 0, "TABLE", 2, "LAYER", 70, layers.length);
  for (const { name, color } of layers) out.put(0, "LAYER", 2, name, 70, 0, 62, color, 6, "Continuous");
  out.put(0, "ENDTAB", 0, "ENDSEC", 0, "SECTION", 2, "ENTITIES");
  writeWalls(out, trace, extras);
  writeOpenings(out, trace, extras);
  writeStairs(out, trace, extras);
  for (const { polygon } of trace.balconies) if (polygon.length >= 3) out.ring("balcony", polygon);
  for (const {
    position: [x, y],
    width,
    depth,
  } of trace.columns) {
    const w = columnSide(width) / 2;
    const d = columnSide(depth) / 2;
    out.ring("column", [
      [x - w, y - d],
      [x + w, y - d],
      [x + w, y + d],
      [x - w, y + d],
    ]);
  }
  for (const { name, position } of trace.rooms) if (name.trim()) out.text(roomLabel(name), position);
  out.put(0, "ENDSEC", 0, "EOF");
  return out.toString();
}

/** In capitals without the tonos, as room names stand in drawings. */
export const roomLabel = (name: string): string =>
  name.normalize("NFD").replaceAll("\u0301", "").normalize("NFC").toUpperCase().trim();

function writeWalls(out: DxfWriter, { walls }: TracedPlan, { wallFaces }: TraceExtras): void {
  if (wallFaces?.length) for (const { a, b, partition } of wallFaces) out.line(partition ? "partition" : "wall", a, b);
  else for (const { a, b, exterior } of walls) out.line(exterior ? "wall" : "partition", a, b);
}

/** Metres between the lines of a window. */
const PANE = 0.06;

function writeOpenings(out: DxfWriter, { walls, openings }: TracedPlan, { doorArcs = [] }: TraceExtras): void {
  const arcs = new Map(doorArcs.map(({ opening, arc }) => [opening, arc]));
  openings.forEach(({ kind, position, width }, i) => {
    const wall = nearestWall(position, walls);
    const line = { a: position, d: wall ? lineOf(wall).d : ([1, 0] as Point) };
    const half = width / 2;
    if (kind !== "door") {
      for (const side of [-PANE, 0, PANE]) out.line("window", pointAt(line, -half, side), pointAt(line, half, side));
      return;
    }
    const hinge = pointAt(line, -half);
    out.line("door", hinge, pointAt(line, half));
    const start = (Math.atan2(line.d[1], line.d[0]) * 180) / Math.PI;
    out.arc("door", arcs.get(i) ?? { center: hinge, radius: width, a0: start, a1: start + 90 });
  });
}

const USUAL_TREAD = 0.28;

function writeStairs(out: DxfWriter, { stairs }: TracedPlan, { stairLines = [] }: TraceExtras): void {
  stairs.forEach(({ polygon }, i) => {
    const box = polygon.length >= 3 ? bboxOfPoints(polygon) : null;
    if (!box) return;
    const own = (stairLines[i] ?? []).filter(({ a, b }) => dist(a, b) > 0.4);
    if (own.length >= 3) {
      for (const { a, b } of own) out.line("stair", a, b);
      return;
    }
    const { minX, minY, maxX, maxY } = box;
    const runsAlongX = maxX - minX >= maxY - minY;
    const run = Math.max(maxX - minX, maxY - minY);
    const treads = Math.max(3, Math.min(30, Math.round(run / USUAL_TREAD)));
    for (let k = 0; k <= treads; k++) {
      const t = (run * k) / treads;
      if (runsAlongX) out.line("stair", [minX + t, minY], [minX + t, maxY]);
      else out.line("stair", [minX, minY + t], [maxX, minY + t]);
    }
  });
}

const columnSide = (side: number): number => Math.min(1.5, Math.max(0.15, side || 0.3));

/** Collects the groups of a DXF text. Every value gets a line of its own, so no text may bring more. */
class DxfWriter {
  private readonly lines: string[] = [];

  put(...groups: (string | number)[]): void {
    for (const value of groups) {
      this.lines.push(typeof value === "number" ? String(round(value)) : value.replace(/\p{Cc}/gu, " "));
    }
  }

  line(layer: TraceLayer, a: Point, b: Point): void {
    this.put(0, "LINE", 8, TRACE_LAYERS[layer].name, 10, a[0], 20, a[1], 11, b[0], 21, b[1]);
  }

  arc(layer: TraceLayer, { center: [x, y], radius, a0, a1 }: Pick<CadArc, "center" | "radius" | "a0" | "a1">): void {
    this.put(0, "ARC", 8, TRACE_LAYERS[layer].name, 10, x, 20, y, 40, radius, 50, a0, 51, a1);
  }

  ring(layer: TraceLayer, ring: readonly Point[]): void {
    this.put(0, "LWPOLYLINE", 8, TRACE_LAYERS[layer].name, 90, ring.length, 70, 1);
    for (const [x, y] of ring) this.put(10, x, 20, y);
  }

  text(value: string, [x, y]: Point): void {
    this.put(0, "TEXT", 8, TRACE_LAYERS.text.name, 10, x, 20, y, 40, 0.2, 1, value);
  }

  toString(): string {
    return `${this.lines.join("\n")}\n`;
  }
}

/** Both faces of a wall, the left one first. */
export const wallFacesOf = ({ a, b, thickness }: Segment & { thickness: number }): [Segment, Segment] => {
  const side = mul(perp(lineOf({ a, b }).d), thickness / 2);
  const other = mul(side, -1);
  return [
    { a: add(a, side), b: add(b, side) },
    { a: add(a, other), b: add(b, other) },
  ];
};
