import type { Point } from "../../../shared/geometry/vector";

interface LabelLook {
  font: string;
  /** Pixels, as all here. */
  height: number;
}

/** Numbers on plates, none of which covers another where there is room. */
export class Labels {
  private readonly placed: { x: number; y: number; width: number }[] = [];

  constructor(
    private readonly ctx: CanvasRenderingContext2D,
    private readonly look: LabelLook,
  ) {}

  /** In the middle of the first place that is free, else of the last. */
  put(text: string, color: string, places: readonly Point[]): void {
    const { ctx, look } = this;
    ctx.font = look.font;
    const width = ctx.measureText(text).width + 8;
    const isFree = ([x, y]: Point) =>
      !this.placed.some(
        (other) => Math.abs(other.x - x) < (other.width + width) / 2 + 1 && Math.abs(other.y - y) < look.height + 1,
      );
    const [x, y] = places.find(isFree) ?? places[places.length - 1];
    this.placed.push({ x, y, width });
    drawPlate(ctx, text, [x, y], width, look.height, color);
  }
}

/** Centred on the point, in the font that is set. */
export function drawPlate(
  ctx: CanvasRenderingContext2D,
  text: string,
  [x, y]: Point,
  width: number,
  height: number,
  color: string,
  textColor = "#ffffff",
): void {
  ctx.fillStyle = color;
  ctx.fillRect(x - width / 2, y - height / 2, width, height);
  ctx.fillStyle = textColor;
  ctx.textAlign = "center";
  ctx.textBaseline = "middle";
  ctx.fillText(text, x, y + 1);
}
