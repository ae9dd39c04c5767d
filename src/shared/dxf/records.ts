import { GroupScanner, numberAt } from "./groups";
import { decodeDxfName } from "./textCodes";

/** Newer versions end some entities with an embedded object, which gives their codes other meanings. */
const EMBEDDED_OBJECT = 101;
/** What a code is called when it belongs to the embedded object. */
export const embedded = (code: number): number => 10_000 + code;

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

  /** The first value of a code as the name of a layer or block. Repeated names are one text in memory. */
  name(code: number): string | undefined {
    const i = this.find(code);
    return i < 0 ? undefined : remembered(this.names, this.textAt(i), decodeDxfName);
  }

  number(code: number, fallback = 0): number {
    const i = this.find(code);
    return i < 0 ? fallback : this.numberAt(i);
  }

  /** The last value of a code, as vertices and table entries are read. */
  lastNumber(code: number, fallback = 0): number {
    for (let i = this.length - 1; i >= 0; i--) if (this.codes[i] === code) return this.numberAt(i);
    return fallback;
  }

  /** Flags, counts and colours: the leading whole number, 0 without one. */
  whole(code: number): number {
    const i = this.find(code);
    return i < 0 ? 0 : this.wholeAt(i);
  }

  wholeAt(i: number): number {
    return Math.trunc(this.numberAt(i)) + 0;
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
      codes[length] = own ? code : embedded(code);
      starts[length] = scanner.start;
      ends[length] = scanner.end;
      length++;
    }
    this.length = length;
    this.upcoming = "";
    this.ended = true;
  }
}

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
