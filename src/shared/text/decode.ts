/** Code pages as drawings name them → encodings as the platform names them. */
const ENCODINGS = new Map([
  ["ANSI_1250", "windows-1250"],
  ["ANSI_1251", "windows-1251"],
  ["ANSI_1252", "windows-1252"],
  ["ANSI_1253", "windows-1253"],
  ["ANSI_1254", "windows-1254"],
  ["ANSI_1257", "windows-1257"],
  ["ANSI_932", "shift_jis"],
  ["ANSI_936", "gbk"],
  ["ANSI_949", "euc-kr"],
]);

/** Bytes 0x80 to 0x9F of windows-1252, which the host's own decoder reads as control characters. */
const WESTERN_80_9F = "€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ";

/** Each byte is the character of the same number. */
const LATIN1 = Uint16Array.from({ length: 256 }, (_, byte) => byte);

/** More bytes than this among the letters of the upper half are taken for Greek words, not stray accents. */
const GREEK_LETTERS = 20;

/** The text of a DXF file: UTF-8, else the code page that it declares, else Greek or Western by its letters. */
export function decodeDxfBuffer(bytes: Uint8Array): string {
  const text = decodeUtf8(bytes);
  if (text !== null) return text;
  const head = decodeLatin1(bytes.subarray(0, 20000));
  const declared = /\$DWGCODEPAGE\s+3\s+(\S+)/i.exec(head);
  if (declared) return decodeCodePage(bytes, declared[1]);
  return decodeBytes(bytes, hasGreekLetters(bytes) ? "windows-1253" : "windows-1252");
}

/** Any other text: UTF-8, else Greek. */
export const decodeTextBuffer = (bytes: Uint8Array): string => decodeUtf8(bytes) ?? decodeBytes(bytes, "windows-1253");

/** `codePage` as a drawing names it, in any letter case; an unknown one reads as Western. */
export const decodeCodePage = (bytes: Uint8Array, codePage: string): string =>
  decodeBytes(bytes, ENCODINGS.get(codePage.toUpperCase()) ?? "windows-1252");

/** Null when the bytes are no UTF-8. A leading byte-order mark is dropped. */
function decodeUtf8(bytes: Uint8Array): string | null {
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    return isNearlyUtf8(bytes) ? new TextDecoder().decode(bytes) : null;
  }
}

/** Programs that cut a text at their limit of bytes cut a letter in two: that costs this one letter, not the alphabet. */
function isNearlyUtf8(bytes: Uint8Array): boolean {
  let whole = 0;
  let broken = 0;
  for (let i = 0; i < bytes.length; i++) {
    if (bytes[i] < 0x80) continue;
    const more = bytesToFollow(bytes[i]);
    let end = i + 1;
    while (end <= i + more && (bytes[end] & 0xc0) === 0x80) end++;
    if (more > 0 && end > i + more) whole++;
    else broken++;
    if (broken > 100 && broken * 10 > whole) return false;
    i = end - 1;
  }
  return broken * 10 <= whole;
}

/** Behind the first byte of a letter; 0 where none begins. */
function bytesToFollow(first: number): number {
  if (first >= 0xf5 || first < 0xc2) return 0;
  if (first >= 0xf0) return 3;
  return first >= 0xe0 ? 2 : 1;
}

const decodeBytes = (bytes: Uint8Array, encoding: string): string => (decoderOf(encoding) ?? decodeLatin1)(bytes);

/** Reads texts of one encoding, by any name that the platform knows it by; null for one that it doesn't know. */
export function decoderOf(encoding: string): ((bytes: Uint8Array) => string) | null {
  let decoder: TextDecoder;
  try {
    decoder = new TextDecoder(encoding);
  } catch {
    return null;
  }
  if (!decoder.encoding.startsWith("windows-")) return (bytes) => decoder.decode(bytes);
  const table = tableOf(decoder);
  return (bytes) => decodeByTable(bytes, table);
}

/** The 256 characters of a code page. */
function tableOf(decoder: TextDecoder): Uint16Array {
  const table = LATIN1.slice();
  if (decoder.encoding === "windows-1252") {
    for (let i = 0; i < WESTERN_80_9F.length; i++) table[0x80 + i] = WESTERN_80_9F.charCodeAt(i);
    return table;
  }
  const characters = decoder.decode(Uint8Array.from(LATIN1));
  return table.map((byte) => characters.charCodeAt(byte));
}

const decodeLatin1 = (bytes: Uint8Array): string => decodeByTable(bytes, LATIN1);

/** In pieces: a drawing of 120 MB would otherwise need its size twice more, and twice the time. */
function decodeByTable(bytes: Uint8Array, table: Uint16Array): string {
  const decoder = new TextDecoder("utf-16le", { ignoreBOM: true });
  const piece = new Uint16Array(Math.min(bytes.length, 65536));
  let text = "";
  for (let from = 0; from < bytes.length; from += piece.length) {
    const length = Math.min(piece.length, bytes.length - from);
    for (let i = 0; i < length; i++) piece[i] = table[bytes[from + i]];
    text += decoder.decode(new Uint8Array(piece.buffer, 0, length * 2));
  }
  return text;
}

function hasGreekLetters(bytes: Uint8Array): boolean {
  let letters = 0;
  for (const byte of bytes.subarray(0, 200000)) if (byte >= 192) letters++;
  return letters > GREEK_LETTERS;
}
