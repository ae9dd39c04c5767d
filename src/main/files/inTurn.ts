/** The last work begun for each key; a finished one leaves again. */
const turns = new Map<string, Promise<unknown>>();

/** Begins when all earlier work of the same key has ended, well or badly. */
export function inTurn<T>(key: string, work: () => Promise<T>): Promise<T> {
  const turn = (turns.get(key) ?? Promise.resolve()).then(work, work);
  turns.set(key, turn);
  const leave = () => {
    if (turns.get(key) === turn) turns.delete(key);
  };
  turn.then(leave, leave);
  return turn;
}
