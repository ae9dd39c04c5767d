/** Each may keep a processor busy and hold a large drawing. */
const FEW = 4;

/** Does the same with each thing, a few of them at a time, and answers the results in their order. */
export async function fewAtOnce<Thing, Result>(
  things: readonly Thing[],
  work: (thing: Thing) => Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = [];
  const rest = things.entries();
  const workOn = async () => {
    for (const [i, thing] of rest) results[i] = await work(thing);
  };
  await Promise.all(Array.from({ length: FEW }, workOn));
  return results;
}
