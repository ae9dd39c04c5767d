import { decoderOf } from "../../text/decode";

// The values of ISO 10303-21, the text form of IFC. Nothing here fails: what can't be read is null, or 0 for a number.

export type StepValue = null | string | number | StepRef | StepEnum | StepTyped | StepValue[];

export interface StepRef {
  ref: number;
}

/** The name without its dots: T, F, U, DIFFERENCE… */
export interface StepEnum {
  enum: string;
}

/** A value that names its type, as IFCLENGTHMEASURE(2.) */
export interface StepTyped {
  type: string;
  value: StepValue;
}

export const isRef = (value: StepValue | undefined): value is StepRef =>
  typeof value === "object" && value !== null && "ref" in value;

export const isEnum = (value: StepValue | undefined): value is StepEnum =>
  typeof value === "object" && value !== null && "enum" in value;

const isTyped = (value: StepValue | undefined): value is StepTyped =>
  typeof value === "object" && value !== null && "type" in value;

/** The value inside all its types. */
export function unwrap(value: StepValue | undefined): StepValue {
  let inner = value ?? null;
  while (isTyped(inner)) inner = inner.value;
  return inner;
}

/** The values of an argument list, given without its outer brackets. */
export const parseArgs = (raw: string): StepValue[] => readArgs(raw, 0, raw.length);

/** The values of the argument list that fills a text from one place to another. */
export function readArgs(text: string, from: number, to: number): StepValue[] {
  const reader = new ValueReader(text, from, to);
  const values: StepValue[] = [];
  while (reader.more()) {
    values.push(reader.value(0));
    if (!reader.nextArgument()) break;
  }
  return values;
}

const [TAB, LF, CR, BLANK] = [9, 10, 13, 32];
const [HASH, UNSET, QUOTE, OPEN, CLOSE, PLUS, COMMA, MINUS, DOT] = [35, 36, 39, 40, 41, 43, 44, 45, 46];
const [ZERO, NINE] = [48, 57];

/** Damaged files open brackets without end; no sound one goes as deep. */
const DEEPEST = 200;

class ValueReader {
  constructor(
    private readonly text: string,
    private at: number,
    private end: number,
  ) {}

  more(): boolean {
    this.skipBlanks();
    return this.at < this.end;
  }

  /** Goes behind the next comma of the outermost list; false when the list is over. */
  nextArgument(): boolean {
    for (; this.at < this.end; this.at++) {
      const code = this.text.charCodeAt(this.at);
      if (code === CLOSE) return false;
      if (code === BLANK || code === LF || code === CR || code === TAB) continue;
      if (code === COMMA) this.at++;
      return true;
    }
    return false;
  }

  value(depth: number): StepValue {
    this.skipBlanks();
    if (this.at >= this.end) return null;
    const code = this.text.charCodeAt(this.at);
    if (code === HASH) return { ref: this.digits() };
    if (code === QUOTE) return this.string();
    if (code === DOT) return this.enumeration();
    if (code === OPEN) return this.list(depth);
    if (isDigit(code) || code === MINUS || code === PLUS) return this.number();
    if (isWord(code)) return this.keyword(depth);
    this.at++;
    return null;
  }

  private skipBlanks(): void {
    for (; this.at < this.end; this.at++) {
      const code = this.text.charCodeAt(this.at);
      if (code !== BLANK && code !== LF && code !== CR && code !== TAB) return;
    }
  }

  private digits(): number {
    let value = 0;
    for (this.at++; this.at < this.end; this.at++) {
      const code = this.text.charCodeAt(this.at);
      if (!isDigit(code)) break;
      value = value * 10 + code - ZERO;
    }
    return value;
  }

  private string(): string {
    const from = ++this.at;
    for (; this.at < this.end; this.at++) {
      if (this.text.charCodeAt(this.at) !== QUOTE) continue;
      if (this.text.charCodeAt(this.at + 1) !== QUOTE || this.at + 1 >= this.end) break;
      this.at++;
    }
    return decodeStepString(this.text.slice(from, this.at++));
  }

  private enumeration(): StepEnum {
    const from = ++this.at;
    while (this.at < this.end && this.text.charCodeAt(this.at) !== DOT) this.at++;
    return { enum: this.text.slice(from, this.at++) };
  }

  private list(depth: number): StepValue[] {
    const values: StepValue[] = [];
    this.at++;
    if (this.tooDeep(depth)) return values;
    this.skipBlanks();
    if (this.text.charCodeAt(this.at) !== CLOSE) {
      for (;;) {
        values.push(this.value(depth + 1));
        this.skipBlanks();
        if (this.at >= this.end || this.text.charCodeAt(this.at) !== COMMA) break;
        this.at++;
      }
    }
    this.skipClose();
    return values;
  }

  private keyword(depth: number): StepEnum | StepTyped {
    const from = this.at;
    while (this.at < this.end && isWord(this.text.charCodeAt(this.at))) this.at++;
    const name = this.text.slice(from, this.at).toUpperCase();
    this.skipBlanks();
    if (this.at >= this.end || this.text.charCodeAt(this.at) !== OPEN) return { enum: name };
    this.at++;
    if (this.tooDeep(depth)) return { type: name, value: null };
    const value = this.value(depth + 1);
    this.skipBlanks();
    this.skipClose();
    return { type: name, value };
  }

  private skipClose(): void {
    if (this.at < this.end && this.text.charCodeAt(this.at) === CLOSE) this.at++;
  }

  private tooDeep(depth: number): boolean {
    if (depth < DEEPEST) return false;
    this.at = this.end;
    return true;
  }

  skipArguments(count: number): void {
    let depth = 0;
    for (let left = count; left > 0 && this.at < this.end; this.at++) {
      const code = this.text.charCodeAt(this.at);
      if (code === QUOTE) this.at = this.text.indexOf("'", this.at + 1) >>> 0;
      else if (code === OPEN) depth++;
      else if (code === CLOSE) depth--;
      else if (code === COMMA && depth === 0) left--;
    }
  }

  /** The next number; 0 for an unset one, nothing at the end. */
  nextNumber(): number | undefined {
    while (this.at < this.end) {
      const code = this.text.charCodeAt(this.at);
      if (isDigit(code) || code === MINUS || code === PLUS) return this.number();
      this.at++;
      if (code === UNSET) return 0;
    }
    return undefined;
  }

  rows(width: number): number[] {
    const numbers: number[] = [];
    let depth = 0;
    let column = 0;
    const fill = () => {
      for (; column < width; column++) numbers.push(0);
      column = 0;
    };
    while (this.at < this.end) {
      const code = this.text.charCodeAt(this.at);
      if (isDigit(code) || code === MINUS || code === PLUS) {
        const value = this.number();
        if (depth === 2 && column++ < width) numbers.push(value);
        continue;
      }
      this.at++;
      if (code === OPEN) depth++;
      else if (code === CLOSE) {
        if (depth === 2) fill();
        if (--depth <= 0) break;
      } else if (code === UNSET) {
        if (depth === 1) fill();
        else if (column++ < width) numbers.push(0);
      }
    }
    return numbers;
  }

  private number(): number {
    const from = this.at;
    let mantissa = 0;
    let decimals = 0;
    let point = false;
    let plain = true;
    for (; this.at < this.end; this.at++) {
      const code = this.text.charCodeAt(this.at);
      if (isDigit(code)) {
        mantissa = mantissa * 10 + code - ZERO;
        if (point) decimals++;
      } else if (code === DOT && !point) point = true;
      else if (code === DOT || code === PLUS || (code === MINUS && this.at > from) || code === 69 || code === 101)
        plain = false;
      else if (code !== MINUS) break;
    }
    // Both are exact, so the one division rounds as the engine's own reading would, in a fraction of the time.
    if (plain && mantissa < Number.MAX_SAFE_INTEGER && decimals < POWERS.length) {
      const value = mantissa / POWERS[decimals];
      return this.text.charCodeAt(from) === MINUS ? -value : value;
    }
    const value = Number(this.text.slice(from, this.at));
    return Number.isFinite(value) ? value : 0;
  }
}

/** Up to 10²² a double holds them exactly. */
const POWERS = Array.from({ length: 23 }, (_, i) => 10 ** i);

const isDigit = (code: number) => code >= ZERO && code <= NINE;
/** Letters, digits and the underscore. */
export const isWord = (code: number): boolean =>
  (code >= 65 && code <= 90) || (code >= 97 && code <= 122) || isDigit(code) || code === 95;

/** All references between two places of a text, in order: the loops and shells of b-reps hold nothing else. */
export function readRefs(text: string, from: number, to: number): number[] {
  const ids: number[] = [];
  for (let at = from; at < to; at++) {
    if (text.charCodeAt(at) !== HASH) continue;
    let id = 0;
    for (at++; at < to; at++) {
      const code = text.charCodeAt(at);
      if (!isDigit(code)) break;
      id = id * 10 + code - ZERO;
    }
    ids.push(id);
  }
  return ids;
}

/** The first three numbers between two places of a text, as points and directions have them. */
export function readTriple(text: string, from: number, to: number): [number?, number?, number?] {
  const reader = new ValueReader(text, from, to);
  return [reader.nextNumber(), reader.nextNumber(), reader.nextNumber()];
}

/**
 * The numbers of an argument that is a list of lists, `width` from each row, 0 for what is missing or no number.
 * Tables of coordinates and of triangles are most of a tessellated file.
 */
export function readRows(text: string, from: number, to: number, argument: number, width: number): number[] {
  const reader = new ValueReader(text, from, to);
  reader.skipArguments(argument);
  return reader.rows(width);
}

const ESCAPES =
  /''|\\\\|\\X2\\([\dA-Fa-f]*)\\X0\\|\\X4\\([\dA-Fa-f]*)\\X0\\|\\X\\([\dA-Fa-f]{2})|\\S\\([\s\S])|\\P([A-I])\\/g;

/** Resolves the escapes of a stored text; what one of them yields isn't read again. */
export function decodeStepString(text: string): string {
  if (!text.includes("\\") && !text.includes("'")) return text;
  let page = "A";
  return text.replace(ESCAPES, (found, x2?: string, x4?: string, x?: string, s?: string, p?: string) => {
    if (found === "''") return "'";
    if (found === "\\\\") return "\\";
    if (x2 !== undefined)
      return codes(x2, 4)
        .map((code) => String.fromCharCode(code))
        .join("");
    if (x4 !== undefined) return codes(x4, 8).map(codePoint).join("");
    if (x !== undefined) return String.fromCharCode(Number.parseInt(x, 16));
    if (s !== undefined) return upperHalf(s.charCodeAt(0) + 128, page);
    page = p ?? page;
    return "";
  });
}

/** A character of ISO 8859, whose parts go by letters: A is Western, G is Greek. */
function upperHalf(code: number, page: string): string {
  if (page === "A" || code > 255) return String.fromCharCode(code);
  let decode = DECODERS.get(page);
  if (decode === undefined) {
    decode = decoderOf(`iso-8859-${page.charCodeAt(0) - 64}`);
    DECODERS.set(page, decode);
  }
  return decode?.(Uint8Array.of(code)) ?? String.fromCharCode(code);
}

const DECODERS = new Map<string, ReturnType<typeof decoderOf>>();

function codes(digits: string, length: number): number[] {
  return Array.from({ length: Math.floor(digits.length / length) }, (_, i) =>
    Number.parseInt(digits.slice(i * length, (i + 1) * length), 16),
  );
}

const codePoint = (code: number) => (code <= 0x10ffff ? String.fromCodePoint(code) : "\ufffd");
