const SHORT = 24;

/**
 * Sorts numbers in place. Most lists of a search hold a few, and `sort` takes more to begin than they need; with a
 * function to compare it is slow for the others, too.
 */
export function ascend(list: number[]): number[] {
  if (list.length > SHORT) {
    const sorted = new Float64Array(list).sort();
    for (let i = 0; i < sorted.length; i++) list[i] = sorted[i];
    return list;
  }
  for (let i = 1; i < list.length; i++) {
    const value = list[i];
    let place = i;
    for (; place > 0 && list[place - 1] > value; place--) list[place] = list[place - 1];
    list[place] = value;
  }
  return list;
}
