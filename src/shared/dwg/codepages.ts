import { decoderOf } from "../text/decode";

export type DecodeText = (bytes: Uint8Array) => string;

/** Code pages as the head of a DWG file numbers them, by their names as encodings. */
export const CODEPAGES: ReadonlyMap<number, string> = new Map([
  ...Array.from({ length: 9 }, (_, i) => [2 + i, `iso-8859-${1 + i}`] as const),
  ...[437, 850, 852, 855, 857, 860, 861, 863, 864, 865, 869].map((page, i) => [11 + i, `ibm${page}`] as const),
  [22, "shift_jis"],
  [23, "macintosh"],
  [24, "big5"],
  [25, "euc-kr"],
  [27, "ibm866"],
  [28, "windows-1250"],
  [29, "windows-1251"],
  [30, "windows-1252"],
  [31, "gb2312"],
  [32, "windows-1253"],
  [33, "windows-1254"],
  [34, "windows-1255"],
  [35, "windows-1256"],
  [36, "windows-1257"],
  [37, "windows-874"],
  [38, "shift_jis"],
  [39, "gbk"],
  [40, "euc-kr"],
  [41, "big5"],
  [44, "windows-1258"],
]);

/**
 * Reads the texts of a drawing of that code page. Where the number is missing or the platform doesn't know the code
 * page, each text tells by its own letters whether it is Greek.
 */
export function codepageDecoder(codepage: number): DecodeText {
  const decode = decoderOf(CODEPAGES.get(codepage) ?? "") ?? byItsLetters;
  return (bytes) => (bytes.every((byte) => byte < 0x80) ? String.fromCharCode(...bytes) : decode(bytes));
}

const GREEK = decoderOf("windows-1253")!;
const WESTERN = decoderOf("windows-1252")!;

function byItsLetters(bytes: Uint8Array): string {
  const greek = bytes.reduce((count, byte) => (byte >= 0xc1 && byte <= 0xfe ? count + 1 : count), 0);
  return greek > 0 && greek * 2 >= bytes.length ? GREEK(bytes) : WESTERN(bytes);
}
