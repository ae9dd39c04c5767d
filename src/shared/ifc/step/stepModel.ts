import {
  isEnum,
  isRef,
  readArgs,
  readRefs,
  readRows,
  readTriple,
  type StepRef,
  type StepValue,
  unwrap,
} from "./stepValues";

export interface StepHeader {
  schema: string;
  fileName: string;
  description: string[];
}

/** One instance of the file, as `#12=IFCWALL(…)`. */
export interface StepEntity {
  readonly id: number;
  /** In capitals. */
  readonly type: string;
  /** The text between its brackets. */
  readonly raw: string;
}

/**
 * The instances of a STEP file by number and by type. A file has millions, few of which anybody asks for: each becomes
 * a record when it is first wanted, and its arguments are read when somebody looks at them.
 */
export class StepModel {
  private readonly records = new Map<number, StepRecord>();

  constructor(
    private readonly text: string,
    private readonly index: InstanceIndex,
    readonly header: StepHeader,
  ) {}

  /** The numbers of the instances of each type, in the order of the file. */
  get byType(): ReadonlyMap<string, readonly number[]> {
    return this.index.byType;
  }

  get(id: number | StepRef | StepValue | undefined): StepEntity | undefined {
    const wanted = typeof id === "number" ? id : isRef(id) ? id.ref : -1;
    const known = this.records.get(wanted);
    if (known) return known;
    const place = this.index.placeOf(wanted);
    if (place < 0) return undefined;
    const { text, index } = this;
    const record = new StepRecord(wanted, index.typeAt(place), text, index.starts[place], index.ends[place]);
    this.records.set(wanted, record);
    return record;
  }

  ofType(type: string): StepEntity[] {
    return (this.byType.get(type.toUpperCase()) ?? []).map((id) => this.get(id)!);
  }

  ofTypes(types: readonly string[]): StepEntity[] {
    return types.flatMap((type) => this.ofType(type));
  }

  args(e: StepEntity | undefined): readonly StepValue[] {
    return e instanceof StepRecord ? e.args : [];
  }

  arg(e: StepEntity | undefined, i: number): StepValue {
    return this.args(e)[i] ?? null;
  }

  argRef(e: StepEntity | undefined, i: number): StepEntity | undefined {
    const value = this.arg(e, i);
    return isRef(value) ? this.get(value) : undefined;
  }

  /** What the elements of a list refer to, without those that refer to nothing. */
  argRefs(e: StepEntity | undefined, i: number): StepEntity[] {
    const found: StepEntity[] = [];
    for (const value of this.argList(e, i)) {
      const entity = isRef(value) ? this.get(value) : undefined;
      if (entity) found.push(entity);
    }
    return found;
  }

  argList(e: StepEntity | undefined, i: number): readonly StepValue[] {
    const value = unwrap(this.arg(e, i));
    return Array.isArray(value) ? value : [];
  }

  argNum(e: StepEntity | undefined, i: number, fallback = 0): number {
    const value = unwrap(this.arg(e, i));
    return typeof value === "number" ? value : fallback;
  }

  argStr(e: StepEntity | undefined, i: number): string {
    const value = unwrap(this.arg(e, i));
    return typeof value === "string" ? value : "";
  }

  argEnum(e: StepEntity | undefined, i: number): string {
    const value = this.arg(e, i);
    return isEnum(value) ? value.enum : "";
  }

  /** Others than numbers are left out, so places may shift. */
  argNums(e: StepEntity | undefined, i: number): number[] {
    return this.argList(e, i)
      .map(unwrap)
      .filter((value) => typeof value === "number");
  }

  // The points, loops and faces of a b-rep, and tables of coordinates, are most of a file and are looked at once: these
  // read them where they stand and keep nothing.

  typeOf(id: number): string {
    const place = this.index.placeOf(id);
    return place < 0 ? "" : this.index.typeAt(place);
  }

  /** Whether an argument list ends in a text, as in a flag. */
  endsIn(id: number, ending: string): boolean {
    const place = this.index.placeOf(id);
    let end = place < 0 ? 0 : this.index.ends[place];
    while (end > 0 && this.text.charCodeAt(end - 1) <= 32) end--;
    return this.text.startsWith(ending, end - ending.length);
  }

  /** The arguments, read anew each time. */
  valuesOf(id: number): StepValue[] {
    const place = this.index.placeOf(id);
    return place < 0 ? [] : readArgs(this.text, this.index.starts[place], this.index.ends[place]);
  }

  /** The coordinates of a point, or the ratios of a direction. */
  tripleOf(id: number): [number?, number?, number?] {
    const place = this.index.placeOf(id);
    return place < 0 ? [] : readTriple(this.text, this.index.starts[place], this.index.ends[place]);
  }

  /** All references of an instance without texts, also to what isn't there. */
  refsOf(id: number): number[] {
    const place = this.index.placeOf(id);
    return place < 0 ? [] : readRefs(this.text, this.index.starts[place], this.index.ends[place]);
  }

  /** The numbers of an argument that is a list of lists, `width` for each row. */
  rowsOf(id: number, argument: number, width: number): number[] {
    const place = this.index.placeOf(id);
    return place < 0 ? [] : readRows(this.text, this.index.starts[place], this.index.ends[place], argument, width);
  }
}

export const isA = (e: StepEntity | undefined, types: readonly string[]): e is StepEntity =>
  e !== undefined && types.includes(e.type);

class StepRecord implements StepEntity {
  private values?: StepValue[];

  constructor(
    readonly id: number,
    readonly type: string,
    private readonly text: string,
    private readonly start: number,
    private readonly end: number,
  ) {}

  get raw(): string {
    return this.text.slice(this.start, this.end);
  }

  get args(): readonly StepValue[] {
    this.values ??= readArgs(this.text, this.start, this.end);
    return this.values;
  }
}

/** Where each instance stands in the text, in a dozen bytes. */
export class InstanceIndex {
  readonly byType = new Map<string, number[]>();
  starts: Uint32Array<ArrayBuffer>;
  ends: Uint32Array<ArrayBuffer>;
  private types: Uint32Array<ArrayBuffer>;
  private count = 0;
  private readonly names: string[] = [];
  private readonly numbers = new Map<string, number>();
  /** From the sum of a keyword's characters to its type, which spares most keywords their string. */
  private readonly sums = new Map<number, number>();
  /** The shortest instance takes six characters, so numbers without large gaps stay below this. */
  private readonly dense: number;
  /** Place + 1 of each number below `dense`, and of the others. */
  private near: Uint32Array<ArrayBuffer>;
  private readonly far = new Map<number, number>();

  constructor(private readonly text: string) {
    this.dense = text.length / 4;
    // Most instances take 40 to 60 characters.
    const usual = 1024 + text.length / 40;
    this.starts = new Uint32Array(usual);
    this.ends = new Uint32Array(usual);
    this.types = new Uint32Array(usual);
    this.near = new Uint32Array(2 * usual);
  }

  /** -1 for a number that the file doesn't have. */
  placeOf(id: number): number {
    return ((id < this.dense ? this.near[id] : this.far.get(id)) ?? 0) - 1;
  }

  typeAt(place: number): string {
    return this.names[this.types[place]];
  }

  /** A number that comes again stands for the later instance. */
  add(id: number, keyword: number, keywordEnd: number, sum: number, start: number, end: number): void {
    const place = this.count++;
    if (place === this.starts.length) {
      this.starts = grown(this.starts, place + 1);
      this.ends = grown(this.ends, place + 1);
      this.types = grown(this.types, place + 1);
    }
    const type = this.typeOf(keyword, keywordEnd, sum);
    this.types[place] = type;
    this.starts[place] = start;
    this.ends[place] = end;
    this.byType.get(this.names[type])!.push(id);
    if (id >= this.dense) this.far.set(id, place + 1);
    else {
      if (id >= this.near.length) this.near = grown(this.near, id + 1);
      this.near[id] = place + 1;
    }
  }

  private typeOf(from: number, to: number, sum: number): number {
    const known = this.sums.get(sum);
    if (known !== undefined && this.names[known].length === to - from && this.text.startsWith(this.names[known], from))
      return known;
    const name = this.text.slice(from, to).toUpperCase();
    let type = this.numbers.get(name);
    if (type === undefined) {
      type = this.names.push(name) - 1;
      this.numbers.set(name, type);
      this.byType.set(name, []);
    }
    this.sums.set(sum, type);
    return type;
  }
}

function grown(list: Uint32Array, least: number): Uint32Array<ArrayBuffer> {
  const longer = new Uint32Array(Math.max(least, 2 * list.length));
  longer.set(list);
  return longer;
}
