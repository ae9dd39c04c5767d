import { decodeImage } from "../../lib/decodeImage";

// Pieces of a picture, at its own size, as PNG data URLs. Places are percent of its width and height.

/** Reads the picture once, however many pieces are cut from it. */
export async function openPicture(dataUrl: string): Promise<HTMLImageElement> {
  try {
    return await decodeImage(dataUrl);
  } catch {
    throw new Error("crop failed");
  }
}

/** A square round a point, moved so that it lies inside the picture. `frac`: its side, of the picture's width. */
export function cutSquare(image: HTMLImageElement, u: number, v: number, frac = 0.3): string {
  const { naturalWidth: width, naturalHeight: height } = image;
  const side = Math.max(64, Math.round(width * frac));
  const start = (middle: number, length: number) =>
    Math.max(0, Math.min(length - side, Math.round((middle / 100) * length - side / 2)));
  return cut(image, start(u, width), start(v, height), side, side);
}

/** What lies between two places across and two down, in any order. */
export function cutBand(image: HTMLImageElement, u0: number, u1: number, v0 = 0, v1 = 100): string {
  const span = (a: number, b: number, length: number): [start: number, size: number] => {
    const start = Math.max(0, Math.round((Math.min(a, b) / 100) * length));
    const end = Math.min(length, Math.round((Math.max(a, b) / 100) * length));
    return [start, Math.max(32, end - start)];
  };
  const [x, width] = span(u0, u1, image.naturalWidth);
  const [y, height] = span(v0, v1, image.naturalHeight);
  return cut(image, x, y, width, height);
}

export const cropImage = async (dataUrl: string, u: number, v: number, frac?: number): Promise<string> =>
  cutSquare(await openPicture(dataUrl), u, v, frac);

export const cropBand = async (dataUrl: string, u0: number, u1: number, v0?: number, v1?: number): Promise<string> =>
  cutBand(await openPicture(dataUrl), u0, u1, v0, v1);

function cut(image: HTMLImageElement, x: number, y: number, width: number, height: number): string {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  canvas.getContext("2d")?.drawImage(image, x, y, width, height, 0, 0, width, height);
  return canvas.toDataURL("image/png");
}
