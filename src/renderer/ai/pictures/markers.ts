import { decodeImage } from "../../lib/decodeImage";

/** A number that points at something in a picture. */
export interface Marker {
  n: number;
  /** Percent of the width from the left, and of the height from the top. Without a place it isn't drawn. */
  u?: number;
  v?: number;
  visible?: boolean;
}

/** The user's notes in a view. */
const NOTE_COLOR = "#ff5a1f";
/** What the user wants changed in an image. */
export const COMMENT_COLOR = "#17c3ff";

/** The picture with a numbered pin over each place; a PNG data URL of the same size. */
export async function annotateImage(dataUrl: string, markers: readonly Marker[], color = NOTE_COLOR): Promise<string> {
  const image = await decodeImage(dataUrl);
  const { naturalWidth: width, naturalHeight: height } = image;
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext("2d")!;
  context.drawImage(image, 0, 0);
  const radius = Math.max(12, Math.round(Math.min(width, height) / 45));
  for (const { n, u, v, visible } of markers) {
    if (visible === false || u === undefined || v === undefined) continue;
    drawPin(context, String(n), (u / 100) * width, (v / 100) * height, radius, color);
  }
  return canvas.toDataURL("image/png");
}

/** A dot on the place itself, and the number over it, so that it hides little of what it means. */
function drawPin(
  context: CanvasRenderingContext2D,
  text: string,
  x: number,
  y: number,
  radius: number,
  color: string,
): void {
  const head = y - 2.4 * radius;
  const disc = (middle: number, size: number) => {
    context.beginPath();
    context.arc(x, middle, size, 0, 2 * Math.PI);
    context.fill();
  };
  context.fillStyle = color;
  context.strokeStyle = color;
  disc(y, 0.25 * radius);

  context.lineWidth = Math.max(2, radius / 6);
  context.beginPath();
  context.moveTo(x, y);
  context.lineTo(x, y - 1.6 * radius);
  context.stroke();

  disc(head, radius);
  context.strokeStyle = "#ffffff";
  context.lineWidth = Math.max(2, radius / 5);
  context.stroke();

  context.fillStyle = "#ffffff";
  context.font = `bold ${Math.round(1.1 * radius)}px system-ui, sans-serif`;
  context.textAlign = "center";
  context.textBaseline = "middle";
  context.fillText(text, x, head + 1);
}
