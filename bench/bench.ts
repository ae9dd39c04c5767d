/**
 * What users feel, each with the bar that it has to keep. Each `*.bench.ts` has its own as
 * `export default { "what is measured": … } satisfies Benches`. It may export `table`, which prints results of its own
 * and answers those over their bar, and `end` to close what it has opened.
 */
export type Benches = Record<string, Timed | Counted>;

/**
 * Work timed beside a yardstick in the same run: the ratio means the same on every machine. Who answers a number has
 * taken the time itself, in milliseconds.
 */
interface Timed {
  run(): unknown;
  yardstick(): unknown;
  /** The largest ratio of run to yardstick that is good enough. */
  bar: number;
}

/** Something that is the same on every machine by itself. */
interface Counted {
  count(): number;
  unit: "MB" | "calls";
  /** The largest number that is good enough. */
  bar: number;
}
