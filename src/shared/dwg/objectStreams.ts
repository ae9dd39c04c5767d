import { BitReader, crc16, readMS, readUMC, stringStream, u16 } from "./bits";
import { inlineStrings, type ReadContext, type StringSource } from "./context";

/** An object's data, its texts and its references to other objects. */
export interface ObjectStreams {
  type: number;
  data: BitReader;
  /** Where its own data end: texts or references follow. */
  end: number;
  strings: StringSource;
  handles: BitReader;
}

export interface OpenedObject {
  /** Whether it has a proper frame and its check sum is right. */
  isIntact: boolean;
  /** Bytes that it takes. */
  size: number;
  /** Null without a proper frame, or when even its type can't be read. */
  streams: ObjectStreams | null;
}

/** Opens the object that begins at an offset. */
export function openObject(objects: Uint8Array, offset: number, ctx: ReadContext): OpenedObject {
  const frame = frameOf(objects, offset, ctx);
  if (!frame) return { isIntact: false, size: 0, streams: null };
  const { start, end, handleBits } = frame;
  const size = end - start;
  const isIntact = crc16(objects, offset, end) === u16(objects, end);
  const data = new BitReader(objects.subarray(start, end));
  const head = headOf(data, handleBits, ctx);
  if (!head) return { isIntact, size, streams: null };
  const { type, dataEnd } = head;
  if (dataEnd <= data.p || dataEnd > data.n) return { isIntact: false, size, streams: null };
  const handles = new BitReader(data.d, dataEnd);
  data.n = dataEnd;
  return { isIntact, size, streams: { type, data, handles, ...textsOf(data, ctx) } };
}

/** Null when the object or its check sum wouldn't end among the others. */
function frameOf(objects: Uint8Array, offset: number, { r2010 }: ReadContext) {
  try {
    const [size, afterSize] = readMS(objects, offset);
    const [handleBits, start] = r2010 ? readUMC(objects, afterSize) : [0, afterSize];
    const end = start + size;
    return end + 2 <= objects.length && handleBits <= size * 8 ? { start, end, handleBits } : null;
  } catch {
    return null;
  }
}

function headOf(data: BitReader, handleBits: number, { r2010 }: ReadContext) {
  try {
    return r2010 ? { type: data.BOT(), dataEnd: data.n - handleBits } : { type: data.BS(), dataEnd: data.RL() };
  } catch {
    return null;
  }
}

/** An object whose texts can't be found is read without them. */
function textsOf(data: BitReader, { r2007, dec }: ReadContext): Pick<ObjectStreams, "strings" | "end"> {
  if (!r2007) return { strings: inlineStrings(data, dec), end: data.n };
  const flag = data.n - 1;
  try {
    const strings = stringStream(data.d, flag);
    return { strings, end: strings?.p ?? flag };
  } catch {
    return { strings: null, end: flag };
  }
}
