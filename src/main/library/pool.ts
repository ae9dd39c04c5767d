/** Runs a job for each item, `n` of them at a time, begun in the list's order. After a failure no further one begins, and those at
 * work come to their end. */
export async function pool<Item>(
  items: readonly Item[],
  n: number,
  job: (item: Item, at: number) => Promise<void>,
): Promise<void> {
  let next = 0;
  const work = async () => {
    while (next < items.length) {
      const at = next++;
      try {
        await job(items[at], at);
      } catch (error) {
        next = items.length;
        throw error;
      }
    }
  };
  const workers = Array.from({ length: Math.max(1, Math.min(n, items.length)) }, work);
  const ends = await Promise.allSettled(workers);
  const failed = ends.find((end) => end.status === "rejected");
  if (failed) throw failed.reason;
}
