/** The place of the first thing that lies at `at` or beyond, in a list in ascending order. */
export function firstFrom<Thing>(sorted: readonly Thing[], at: number, placeOf: (thing: Thing) => number): number {
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (placeOf(sorted[middle]) < at) low = middle + 1;
    else high = middle;
  }
  return low;
}
