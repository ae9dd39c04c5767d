// A recorder writes a film while it goes on, and leaves out how long it is: players can't seek in such a file.

/** Ids of the elements on the way to the duration. */
const SEGMENT = 0x18538067;
const INFO = 0x1549a966;
const TIME_SCALE = 0x2ad7b1;
const DURATION = 0x4489;

/** The file's description stands before its first picture. */
const HEAD_BYTES = 4096;

/** The same film with its length. A file that tells it already, or that isn't understood, stays as it is. */
export async function withDuration(webm: Blob, milliseconds: number): Promise<Blob> {
  const head = new Uint8Array(await webm.slice(0, HEAD_BYTES).arrayBuffer());
  const info = findInfo(head);
  if (!info) return webm;
  const fields = elementsIn(head, info.start, info.end);
  if (fields.some(({ id }) => id === DURATION)) return webm;
  const scale = fields.find(({ id }) => id === TIME_SCALE);
  const nanoseconds = scale ? numberIn(head, scale.start, scale.end) : 1e6;

  const duration = new DataView(new ArrayBuffer(11));
  duration.setUint16(0, DURATION);
  duration.setUint8(2, 0x88);
  duration.setFloat64(3, (milliseconds * 1e6) / nanoseconds);
  const size = new DataView(new ArrayBuffer(8));
  // One bit before 56 of the size says that it takes eight bytes.
  size.setUint32(0, 0x01000000);
  size.setUint32(4, info.end - info.start + duration.byteLength);
  const parts = [head.slice(0, info.sizeAt), size, head.slice(info.start, info.end), duration, webm.slice(info.end)];
  return new Blob(parts, { type: webm.type });
}

interface Element {
  id: number;
  sizeAt: number;
  /** Of what it holds. */
  start: number;
  end: number;
}

/** Only in a film whose own size is open: one that was finished can't grow. */
function findInfo(bytes: Uint8Array): Element | undefined {
  const segment = elementsIn(bytes, 0, bytes.length).find(({ id }) => id === SEGMENT);
  if (!segment || segment.end < Infinity) return;
  return elementsIn(bytes, segment.start, bytes.length).find(({ id, end }) => id === INFO && end <= bytes.length);
}

function elementsIn(bytes: Uint8Array, from: number, to: number): Element[] {
  const elements: Element[] = [];
  for (let at = from; at < to; at = elements.at(-1)!.end) {
    const sizeAt = at + lengthAt(bytes, at);
    const start = sizeAt + lengthAt(bytes, sizeAt);
    elements.push({ id: numberIn(bytes, at, sizeAt), sizeAt, start, end: start + sizeIn(bytes, sizeAt, start) });
  }
  return elements;
}

/** Ids and sizes begin with as many zero bits as further bytes follow. */
const lengthAt = (bytes: Uint8Array, at: number) => Math.clz32(bytes[at]) - 23;

/** All bits set mean that it isn't known yet. */
function sizeIn(bytes: Uint8Array, start: number, end: number): number {
  const limit = 2 ** (7 * (end - start));
  const size = numberIn(bytes, start, end) - limit;
  // Less than nothing is no size at all: what follows can't be understood.
  return size < 0 || size >= limit - 1 ? Infinity : size;
}

const numberIn = (bytes: Uint8Array, start: number, end: number): number =>
  bytes.subarray(start, end).reduce((number, byte) => number * 256 + byte, 0);
