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
function numberAt(text: string, start: number, end: number): number {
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

/**
 * Reads a DXF text record by record. A record is a pair with code 0, which names it, and the pairs up to the next
 * such pair: an entity, a table entry, the opening of a section.
 */
export class DxfRecords {
  /** Keyword of the current record, trimmed and in capitals. */
  type = "";
  /** Keyword of the record after it; empty at the end of the text. */
  upcoming = "";
  /** Number of pairs of the current record, without the one that names it. */
  length = 0;
  /** Pairs read so far, up to the one that names the upcoming record. */
  pairsRead = 0;
  /** Of the pairs of the current record; what lies beyond `length` is left over from longer ones. */
  private readonly codes: number[] = [];
  private readonly starts: number[] = [];
  private readonly ends: number[] = [];
  private readonly keywords = new Map<string, string>();
  private readonly names = new Map<string, string>();
  private readonly scanner: GroupScanner;
  private ended = false;

  constructor(private readonly text: string) {
    this.scanner = new GroupScanner(text);
    this.readPairs();
  }

  /** Moves to the next record; false at the end of the text. */
  next(): boolean {
    this.type = this.upcoming;
    if (this.ended) {
      this.length = 0;
      return false;
    }
    this.readPairs();
    return true;
  }

  /** Position of the first pair with that code, -1 without one. */
  find(code: number): number {
    for (let i = 0; i < this.length; i++) if (this.codes[i] === code) return i;
    return -1;
  }

  has(code: number): boolean {
    return this.find(code) >= 0;
  }

  /** Code of the pair at a position, -1 beyond the last. */
  codeAt(i: number): number {
    return i < this.length ? this.codes[i] : -1;
  }

  /** Value of the pair at a position, as written. */
  textAt(i: number): string {
    return this.text.slice(this.starts[i], this.ends[i]);
  }

  numberAt(i: number): number {
    return numberAt(this.text, this.starts[i], this.ends[i]);
  }

  /** The first value of a code. */
  string(code: number): string | undefined {
    const i = this.find(code);
    return i < 0 ? undefined : this.textAt(i);
  }

  /** The first value of a code, trimmed: the name of a layer or block. Repeated names are one text in memory. */
  name(code: number): string | undefined {
    const i = this.find(code);
    return i < 0 ? undefined : remembered(this.names, this.textAt(i), trimmed);
  }

  number(code: number, fallback = 0): number {
    const i = this.find(code);
    return i < 0 ? fallback : this.numberAt(i);
  }

  /** The last value of a code, as vertices are read. */
  lastNumber(code: number): number {
    const i = this.codes.lastIndexOf(code, this.length - 1);
    return i < 0 || this.length === 0 ? 0 : this.numberAt(i);
  }

  /** Flags, counts and colours: the leading whole number. */
  whole(code: number, fallback = 0): number {
    return Math.trunc(this.number(code, fallback)) + 0;
  }

  /** Every value of a code, in order. */
  numbers(code: number): number[] {
    const found: number[] = [];
    for (let i = 0; i < this.length; i++) if (this.codes[i] === code) found.push(this.numberAt(i));
    return found;
  }

  strings(code: number): string[] {
    const found: string[] = [];
    for (let i = 0; i < this.length; i++) if (this.codes[i] === code) found.push(this.textAt(i));
    return found;
  }

  private readPairs(): void {
    const { scanner, codes, starts, ends } = this;
    let length = 0;
    // Newer versions append an embedded object to some entities, which uses their codes with other meanings.
    let own = true;
    while (scanner.next()) {
      const code = scanner.code;
      this.pairsRead++;
      if (code === 0) {
        this.length = length;
        this.upcoming = remembered(this.keywords, this.text.slice(scanner.start, scanner.end), inCapitals);
        return;
      }
      if (code === EMBEDDED_OBJECT) own = false;
      if (!own) continue;
      codes[length] = code;
      starts[length] = scanner.start;
      ends[length] = scanner.end;
      length++;
    }
    this.length = length;
    this.upcoming = "";
    this.ended = true;
  }
}

const trimmed = (text: string) => text.trim();
const inCapitals = (text: string) => text.trim().toUpperCase();

/** What `make` gives for a text, made once for each: a drawing repeats few keywords and names. */
function remembered(memory: Map<string, string>, text: string, make: (text: string) => string): string {
  let made = memory.get(text);
  if (made === undefined) {
    made = make(text);
    memory.set(text, made);
  }
  return made;
}

const EMBEDDED_OBJECT = 101;
