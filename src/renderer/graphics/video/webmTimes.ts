/** Ids of the elements that tell times. */
const INFO = 0x1549a966;
const TIME_SCALE = 0x2ad7b1;
const DURATION = 0x4489;
const CLUSTER_TIME = 0xe7;
const SIMPLE_BLOCK = 0xa3;
/** A frame with its transparency beside it. */
const BLOCK_GROUP = 0xa0;
const BLOCK = 0xa1;

export interface TimedFilm {
  blob: Blob;
  /** Encoded frames. */
  frames: number;
}

/**
 * Spreads the frames of a recorded film evenly over its duration in milliseconds, and writes that down. A recorder
 * writes while it goes on: what came late stands late in the film, the first frame stays until the encoder is ready,
 * and the duration, without which players can't seek, is left out.
 */
export async function settleTimes(webm: Blob, duration: number): Promise<TimedFilm> {
  const bytes = new Uint8Array(await webm.arrayBuffer());
  const elements = elementsIn(bytes, 0, bytes.length);
  const blocks = blocksIn(bytes, elements);
  const info = elements.find(({ id }) => id === INFO);
  const fields = info ? elementsIn(bytes, info.start, info.end) : [];
  // One that knows its duration was finished by its recorder.
  if (!info || fields.some(({ id }) => id === DURATION)) return { blob: webm, frames: blocks.length };

  const scale = fields.find(({ id }) => id === TIME_SCALE);
  const ticks = (duration * 1e6) / (scale ? numberIn(bytes, scale.start, scale.end) : 1e6);
  spread(bytes, blocks, ticks);
  const head = bytes.subarray(0, info.sizeAt);
  const told = durationElement(ticks);
  const size = eightByteSize(info.end - info.start + told.byteLength);
  const parts = [head, size, bytes.subarray(info.start, info.end), told, bytes.subarray(info.end)];
  return { blob: new Blob(parts, { type: webm.type }), frames: blocks.length };
}

/** An encoded frame. Its time is that of its cluster and the two bytes at `restAt`. */
interface Block {
  cluster: Element;
  restAt: number;
}

function blocksIn(bytes: Uint8Array, elements: readonly Element[]): Block[] {
  const blocks: Block[] = [];
  let cluster: Element | null = null;
  for (const element of elements) {
    if (element.id === CLUSTER_TIME) cluster = element;
    if (!cluster || (element.id !== SIMPLE_BLOCK && element.id !== BLOCK)) continue;
    // Behind the track's number.
    blocks.push({ cluster, restAt: element.start + lengthAt(bytes, element.start) });
  }
  return blocks;
}

function spread(bytes: Uint8Array, blocks: readonly Block[], duration: number): void {
  const view = new DataView(bytes.buffer);
  let clusterTime = 0;
  for (const [index, { cluster, restAt }] of blocks.entries()) {
    const time = Math.round((index * duration) / blocks.length);
    if (cluster !== blocks[index - 1]?.cluster) {
      // The field keeps its size; what it can't hold goes to the rest.
      clusterTime = Math.min(time, 256 ** (cluster.end - cluster.start) - 1);
      writeNumber(bytes, cluster, clusterTime);
    }
    view.setInt16(restAt, time - clusterTime);
  }
}

function durationElement(ticks: number): DataView<ArrayBuffer> {
  const element = new DataView(new ArrayBuffer(11));
  element.setUint16(0, DURATION);
  element.setUint8(2, 0x88);
  element.setFloat64(3, ticks);
  return element;
}

function eightByteSize(size: number): DataView<ArrayBuffer> {
  const field = new DataView(new ArrayBuffer(8));
  field.setUint8(0, 0x01);
  field.setUint32(4, size);
  return field;
}

interface Element {
  id: number;
  sizeAt: number;
  /** Of what it holds. */
  start: number;
  /** Infinity while its size is open, as a recorder leaves that of the film and of its clusters. */
  end: number;
}

/** In their order. Groups, and those whose size is open, are followed by what they hold. */
function elementsIn(bytes: Uint8Array, from: number, to: number): Element[] {
  const elements: Element[] = [];
  for (let at = from; at < to; ) {
    const sizeAt = at + lengthAt(bytes, at);
    const start = sizeAt + lengthAt(bytes, sizeAt);
    const end = start + sizeIn(bytes, sizeAt, start);
    const id = numberIn(bytes, at, sizeAt);
    elements.push({ id, sizeAt, start, end });
    at = end === Infinity || id === BLOCK_GROUP ? start : end;
  }
  return elements;
}

/** Ids and sizes begin with as many zero bits as further bytes follow. */
const lengthAt = (bytes: Uint8Array, at: number) => Math.clz32(bytes[at]) - 23;

function sizeIn(bytes: Uint8Array, start: number, end: number): number {
  const limit = 2 ** (7 * (end - start));
  const size = numberIn(bytes, start, end) - limit;
  // All bits set mean that it is open. Less than nothing is no size at all.
  return size < 0 || size >= limit - 1 ? Infinity : size;
}

const numberIn = (bytes: Uint8Array, start: number, end: number): number =>
  bytes.subarray(start, end).reduce((number, byte) => number * 256 + byte, 0);

function writeNumber(bytes: Uint8Array, { start, end }: Element, number: number): void {
  for (let at = end - 1, rest = number; at >= start; at--, rest = Math.floor(rest / 256)) bytes[at] = rest % 256;
}
