export const LABEL_FONT = '"Inter Variable", sans-serif';

/** Small words on a dark box; y is its top, x its left side or its middle. */
export function drawTag(
  ctx: CanvasRenderingContext2D,
  text: string,
  x: number,
  y: number,
  color: string,
  align: "left" | "center" = "left",
): void {
  ctx.save();
  ctx.font = `11px ${LABEL_FONT}`;
  ctx.textBaseline = "middle";
  const width = ctx.measureText(text).width + 8;
  const left = align === "left" ? x : x - width / 2;
  ctx.fillStyle = "rgba(20,22,26,0.85)";
  ctx.fillRect(left, y, width, 18);
  ctx.fillStyle = color;
  ctx.fillText(text, left + 4, y + 9.5);
  ctx.restore();
}
