import { promisify } from "node:util";
import { inflateRaw, type ZlibOptions } from "node:zlib";

const inflate = promisify<Uint8Array, ZlibOptions, Buffer>(inflateRaw);

export interface ZipEntry {
  name: string;
  data: Uint8Array;
}

const END = 0x06054b50;
const CENTRAL = 0x02014b50;
const LOCAL = 0x04034b50;

const END_LENGTH = 22;
/** Of the comment behind the archive's end. */
const MOST_COMMENT = 65_535;

/** Of all entries together: a few bytes can say that they are gigabytes. */
const MOST_BYTES = 500_000_000;

const MOST_PIECE = 16_000_000;

/** The wanted files of an archive that can be read, in its own order. No encryption, and nothing above 4 GB. */
export async function unzip(bytes: Uint8Array, isWanted: (name: string) => boolean): Promise<ZipEntry[]> {
  const archive = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const end = endOf(archive);
  if (end < 0) throw new Error("not a zip file");

  const entries: (ZipEntry | Promise<ZipEntry>)[] = [];
  let room = MOST_BYTES;
  let at = archive.readUInt32LE(end + 16);
  for (let left = archive.readUInt16LE(end + 10); left > 0; left--) {
    if (at + 4 > archive.length || archive.readUInt32LE(at) !== CENTRAL) break;
    const method = archive.readUInt16LE(at + 10);
    const size = archive.readUInt32LE(at + 20);
    const unpacked = archive.readUInt32LE(at + 24);
    const nameEnd = at + 46 + archive.readUInt16LE(at + 28);
    const name = archive.toString("utf8", at + 46, nameEnd);
    const local = archive.readUInt32LE(at + 42);
    at = nameEnd + archive.readUInt16LE(at + 30) + archive.readUInt16LE(at + 32);
    if (name.endsWith("/") || !isWanted(name) || archive.readUInt32LE(local) !== LOCAL) continue;
    room -= Math.max(size, unpacked);
    if (room < 0) throw new Error("the archive holds too much");

    // The local header may have other lengths than the directory.
    const start = local + 30 + archive.readUInt16LE(local + 26) + archive.readUInt16LE(local + 28);
    const packed = archive.subarray(start, start + size);
    if (method === 0) entries.push({ name, data: Uint8Array.from(packed) });
    if (method === 8) entries.push(inflate(packed, sizesFor(packed, unpacked)).then((data) => ({ name, data })));
  }
  return Promise.all(entries);
}

/** Images hardly pack: most come out in one piece. What turns out longer than its archive says is damaged. */
const sizesFor = ({ length }: Uint8Array, unpacked: number): ZlibOptions => ({
  maxOutputLength: Math.max(1, unpacked),
  chunkSize: Math.min(MOST_PIECE, 1024 + 1.1 * length) | 0,
});

function endOf(archive: Buffer): number {
  const first = Math.max(0, archive.length - END_LENGTH - MOST_COMMENT);
  for (let at = archive.length - END_LENGTH; at >= first; at--) if (archive.readUInt32LE(at) === END) return at;
  return -1;
}
