import { base64Of } from "../../lib/dataUrl";

export function greyPng(values: Uint8Array, width: number, height: number): string {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const image = new ImageData(width, height);
  const pixels = new Uint32Array(image.data.buffer);
  // Opaque, with the same value for red, green and blue.
  for (let i = 0; i < values.length; i++) pixels[i] = 0xff000000 | (values[i] * 0x010101);
  canvas.getContext("2d")!.putImageData(image, 0, 0);
  return base64Of(canvas.toDataURL("image/png"));
}
