import type { BimModel, Opening, Space, Wall } from "../../shared/bim/model";
import type { PointMap } from "../../shared/bim/plan/flatten";
import { wallPolygon } from "../../shared/bim/walls/wallAxis";
import { type BBox, bboxGrown } from "../../shared/geometry/box";
import { ccw } from "../../shared/geometry/polygon";
import { dist, type Point } from "../../shared/geometry/vector";
import { perRecord } from "../../shared/perRecord";
import { boxesMeet } from "./patches";
import { LABEL_FONT } from "./tags";
import { type PlanView, toPx } from "./view";
import { type DrawnWall, outlineWalls } from "./wallOutline";

export interface ModelLook {
  storey: number;
  /** From model metres to the view's plan units; they are the same without it. */
  toD?: PointMap;
  /** Names and areas of the rooms; shown unless false. */
  labels?: boolean;
  /** Lines with the model's own coordinates, in metres: each with its number, or on a screen with as many as can be read. */
  grid?: "labelled" | "readable";
}

/** Model metres to pixels. */
type Place = (p: Point) => Point;

/** One storey of the model over whatever the canvas shows. */
export function drawBimOverlay(ctx: CanvasRenderingContext2D, bim: BimModel, view: PlanView, look: ModelLook): void {
  const { storey, toD = sameUnits, labels = true, grid } = look;
  const place: Place = (p) => toPx(view, toD(p));
  const isHere = (element: { storey: number }) => element.storey === storey;
  drawWalls(ctx, wallsOf(bim, storey), place);
  const wallOf = new Map(bim.walls.filter(isHere).map((wall) => [wall.id, wall]));
  for (const opening of bim.openings) {
    const wall = wallOf.get(opening.wallId);
    const color = opening.kind === "door" ? "rgba(245,165,36,0.75)" : "rgba(76,201,240,0.75)";
    if (wall) fillRing(ctx, openingRing(opening, wall).map(place), color);
  }
  // Step by step: the outline of a stair that turns holds more than the stair.
  const steps = bim.stairs.filter(isHere).flatMap((stair) => stair.steps.map(({ polygon }) => polygon));
  fillRings(ctx, steps, place, "rgba(179,136,255,0.35)");
  const balconies = bim.slabs
    .filter((slab) => isHere(slab) && slab.kind === "balcony")
    .map(({ polygon }) => polygon[0]);
  const porches = bim.spaces.filter((room) => isHere(room) && room.isPorch).map(({ polygon }) => polygon);
  fillRings(ctx, [...balconies, ...porches], place, "rgba(154,209,212,0.35)");
  const marks = grid === "readable" ? drawGrid(ctx, bim, place, grid) : [];
  if (labels) drawRoomLabels(ctx, bim.spaces.filter(isHere), place, marks);
  if (grid === "labelled") drawGrid(ctx, bim, place, grid);
}

const sameUnits: PointMap = ([x, y]) => [x, y];

const wallsOf = perRecord((bim: BimModel, storey: number) =>
  outlineWalls(bim.walls.filter((wall) => wall.storey === storey)),
);

function drawWalls(ctx: CanvasRenderingContext2D, walls: readonly DrawnWall[], place: Place): void {
  const exterior = walls.filter(({ isExterior }) => isExterior);
  const cut = walls.filter(({ isLow }) => !isLow);
  const bodiesOf = (some: readonly DrawnWall[]) => some.map(({ body }) => body);
  fillRings(ctx, bodiesOf(cut), place, "rgba(201,209,217,0.28)");
  // Both together are as light as white at 0.28.
  fillRings(ctx, bodiesOf(cut.filter(({ isExterior }) => isExterior)), place, "rgba(255,255,255,0.07)");
  strokeOutlines(ctx, exterior, place, "rgba(255,255,255,0.8)");
  const others = walls.filter(({ isExterior }) => !isExterior);
  strokeOutlines(ctx, others, place, "rgba(201,209,217,0.8)");
}

/** As one area: where they overlap, none shines through. */
function fillRings(
  ctx: CanvasRenderingContext2D,
  rings: readonly (readonly Point[])[],
  place: Place,
  color: string,
): void {
  ctx.beginPath();
  for (const ring of rings) addRing(ctx, ccw(ring.map(place)));
  ctx.fillStyle = color;
  ctx.fill();
}

function strokeOutlines(ctx: CanvasRenderingContext2D, walls: readonly DrawnWall[], place: Place, color: string): void {
  ctx.beginPath();
  for (const { a, b } of walls.flatMap(({ outline }) => outline)) {
    ctx.moveTo(...place(a));
    ctx.lineTo(...place(b));
  }
  ctx.strokeStyle = color;
  ctx.lineWidth = 1;
  ctx.stroke();
}

/** A little wider than the wall, so that it shows. */
function openingRing({ offset, width }: Opening, wall: Wall): Point[] {
  const length = dist(wall.start, wall.end) || 1;
  const at = (distance: number): Point => [
    wall.start[0] + ((wall.end[0] - wall.start[0]) * distance) / length,
    wall.start[1] + ((wall.end[1] - wall.start[1]) * distance) / length,
  ];
  const thickness = wall.thickness + 0.1;
  return wallPolygon({ start: at(offset), end: at(offset + width), thickness, startExt: 0, endExt: 0 });
}

/** Leaves the ring as the canvas's path. */
export function fillRing(ctx: CanvasRenderingContext2D, ring: readonly Point[], color: string): void {
  ctx.beginPath();
  addRing(ctx, ring);
  ctx.fillStyle = color;
  ctx.fill();
}

function addRing(ctx: CanvasRenderingContext2D, ring: readonly Point[]): void {
  ring.forEach(([x, y], i) => {
    if (i === 0) ctx.moveTo(x, y);
    else ctx.lineTo(x, y);
  });
  ctx.closePath();
}

/**
 * Where a label would cover another one or a mark, the name stands alone. Where names would cover each other, the larger
 * room keeps its own; the others appear when one comes nearer.
 */
function drawRoomLabels(
  ctx: CanvasRenderingContext2D,
  spaces: readonly Space[],
  place: Place,
  marks: readonly BBox[],
): void {
  const pixelsPerMetre = dist(place([0, 0]), place([1, 0]));
  ctx.save();
  ctx.font = `${Math.min(16, Math.max(10, 0.3 * pixelsPerMetre))}px ${LABEL_FONT}`;
  ctx.textAlign = "center";
  const taken: BBox[] = [];
  for (const { name, area, centroid } of spaces.toSorted((a, b) => b.area - a.area)) {
    const [x, y] = place(centroid);
    const plateOf = (text: string) => {
      const width = ctx.measureText(text).width + 8;
      return { minX: x - width / 2, minY: y - 10, maxX: x + width / 2, maxY: y + 6 };
    };
    const labels = [`${name} · ${area.toFixed(1)} m²`, name].map((text) => ({ text, box: plateOf(text) }));
    const isFree = ({ box }: { box: BBox }) => !taken.some((other) => boxesMeet(other, box));
    const fitting = labels.find((label) => isFree(label) && !marks.some((mark) => boxesMeet(mark, label.box)));
    // Better a covered mark than a room without a name.
    const label = fitting ?? labels.findLast(isFree);
    if (!label) continue;
    const { text, box } = label;
    taken.push(box);
    ctx.fillStyle = "rgba(0,0,0,0.55)";
    ctx.fillRect(box.minX, box.minY, box.maxX - box.minX, 16);
    ctx.fillStyle = "#ffd166";
    ctx.fillText(text, x, y + 3);
  }
  ctx.restore();
}

/** Pixels from one readable label to the next, and with larger letters. */
const LABEL_SPACE = { readable: 28, labelled: 40 };

/** Whole metres, a little beyond the house. */
function gridBox({ bbox }: BimModel): BBox {
  const { minX, minY, maxX, maxY } = bboxGrown(bbox, 1);
  return { minX: Math.floor(minX), minY: Math.floor(minY), maxX: Math.ceil(maxX), maxY: Math.ceil(maxY) };
}

/** In metres of the model. */
export function gridCorners(bim: BimModel): Point[] {
  const { minX, minY, maxX, maxY } = gridBox(bim);
  return [minX, maxX].flatMap((x) => [minY, maxY].map((y): Point => [x, y]));
}

/** Answers where its labels stand. */
function drawGrid(
  ctx: CanvasRenderingContext2D,
  bim: BimModel,
  place: Place,
  labels: NonNullable<ModelLook["grid"]>,
): BBox[] {
  const { minX: x0, minY: y0, maxX: x1, maxY: y1 } = gridBox(bim);
  const pixels = dist(place([0, 0]), place([1, 0]));
  const usual = Math.max(1, Math.round((x1 - x0) / 25));
  const every = usual * Math.ceil(LABEL_SPACE[labels] / (usual * pixels) || 1);
  const step = labels === "labelled" ? every : usual;
  const size = labels === "labelled" ? 13 : 10;
  ctx.font = `${labels === "labelled" ? "bold " : ""}${size}px ${LABEL_FONT}`;
  ctx.strokeStyle = "rgba(100,160,255,0.35)";
  ctx.fillStyle = "rgba(140,190,255,0.95)";
  ctx.lineWidth = 0.8;
  const marks: BBox[] = [];
  const line = (from: Point, to: Point, label: string, lift = 2) => {
    const [x, y] = place(from);
    ctx.beginPath();
    ctx.moveTo(x, y);
    ctx.lineTo(...place(to));
    ctx.stroke();
    if (!label) return;
    ctx.fillText(label, x + 2, y - lift);
    marks.push({
      minX: x + 2,
      minY: y - lift - size + 1,
      maxX: x + 2 + ctx.measureText(label).width,
      maxY: y - lift + 2,
    });
  };
  for (let x = x0; x <= x1; x += step) line([x, y0], [x, y1], (x - x0) % every ? "" : `x${x}`);
  // In the corner where both begin, one label stands over the other.
  for (let y = y0; y <= y1; y += step) {
    line([x0, y], [x1, y], (y - y0) % every ? "" : `y${y}`, y === y0 ? size + 2 : 2);
  }
  return marks;
}
