import type { BBox } from "../../../shared/geometry/box";
import { boxInRing } from "../../../shared/geometry/boxInRing";
import type { Point } from "../../../shared/geometry/vector";
import { pieceTitle } from "../../../shared/reading/furniture/names";
import { boxesMeet } from "../../plan2d/patches";
import { LABEL_FONT } from "../../plan2d/tags";
import { type PlanView, toPx } from "../../plan2d/view";
import type { ShownSheet } from "./shownSheet";

interface Name {
  text: string;
  /** Pixels. */
  size: number;
  color: string;
  /** The middle of a text so wide; null where it has no room. */
  place(width: number): Point | null;
}

/** Pixels: rooms that look smaller have no name. */
const SMALLEST_ROOM = 46;
/** Metres that names keep from a room's outline, which runs in the middle of its walls. */
const HALF_A_WALL = 0.12;
/** Pixels. */
const ROOM_TEXT = 10;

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
    const place = (width: number) => boxInRing(ring, wanted, width + air, ROOM_TEXT + air);
    return [{ text: name, size: ROOM_TEXT, color: "#b4c2d8", place }];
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
      return { text: pieceTitle(piece), size: 11, color, place };
    });

  ctx.textAlign = "center";
  ctx.textBaseline = "middle";
  ctx.lineJoin = "round";
  const taken: BBox[] = [];
  for (const { text, size, color, place } of [...ofRooms, ...ofPieces]) {
    ctx.font = `${size}px ${LABEL_FONT}`;
    const { width } = ctx.measureText(text);
    const at = place(width);
    if (!at) continue;
    const [x, y] = at;
    const box = { minX: x - width / 2 - 2, minY: y - size / 2 - 1, maxX: x + width / 2 + 2, maxY: y + size / 2 + 1 };
    if (taken.some((other) => boxesMeet(other, box))) continue;
    taken.push(box);
    ctx.strokeStyle = "#0f1114b3";
    ctx.lineWidth = 3;
    ctx.strokeText(text, x, y);
    ctx.fillStyle = color;
    ctx.fillText(text, x, y);
  }
}
