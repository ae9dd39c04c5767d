/** Remembers the few things that were found last, each by a text of all that it rests on. */
export class Latest<Value> {
  readonly known = new Map<string, Value>();

  constructor(private readonly most: number) {}

  find(key: string, find: () => Value): Value {
    const value = this.known.has(key) ? (this.known.get(key) as Value) : find();
    this.learn([[key, value]]);
    return value;
  }

  /** Takes over what was found elsewhere, or here. */
  learn(found: Iterable<readonly [key: string, value: Value]>): void {
    const { known, most } = this;
    for (const [key, value] of [...found]) {
      known.delete(key);
      known.set(key, value);
    }
    for (const oldest of known.keys()) {
      if (known.size <= most) break;
      known.delete(oldest);
    }
  }
}
