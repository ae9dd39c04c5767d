import { type NumberForm, numberText, TextBytes } from "../../text/textBytes";
import { utf16Hex } from "../../text/utf16Hex";

const REALS: NumberForm = { decimals: 6, keepsPoint: true };

export const real = (value: number): string => numberText(value, REALS);

/** Within apostrophes; what isn't ASCII stands as UTF-16 between "\X2\" and "\X0\". */
export function str(text: string): string {
  const plain = text.replace(/\p{Cc}/gu, " ").replace(/['\\]/g, "$&$&");
  return `'${plain.replace(/[^ -~]+/g, (run) => `\\X2\\${utf16Hex(run)}\\X0\\`)}'`;
}

/** The lines of a STEP file's data, numbered from 1. */
export class Step {
  private readonly lines = new TextBytes(REALS);
  private count = 0;

  /** Answers the entity's number. */
  add(entity: string): number {
    return this.addLarge((line) => line.text(entity));
  }

  /** For entities with thousands of numbers. */
  addLarge(write: (line: TextBytes) => void): number {
    if (this.count > 0) this.lines.text("\n");
    this.lines
      .text("#")
      .integer(++this.count)
      .text("=");
    write(this.lines);
    this.lines.text(";");
    return this.count;
  }

  ref = (id: number): string => `#${id}`;
  list = (ids: readonly number[]): string => `(${ids.map(this.ref).join()})`;
  text = (): string => this.lines.toString();
}

const ALPHABET = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_$";
const BYTES = 16;

/** Random bytes for many names at once: each question for some costs more than the name itself. */
const pool = new Uint8Array(BYTES * 256);
let used = pool.length;

/** A new GlobalId: a random UUID in 22 characters, the first of which holds only two bits. */
export function ifcGuid(): string {
  if (used === pool.length) {
    if (crypto.getRandomValues) crypto.getRandomValues(pool);
    else for (let i = 0; i < pool.length; i++) pool[i] = Math.floor(256 * Math.random());
    used = 0;
  }
  const bytes = pool.subarray(used, used + BYTES);
  used += BYTES;
  bytes[6] = (bytes[6] & 0x0f) | 0x40;
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  let text = ALPHABET[bytes[0] >> 6] + ALPHABET[bytes[0] & 63];
  for (let i = 1; i < BYTES; i += 3) {
    const three = (bytes[i] << 16) | (bytes[i + 1] << 8) | bytes[i + 2];
    for (let shift = 18; shift >= 0; shift -= 6) text += ALPHABET[(three >> shift) & 63];
  }
  return text;
}
