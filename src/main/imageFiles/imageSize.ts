/** Pixels, from the head of a PNG or JPEG; null for anything else. */
export function pngOrJpegSize(bytes: Uint8Array): { width: number; height: number } | null {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (bytes.length > 24 && bytes[0] === 0x89 && bytes[1] === 0x50) {
    return { width: view.getUint32(16), height: view.getUint32(20) };
  }
  if (bytes.length <= 4 || bytes[0] !== 0xff || bytes[1] !== 0xd8) return null;
  for (let at = 2; at + 9 < bytes.length; at += 2 + view.getUint16(at + 2)) {
    if (bytes[at] !== 0xff) return null;
    const isFrame = bytes[at + 1] >= 0xc0 && bytes[at + 1] <= 0xc3;
    if (isFrame) return { width: view.getUint16(at + 7), height: view.getUint16(at + 5) };
  }
  return null;
}

/** Pixels that a small file may have, and those that each of its bytes can stand for: a white sheet packs best. */
const MOST_PIXELS = 100_000_000;
const MOST_PER_BYTE = 100;

const NOTHING = { width: 0, height: 0 };

/** Whether a picture takes far more memory than its file lets one expect. */
export function isImageBomb(bytes: Uint8Array): boolean {
  const { width, height } = pngOrJpegSize(bytes) ?? gifOrBmpSize(bytes) ?? webpSize(bytes) ?? NOTHING;
  return width * height > MOST_PIXELS + MOST_PER_BYTE * bytes.length;
}

function gifOrBmpSize(bytes: Uint8Array): { width: number; height: number } | null {
  if (bytes.length < 26) return null;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const start = String.fromCharCode(bytes[0], bytes[1]);
  if (start === "GI") return { width: view.getUint16(6, true), height: view.getUint16(8, true) };
  // A negative height says that the first line is the upper one.
  if (start === "BM") return { width: view.getInt32(18, true), height: Math.abs(view.getInt32(22, true)) };
  return null;
}

/** The first chunk has the size in a way of its own: of the whole canvas, of a lossless picture, or of a lossy one. */
function webpSize(bytes: Uint8Array): { width: number; height: number } | null {
  if (bytes.length < 30 || textAt(bytes, 0) !== "RIFF" || textAt(bytes, 8) !== "WEBP") return null;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const [chunk, low, high] = [textAt(bytes, 12), 0x3fff, 0xffffff];
  if (chunk === "VP8X") {
    return { width: 1 + (view.getUint32(24, true) & high), height: 1 + (view.getUint32(26, true) >>> 8) };
  }
  if (chunk === "VP8L") {
    const sides = view.getUint32(21, true);
    return { width: 1 + (sides & low), height: 1 + ((sides >>> 14) & low) };
  }
  return { width: view.getUint16(26, true) & low, height: view.getUint16(28, true) & low };
}

const textAt = (bytes: Uint8Array, at: number): string => String.fromCharCode(...bytes.subarray(at, at + 4));
