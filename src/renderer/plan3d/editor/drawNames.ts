import { type BBox, bboxOfPoints, bboxSize } from "../../../shared/geometry/box";
import type { Point } from "../../../shared/geometry/vector";
import { pieceTitle } from "../../../shared/reading/furniture/names";
import { boxesMeet } from "../../plan2d/patches";
import { LABEL_FONT } from "../../plan2d/tags";
import { type PlanView, toPx } from "../../plan2d/view";
import type { ShownSheet } from "./shownSheet";

interface Name {
  text: string;
  at: Point;
  /** Pixels. */
  size: number;
  room: number;
  color: string;
}

/** Pixels: rooms that look smaller have no name. */
const SMALLEST_ROOM = 46;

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
    const [x, y] = toPx(view, middle);
    if (side < SMALLEST_ROOM) return [];
    const [across, deep] = bboxSize(bboxOfPoints(outline) as BBox);
    // Below the middle, where most furniture has its name, but inside the room.
    const lower = Math.max(0, Math.min(26, 0.32 * side, (deep * view.scale) / 2 - 10));
    const at: Point = [x, y + lower];
    return [{ text: name, at, size: 10, room: across * view.scale, color: "#b4c2d8" }];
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
      return { text: pieceTitle(piece), at: toPx(view, center), size: 11, room: across * view.scale, color };
    });

  ctx.textAlign = "center";
  ctx.textBaseline = "middle";
  ctx.lineJoin = "round";
  const taken: BBox[] = [];
  for (const { text, at, size, room, color } of [...ofRooms, ...ofPieces]) {
    ctx.font = `${size}px ${LABEL_FONT}`;
    const width = ctx.measureText(text).width;
    const [x, y] = at;
    const box = { minX: x - width / 2 - 2, minY: y - size / 2 - 1, maxX: x + width / 2 + 2, maxY: y + size / 2 + 1 };
    if (width > room || taken.some((other) => boxesMeet(other, box))) continue;
    taken.push(box);
    ctx.strokeStyle = "#0f1114b3";
    ctx.lineWidth = 3;
    ctx.strokeText(text, x, y);
    ctx.fillStyle = color;
    ctx.fillText(text, x, y);
  }
}
