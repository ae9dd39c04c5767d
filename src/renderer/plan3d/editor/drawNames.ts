import type { BBox } from "../../../shared/geometry/box";
import { boxInRing } from "../../../shared/geometry/boxInRing";
import type { Point } from "../../../shared/geometry/vector";
import { pieceTitle } from "../../../shared/reading/furniture/names";
import { boxesMeet } from "../../plan2d/patches";
import { LABEL_FONT } from "../../plan2d/tags";
import { type PlanView, toPx } from "../../plan2d/view";
import type { ShownSheet } from "./shownSheet";

interface Name {
  /** The ways to write it in lines, the best first. */
  ways: string[][];
  /** Pixels. */
  size: number;
  color: string;
  /** The middle of a text of that size; null where it has no room. */
  place(width: number, height: number): Point | null;
}

/** Pixels: rooms that look smaller have no name. */
const SMALLEST_ROOM = 46;
/** Metres that names keep from a room's outline, which runs in the middle of its walls. */
const HALF_A_WALL = 0.12;
/** From line to line, as a share of the letters' size. */
const LINE = 1.2;

/**
 * Whole or not at all, and never over each other: half a word reads like a mistake, and the hint names what has no room
 * for its own. Rooms come first, then the larger pieces. The chosen piece is named beside the plan.
 */
export function drawNames(
  ctx: CanvasRenderingContext2D,
  view: PlanView,
  { rooms, pieces }: ShownSheet,
  selected: string | undefined,
): void {
  const ofRooms = rooms.flatMap(({ name, area, middle, outline }): Name[] => {
    const side = Math.sqrt(area) * view.scale;
    if (side < SMALLEST_ROOM) return [];
    const [x, y] = toPx(view, middle);
    // Below the middle, where most furniture has its name.
    const wanted: Point = [x, y + Math.min(26, 0.32 * side)];
    const ring = outline.map((p) => toPx(view, p));
    const air = 2 * (HALF_A_WALL * view.scale + 2);
    const place = (width: number, height: number) => boxInRing(ring, wanted, width + air, height + air);
    return [{ ways: [[name], inTwoLines(name)], size: 10, color: "#b4c2d8", place }];
  });
  const ofPieces = pieces
    // A rug's name would stand on the table in its middle.
    .filter(({ id, kind }) => id !== selected && kind !== "rug")
    .sort((a, b) => b.size[0] * b.size[1] - a.size[0] * a.size[1])
    .map((piece): Name => {
      const { center, size, angle, from } = piece;
      // As wide as the piece lies on the screen: names don't turn with it.
      const across = Math.abs(Math.cos(angle)) * size[0] + Math.abs(Math.sin(angle)) * size[1];
      const color = from === "cad" ? "#eafff2" : "#f4eaff";
      const place = (width: number) => (width > across * view.scale ? null : toPx(view, center));
      return { ways: [[pieceTitle(piece)]], size: 11, color, place };
    });

  ctx.textAlign = "center";
  ctx.textBaseline = "middle";
  ctx.lineJoin = "round";
  ctx.strokeStyle = "#0f1114b3";
  ctx.lineWidth = 3;
  const taken: BBox[] = [];
  for (const { ways, size, color, place } of [...ofRooms, ...ofPieces]) {
    ctx.font = `${size}px ${LABEL_FONT}`;
    ctx.fillStyle = color;
    for (const lines of ways) {
      const width = Math.max(...lines.map((line) => ctx.measureText(line).width));
      const height = size * (1 + LINE * (lines.length - 1));
      const at = place(width, height);
      const box = at && boxAround(at, width + 4, height + 2);
      if (!box || taken.some((other) => boxesMeet(other, box))) continue;
      taken.push(box);
      const first = at[1] - (height - size) / 2;
      for (const [i, line] of lines.entries()) {
        ctx.strokeText(line, at[0], first + i * LINE * size);
        ctx.fillText(line, at[0], first + i * LINE * size);
      }
      break;
    }
  }
}

const boxAround = ([x, y]: Point, width: number, height: number): BBox => ({
  minX: x - width / 2,
  minY: y - height / 2,
  maxX: x + width / 2,
  maxY: y + height / 2,
});

/** Parted at the blank nearest to its middle. */
function inTwoLines(text: string): string[] {
  const blanks = [...text.matchAll(/\s+(?![-–·])/g)].map(({ index }) => index);
  if (blanks.length === 0) return [text];
  const off = (blank: number) => Math.abs(blank - text.length / 2);
  const blank = blanks.reduce((best, next) => (off(next) < off(best) ? next : best));
  return [text.slice(0, blank), text.slice(blank).trimStart()];
}
