import { distPointSeg } from "../../geometry/segment";
import { type Point, round } from "../../geometry/vector";
import type { Annotation } from "../annotation";
import type { PlanFurnitureKind } from "../furnitureHeights";
import { kindOfName } from "../furnitureNames";
import type { BimModel } from "../model";
import { roomAt } from "../spaces";
import { type AnnotationKind, DEFAULT_SIZE, EXTRA_RX, isAnnotationKind } from "./kinds";

/** Farther from a wall than this, an object doesn't turn along it. */
const WALL_REACH = 1.5;

/** What the user pinned at a place, read from the words of the note. */
export function makeAnnotation(bim: BimModel, storey: number, position: Point, text: string, id: string): Annotation {
  const kind = classifyAnnotation(text);
  const defaults = DEFAULT_SIZE[kind];
  const { height, rest } = takeHeight(text);
  const room = roomAt(bim, storey, position);
  return {
    id,
    storey,
    position: [round(position[0], 3), round(position[1], 3)],
    z: round(height ?? defaults.z, 2),
    text: text.trim(),
    kind,
    placeholder: kind !== "note",
    size: sizeFromText(rest, defaults),
    rotationDeg: wallAngleAt(bim, storey, position),
    ...(room !== undefined && { room }),
    createdAt: new Date().toISOString(),
  };
}

export function classifyAnnotation(text: string): AnnotationKind {
  const extra = EXTRA_RX.find(([, words]) => words.test(text));
  if (extra) return extra[0];
  const kind = kindOfName(text) ?? "note";
  return isAnnotationKind(kind) ? kind : (NEAREST.get(kind) ?? "note");
}

/** Pinned as what is most like them. */
const NEAREST: ReadonlyMap<PlanFurnitureKind, AnnotationKind> = new Map([
  ["nightstand", "table"],
  ["coffee_table", "table"],
  ["round_table", "table"],
  ["stool", "chair"],
  ["shelf", "wardrobe"],
]);

type Size = Annotation["size"];

const NUMBER = String.raw`(\d+(?:\.\d+)?)`;
const TIMES = String.raw`\s*[x×*]\s*`;
const SIZES = new RegExp(`${NUMBER}${TIMES}${NUMBER}(?:${TIMES}${NUMBER})?`, "i");
const WIDTH = new RegExp(String.raw`${NUMBER}\s*([mμ](?![\p{L}\p{N}_])|μέτρ|cm|εκ)`, "iu");
// "seat 45 x 45" names sizes, though "at 45" stands in it.
const HEIGHT = new RegExp(
  String.raw`(?:ύψος|υψος|height|στα|at)\s*${NUMBER}(?!\d|\.\d|${TIMES}\d)\s*(m|μ|cm|εκ)?`,
  "i",
);

/** "1.6 x 0.9", "160x90x75" or a single width such as "2,40 μ"; what the text doesn't say stays as given. */
export function sizeFromText(text: string, { w, d, h }: Readonly<Size>): Size {
  const words = withDecimalPoints(text);
  const sizes = SIZES.exec(words);
  if (sizes) {
    const [width, depth, height] = inMetres(sizes.slice(1).filter(Boolean).map(Number));
    return { w: width, d: depth, h: height ?? h };
  }
  const width = WIDTH.exec(words);
  return { w: width ? metres(Number(width[1]), width[2], 20) : w, d, h };
}

/** Values above 20 are centimetres, and so are those from 5 on beside them: a shelf of 120 x 20. */
function inMetres(values: number[]): number[] {
  const smallest = values.some((value) => value > 20) ? 5 : Number.POSITIVE_INFINITY;
  return values.map((value) => (value >= smallest ? value / 100 : value));
}

/** The height above the floor that a text names ("at 2.2 m"), and the text without it. */
function takeHeight(text: string): { height?: number; rest: string } {
  const words = withDecimalPoints(text);
  const phrase = HEIGHT.exec(words);
  if (!phrase) return { rest: words };
  return { height: metres(Number(phrase[1]), phrase[2], 6), rest: words.replace(phrase[0], " ") };
}

/** Centimetres where the unit says so or the value is too large for metres. */
const metres = (value: number, unit: string | undefined, largest: number): number =>
  /^(cm|εκ)$/i.test(unit ?? "") || value > largest ? value / 100 : value;

const withDecimalPoints = (text: string): string => text.replaceAll(",", ".");

/** The direction that an object takes by itself; null away from walls. */
export function wallAngleAt(bim: Pick<BimModel, "walls">, storey: number, position: Point): number | null {
  const wall = nearestWallAngle(bim, storey, position);
  return wall && wall.distance < WALL_REACH ? wall.angleDeg : null;
}

/** The direction of the wall nearest to a point; null on a storey without walls. */
export function nearestWallAngle(
  bim: Pick<BimModel, "walls">,
  storey: number,
  point: Point,
): { angleDeg: number; distance: number; wallId: string } | null {
  let nearest: ReturnType<typeof nearestWallAngle> = null;
  for (const { id, storey: wallStorey, start, end, thickness } of bim.walls) {
    if (wallStorey !== storey) continue;
    const distance = distPointSeg(point, start, end) - thickness / 2;
    // Compared with the recorded distance, which is never below 0: where walls overlap, the last one wins.
    if (nearest && distance >= nearest.distance) continue;
    const angle = Math.atan2(end[1] - start[1], end[0] - start[0]);
    nearest = { angleDeg: round((angle * 180) / Math.PI, 1), distance: round(Math.max(0, distance), 3), wallId: id };
  }
  return nearest;
}
