const TAB = 9;
const LF = 10;
const CR = 13;
const SPACE = 32;
const MINUS = 45;
const POINT = 46;
const ZERO = 48;
const NINE = 57;

/** Walks the pairs of a text. Values stay positions in it: most of a drawing's values are never asked for. */
export class GroupScanner {
  code = 0;
  start = 0;
  end = 0;
  private at = 0;

  constructor(readonly text: string) {}

  next(): boolean {
    const text = this.text;
    while (this.at < text.length) {
      const codeEnd = lineEnd(text, this.at);
      // A last line without a partner is no pair.
      if (codeEnd === text.length) return false;
      this.code = codeAt(text, this.at, codeEnd);
      this.start = afterBreak(text, codeEnd);
      this.end = lineEnd(text, this.start);
      this.at = afterBreak(text, this.end);
      if (!Number.isNaN(this.code)) return true;
    }
    return false;
  }
}

/** The group code on a line, NaN when it holds none. */
function codeAt(text: string, start: number, end: number): number {
  let at = start;
  while (at < end && text.charCodeAt(at) === SPACE) at++;
  let code = 0;
  for (let i = at; i < end; i++) {
    const char = text.charCodeAt(i);
    if (char < ZERO || char > NINE) return Number.parseInt(text.slice(start, end), 10);
    code = code * 10 + char - ZERO;
  }
  return at < end ? code : Number.NaN;
}

/** Position of the line break (LF, CR LF or CR) that ends the line. */
function lineEnd(text: string, from: number): number {
  let at = from;
  for (; at < text.length; at++) {
    const char = text.charCodeAt(at);
    if (char === LF || char === CR) break;
  }
  return at;
}

const afterBreak = (text: string, at: number) =>
  text.charCodeAt(at) === CR && text.charCodeAt(at + 1) === LF ? at + 2 : at + 1;

/**
 * Coordinates beyond this are damage, not drawing; reading them as 0 keeps every later sum and product finite,
 * as a saved project needs.
 */
const LARGEST = 1e30;

/** The number at the start of a text; 0 when there is none. */
export function num(value: string): number {
  const number = Number.parseFloat(value);
  return Math.abs(number) < LARGEST ? number + 0 : 0;
}

/** Powers of ten that a double holds exactly. */
const POWERS = Array.from({ length: 23 }, (_, i) => 10 ** i);

/**
 * `num` of a stretch of text. A plain decimal whose digits fit a double's 53 bits is one exact division, rounded as
 * parseFloat rounds; anything else goes to parseFloat.
 */
export function numberAt(text: string, start: number, end: number): number {
  let at = start;
  while (at < end && text.charCodeAt(at) === SPACE) at++;
  const negative = text.charCodeAt(at) === MINUS;
  if (negative) at++;
  let digits = 0;
  let decimals = -1;
  const first = at;
  for (; at < end; at++) {
    const char = text.charCodeAt(at);
    if (char >= ZERO && char <= NINE) {
      digits = digits * 10 + char - ZERO;
      if (decimals >= 0) decimals++;
    } else if (char === POINT && decimals < 0) decimals = 0;
    else break;
  }
  const last = text.charCodeAt(at);
  const plain = at > first && (at === end || last === SPACE || last === TAB);
  if (!plain || digits > Number.MAX_SAFE_INTEGER || decimals > 22) return num(text.slice(start, end));
  const value = decimals > 0 ? digits / POWERS[decimals] : digits;
  return negative ? 0 - value : value;
}
