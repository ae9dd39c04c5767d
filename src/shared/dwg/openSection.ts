import { BitReader, stringStream, u32 } from "./bits";
import { inlineStrings, type ReadContext, type StringSource } from "./context";

/**
 * Opens the section of classes or of header variables. Behind a mark of 16 bytes stands its size: in bytes, from
 * AutoCAD 2007 on also in bits, texts included.
 */
export function openSection(
  section: Uint8Array,
  { r2007, dec }: ReadContext,
): { data: BitReader; strings: StringSource } {
  if (!r2007) {
    const end = Math.min(section.length, 20 + u32(section, 16)) * 8;
    const data = new BitReader(section, 160, end);
    return { data, strings: inlineStrings(data, dec) };
  }
  // From AutoCAD 2010 on, but for its first releases, the size in bytes has an upper half, which is 0.
  const sizeAt = u32(section, 20) === 0 ? 24 : 20;
  const end = Math.min(section.length * 8, (sizeAt + 4) * 8 - 32 + u32(section, sizeAt)) - 1;
  return { data: new BitReader(section, (sizeAt + 4) * 8, end), strings: stringStream(section, end) };
}
