import { decodeImage } from "./decodeImage";

export interface SheetItem {
  dataUrl: string;
  /** Stands under the image. */
  label: string;
}

const GAP = 16;
const LABEL_BAND = 28;
const TITLE_BAND = 40;
const FONT = "system-ui, sans-serif";

/** A white sheet with the images in rows, each whole and centred in its cell; a PNG as a data URL. Sizes in pixels. */
export async function composeSheet(
  items: readonly SheetItem[],
  cols: number,
  cellW: number,
  cellH: number,
  title = "",
): Promise<string> {
  const top = title ? TITLE_BAND : 0;
  const rows = Math.ceil(items.length / cols);
  const canvas = document.createElement("canvas");
  canvas.width = cols * (cellW + GAP) + GAP;
  canvas.height = top + rows * (cellH + LABEL_BAND + GAP) + GAP;
  const context = canvas.getContext("2d")!;
  const write = (text: string, font: string, x: number, y: number) => {
    context.fillStyle = "#111";
    context.font = `${font} ${FONT}`;
    context.fillText(text, x, y);
  };

  context.fillStyle = "#ffffff";
  context.fillRect(0, 0, canvas.width, canvas.height);
  write(title, "bold 20px", GAP, 28);
  context.strokeStyle = "#ccc";
  for (const [index, { dataUrl, label }] of items.entries()) {
    const x = GAP + (index % cols) * (cellW + GAP);
    const y = top + GAP + Math.floor(index / cols) * (cellH + LABEL_BAND + GAP);
    const image = await decodeImage(dataUrl);
    const scale = Math.min(cellW / image.naturalWidth, cellH / image.naturalHeight);
    const [width, height] = [image.naturalWidth * scale, image.naturalHeight * scale];
    context.drawImage(image, x + (cellW - width) / 2, y + (cellH - height) / 2, width, height);
    // On the middle of the pixels, or the line would be two pixels wide and pale.
    context.strokeRect(x + 0.5, y + 0.5, cellW - 1, cellH - 1);
    write(label, "15px", x, y + cellH + 20);
  }
  return canvas.toDataURL("image/png");
}
