import type { BimModel, Opening, Space, Wall } from "../../shared/bim/model";
import type { PointMap } from "../../shared/bim/plan/flatten";
import { wallPolygon } from "../../shared/bim/walls/wallAxis";
import { dist, type Point } from "../../shared/geometry/vector";
import { type PlanView, toPx } from "./view";

export interface ModelLook {
  storey: number;
  /** From model metres to the view's plan units; they are the same without it. */
  toD?: PointMap;
  /** Names and areas of the rooms; shown unless false. */
  labels?: boolean;
  /** Lines with the model's own coordinates, in metres. */
  grid?: boolean;
}

const DOOR = "rgba(245,165,36,0.75)";
const WINDOW = "rgba(76,201,240,0.75)";
const STAIR = "rgba(179,136,255,0.35)";
const BALCONY = "rgba(154,209,212,0.35)";

/** One storey of the model over whatever the canvas shows. */
export function drawBimOverlay(ctx: CanvasRenderingContext2D, bim: BimModel, view: PlanView, look: ModelLook): void {
  const { storey, toD = sameUnits, labels = true, grid } = look;
  const place = (p: Point) => toPx(view, toD(p));
  const isHere = (element: { storey: number }) => element.storey === storey;
  const walls = bim.walls.filter(isHere);
  for (const wall of walls) drawWall(ctx, wall, place);
  const wallOf = new Map(walls.map((wall) => [wall.id, wall]));
  for (const opening of bim.openings) {
    const wall = wallOf.get(opening.wallId);
    if (wall) fillRing(ctx, openingRing(opening, wall).map(place), opening.kind === "door" ? DOOR : WINDOW);
  }
  for (const stair of bim.stairs.filter(isHere)) fillRing(ctx, stair.polygon.map(place), STAIR);
  for (const slab of bim.slabs) {
    if (isHere(slab) && slab.kind === "balcony") fillRing(ctx, slab.polygon[0].map(place), BALCONY);
  }
  const pixelsPerMetre = dist(place([0, 0]), place([1, 0]));
  if (labels) drawRoomLabels(ctx, bim.spaces.filter(isHere), place, pixelsPerMetre);
  if (grid) drawGrid(ctx, bim, place);
}

const sameUnits: PointMap = ([x, y]) => [x, y];

function drawWall(ctx: CanvasRenderingContext2D, wall: Wall, place: (p: Point) => Point): void {
  const color = wall.isExterior ? "255,255,255" : "201,209,217";
  fillRing(ctx, wallPolygon(wall).map(place), `rgba(${color},0.28)`);
  ctx.strokeStyle = `rgba(${color},0.8)`;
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
  for (const [x, y] of ring) ctx.lineTo(x, y);
  ctx.closePath();
  ctx.fillStyle = color;
  ctx.fill();
}

function drawRoomLabels(
  ctx: CanvasRenderingContext2D,
  spaces: readonly Space[],
  place: (p: Point) => Point,
  pixelsPerMetre: number,
): void {
  ctx.font = `${Math.min(16, Math.max(10, 0.3 * pixelsPerMetre))}px sans-serif`;
  ctx.textAlign = "center";
  for (const { name, area, centroid } of spaces) {
    const text = `${name} · ${area.toFixed(1)} m²`;
    const [x, y] = place(centroid);
    const width = ctx.measureText(text).width + 8;
    ctx.fillStyle = "rgba(0,0,0,0.55)";
    ctx.fillRect(x - width / 2, y - 10, width, 16);
    ctx.fillStyle = "#ffd166";
    ctx.fillText(text, x, y + 3);
  }
  ctx.textAlign = "start";
}

function drawGrid(ctx: CanvasRenderingContext2D, { bbox }: BimModel, place: (p: Point) => Point): void {
  const x0 = Math.floor(bbox.minX - 1);
  const x1 = Math.ceil(bbox.maxX + 1);
  const y0 = Math.floor(bbox.minY - 1);
  const y1 = Math.ceil(bbox.maxY + 1);
  const step = Math.max(1, Math.round((x1 - x0) / 25));
  ctx.font = "10px sans-serif";
  ctx.strokeStyle = "rgba(100,160,255,0.35)";
  ctx.fillStyle = "rgba(140,190,255,0.95)";
  ctx.lineWidth = 0.8;
  const line = (from: Point, to: Point, label: string) => {
    const [x, y] = place(from);
    ctx.beginPath();
    ctx.moveTo(x, y);
    ctx.lineTo(...place(to));
    ctx.stroke();
    ctx.fillText(label, x + 2, y - 2);
  };
  for (let x = x0; x <= x1; x += step) line([x, y0], [x, y1], `x${x}`);
  for (let y = y0; y <= y1; y += step) line([x0, y], [x1, y], `y${y}`);
}
