import { setImmediate as nextTurn } from "node:timers/promises";
import { promisify } from "node:util";
import { crc32, deflate, type ZlibOptions } from "node:zlib";

const pack = promisify<Uint8Array, ZlibOptions, Buffer>(deflate);

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);

const LINES_AT_ONCE = 256;

/** RGBA pixels as a PNG that is made several times as fast as a small one. */
export async function quickPng(pixels: Uint8ClampedArray, width: number, height: number): Promise<Buffer> {
  const stride = 4 * width;
  const lines = Buffer.alloc((stride + 1) * height);
  for (let y = 0, from = 0, to = 0; y < height; y++) {
    // Each value as its difference from that of the pixel at the left.
    lines[to++] = 1;
    for (let i = 0; i < 4; i++) lines[to++] = pixels[from++];
    for (let i = 4; i < stride; i++, from++) lines[to++] = pixels[from] - pixels[from - 4];
    // The host answers other requests between the parts of a large image.
    if (y % LINES_AT_ONCE === 0) await nextTurn();
  }
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width, 0);
  head.writeUInt32BE(height, 4);
  // Eight bits a value, with colours and opacity.
  head.set([8, 6, 0, 0, 0], 8);
  const data = await pack(lines, { level: 1, chunkSize: 1 << 20 });
  return Buffer.concat([SIGNATURE, ...chunk("IHDR", head), ...chunk("IDAT", data), ...chunk("IEND", Buffer.alloc(0))]);
}

function chunk(type: string, data: Buffer): Buffer[] {
  const name = Buffer.from(type);
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  check.writeUInt32BE(crc32(data, crc32(name)));
  return [length, name, data, check];
}
