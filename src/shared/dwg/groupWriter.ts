import { DwgParseError } from "./parseError";

const LF = 10;
const LEAST_SIZE = 1 << 16;
/** A text much longer can't be held as one. */
const MOST_BYTES = 500_000_000;

/**
 * A DXF text in the making: pairs of a group code and its value, each on a line of its own. The text grows as bytes:
 * as texts its millions of lines would take many times the memory.
 */
export class W {
  private bytes: Uint8Array;
  private length = 0;

  constructor(expectedSize = 0) {
    this.bytes = new Uint8Array(Math.max(LEAST_SIZE, Math.min(expectedSize, MOST_BYTES)));
  }

  /** A line break in a name or text would shift every later pair. */
  g(code: number, value: string | number): void {
    this.line(`${code}`);
    this.line(typeof value === "number" ? numberText(value) : clean(value));
  }

  text(): string {
    return new TextDecoder().decode(this.bytes.subarray(0, this.length));
  }

  private line(text: string): void {
    const { length } = text;
    this.reserve(length + 1);
    const { bytes, length: start } = this;
    for (let i = 0; i < length; i++) {
      const character = text.charCodeAt(i);
      if (character > 0x7f) {
        this.encodedLine(text);
        return;
      }
      bytes[start + i] = character;
    }
    bytes[start + length] = LF;
    this.length = start + length + 1;
  }

  private encodedLine(text: string): void {
    const line = new TextEncoder().encode(`${text}\n`);
    this.reserve(line.length);
    this.bytes.set(line, this.length);
    this.length += line.length;
  }

  private reserve(count: number): void {
    const needed = this.length + count;
    if (needed <= this.bytes.length) return;
    if (needed > MOST_BYTES) throw new DwgParseError("το σχέδιο είναι πολύ μεγάλο.");
    const grown = new Uint8Array(Math.min(MOST_BYTES, Math.max(this.bytes.length * 2, needed)));
    grown.set(this.bytes);
    this.bytes = grown;
  }
}

const LINE_BREAK = /\r\n|\r|\n/g;

export const clean = (s: string): string => (/[\r\n]/.test(s) ? s.replace(LINE_BREAK, " ") : s);

/** Digits that survive the way into a double and back; the sixteenth is noise of earlier sums. */
const DIGITS = 15;
const ZERO = 48;
const POINT = 46;

function numberText(value: number): string {
  if (Number.isInteger(value) && Math.abs(value) < 1e15) return `${value}`;
  if (!Number.isFinite(value)) return "0";
  const text = value.toPrecision(DIGITS);
  if (text.includes("e")) return `${Number(text)}`;
  let end = text.length;
  while (text.charCodeAt(end - 1) === ZERO) end--;
  return text.slice(0, text.charCodeAt(end - 1) === POINT ? end - 1 : end);
}
