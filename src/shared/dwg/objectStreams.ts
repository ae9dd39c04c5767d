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
  const isFramed = head.dataEnd > data.p && head.dataEnd <= data.n;
  return isFramed ? { isIntact, size, streams: streamsOf(data, head, ctx) } : { isIntact: false, size, streams: null };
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

function streamsOf(data: BitReader, { type, dataEnd }: { type: number; dataEnd: number }, ctx: ReadContext) {
  const handles = new BitReader(data.d, dataEnd);
  data.n = dataEnd;
  const strings = textsOf(data, ctx);
  // The last bit of newer data only tells whether there are texts.
  const end = strings instanceof BitReader ? strings.p : ctx.r2007 ? dataEnd - 1 : dataEnd;
  return { type, data, end, strings, handles };
}

/** An object whose texts can't be found is read without them. */
function textsOf(data: BitReader, { r2007, dec }: ReadContext): StringSource {
  if (!r2007) return inlineStrings(data, dec);
  try {
    return stringStream(data.d, data.n - 1);
  } catch {
    return null;
  }
}
