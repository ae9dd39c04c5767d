import { BitReader, stringStream, u32 } from "./bits";
import { inlineStrings, type ReadContext, type StringSource } from "./context";

/**
 * Opens the section of classes or of header variables. Behind a mark of 16 bytes stands its size: in bytes, from
 * AutoCAD 2007 on also in bits, texts included.
 */
export function openSection(
  section: Uint8Array,
  { r2007, r2010, dec }: ReadContext,
): { data: BitReader; strings: StringSource } {
  if (!r2007) {
    const end = Math.min(section.length, 20 + u32(section, 16)) * 8;
    const data = new BitReader(section, 160, end);
    return { data, strings: inlineStrings(data, dec) };
  }
  const sizeAt = r2010 ? 24 : 20;
  const end = Math.min(section.length * 8, (sizeAt + 4) * 8 - 32 + u32(section, sizeAt)) - 1;
  return { data: new BitReader(section, (sizeAt + 4) * 8, end), strings: stringStream(section, end) };
}
