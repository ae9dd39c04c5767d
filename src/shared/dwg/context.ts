import type { BitReader } from "./bits";
import { codepageDecoder, type DecodeText } from "./codepages";

/** What the version of a file changes in the layout of its objects. */
export interface ReadContext {
  r2004: boolean;
  r2007: boolean;
  r2010: boolean;
  r2013: boolean;
  r2018: boolean;
  /** Of the 8-bit texts before AutoCAD 2007. */
  dec: DecodeText;
}

export const contextOf = (version: string, codepage: number): ReadContext => ({
  r2004: version >= "AC1018",
  r2007: version >= "AC1021",
  r2010: version >= "AC1024",
  r2013: version >= "AC1027",
  r2018: version >= "AC1032",
  dec: codepageDecoder(codepage),
});

/** Gives an object's texts one after another; null where it has none. */
export type StringSource = Pick<BitReader, "TU"> | null;

export const str = (source: StringSource): string => source?.TU() ?? "";

/** Before AutoCAD 2007 texts stand among the other data. */
export const inlineStrings = (data: BitReader, decode: DecodeText): StringSource => ({ TU: () => data.TV(decode) });
