import { createCanvas, type Image, loadImage } from "@napi-rs/canvas";
import { isImageBomb } from "./imageSize";
import { quickPng } from "./quickPng";

type Size = { maxSide: number } | { width: number; height: number };

/** Turned as its EXIF mark says. Null when the bytes don't decode as an image. */
export async function reencodeImage(
  bytes: Uint8Array,
  size: Size,
  as: { jpeg: number } | "png" | "quick png",
): Promise<Uint8Array | null> {
  const image = isImageBomb(bytes) ? null : await loadImage(bytes).catch(() => null);
  if (!image || image.width === 0 || image.height === 0) return null;

  const { width, height } = sizeOf(image, size);
  const canvas = createCanvas(width, height);
  const context = canvas.getContext("2d");
  if (typeof as !== "string") {
    // A JPEG knows no transparency: black lines drawn on nothing would end on black.
    context.fillStyle = "white";
    context.fillRect(0, 0, width, height);
  }
  context.imageSmoothingQuality = "high";
  context.drawImage(image, 0, 0, width, height);
  if (as === "quick png") return quickPng(context.getImageData(0, 0, width, height).data, width, height);
  return as === "png" ? canvas.encode("png") : canvas.encode("jpeg", as.jpeg);
}

const JPEG_QUALITY = 86;

/** Null when the bytes don't decode. `maxSide` is in pixels. */
export async function toJpegDataUrl(bytes: Uint8Array, maxSide = 1024): Promise<string | null> {
  const jpeg = await reencodeImage(bytes, { maxSide }, { jpeg: JPEG_QUALITY });
  return jpeg && `data:image/jpeg;base64,${Buffer.from(jpeg).toString("base64")}`;
}

function sizeOf(image: Image, size: Size): { width: number; height: number } {
  if ("width" in size) return size;
  const scale = Math.min(1, size.maxSide / Math.max(image.width, image.height));
  const scaled = (side: number) => Math.max(1, Math.round(side * scale));
  return { width: scaled(image.width), height: scaled(image.height) };
}
