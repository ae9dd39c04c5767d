/**
 * Something whose speed users feel, timed beside a yardstick in the same run: the ratio means the same on every
 * machine. Each `*.bench.ts` has its own as `export default { "what is timed": { run, yardstick, bar } } satisfies Benches`,
 * and may export `end` to close what it has opened.
 */
export type Benches = Record<string, Bench>;

export interface Bench {
  run(): unknown;
  yardstick(): unknown;
  /** The largest ratio of run to yardstick that is good enough. */
  bar: number;
}
