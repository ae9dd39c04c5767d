// Pieces of a decoded picture, at its own size, as data URLs. Places are percent of its width and height.

/** A square round a point, moved so that it lies inside the picture. `frac`: its side, of the picture's width. */
export function cropImage(image: HTMLImageElement, u: number, v: number, frac = 0.3): string {
  const { naturalWidth: width, naturalHeight: height } = image;
  const side = Math.max(64, Math.round(width * frac));
  const start = (middle: number, length: number) =>
    Math.max(0, Math.min(length - side, Math.round((middle / 100) * length - side / 2)));
  return cut(image, start(u, width), start(v, height), side, side);
}

/** What lies between two places across and two down, in any order. */
export function cropBand(image: HTMLImageElement, u0: number, u1: number, v0 = 0, v1 = 100): string {
  const span = (a: number, b: number, length: number): [start: number, size: number] => {
    const start = Math.max(0, Math.round((Math.min(a, b) / 100) * length));
    const end = Math.min(length, Math.round((Math.max(a, b) / 100) * length));
    return [start, Math.max(32, end - start)];
  };
  const [x, width] = span(u0, u1, image.naturalWidth);
  const [y, height] = span(v0, v1, image.naturalHeight);
  return cut(image, x, y, width, height);
}

/** As JPEG: a photograph as PNG takes ten times as long to write, and four times the room in a request. */
function cut(image: HTMLImageElement, x: number, y: number, width: number, height: number): string {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  canvas.getContext("2d")?.drawImage(image, x, y, width, height, 0, 0, width, height);
  return canvas.toDataURL("image/jpeg", 0.92);
}
