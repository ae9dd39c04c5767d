/** How long the text may be worked on before the user's input gets its turn. */
const TURN_MS = 6;
/** Elements of a long list that are written at once: half a millisecond for the entities of a drawing. */
const BATCH = 500;
/** Records of fewer values are written at once. */
const SMALL = 200;

/** The same text as `JSON.stringify` of a plain record, made without holding up the page. */
export async function jsonInPieces(record: object): Promise<string> {
  const pieces: string[] = [];
  let turnEnds = performance.now() + TURN_MS;
  for (const piece of jsonPieces(record)) {
    pieces.push(piece);
    if (performance.now() < turnEnds) continue;
    await nextTurn();
    turnEnds = performance.now() + TURN_MS;
  }
  return pieces.join("");
}

export function* jsonPieces(value: unknown): Generator<string> {
  if (isSmall(value)) {
    yield JSON.stringify(value) ?? "null";
  } else if (!Array.isArray(value)) {
    let before = "{";
    for (const [name, field] of Object.entries(value as object)) {
      if (field === undefined) continue;
      yield `${before}${JSON.stringify(name)}:`;
      yield* jsonPieces(field);
      before = ",";
    }
    yield before === "{" ? "{}" : "}";
  } else if (value.length > BATCH) {
    for (let i = 0; i < value.length; i += BATCH) {
      yield (i === 0 ? "[" : ",") + JSON.stringify(value.slice(i, i + BATCH)).slice(1, -1);
    }
    yield "]";
  } else {
    for (let i = 0; i < value.length; i++) {
      yield i === 0 ? "[" : ",";
      yield* jsonPieces(value[i]);
    }
    yield "]";
  }
}

const isSmall = (value: unknown): boolean => countValues(value, SMALL) < SMALL;

/** Counts no further than the limit. */
function countValues(value: unknown, limit: number): number {
  if (typeof value !== "object" || value === null) return 1;
  let count = 1;
  for (const inner of Array.isArray(value) ? value : Object.values(value)) {
    if (count >= limit) break;
    count += countValues(inner, limit - count);
  }
  return count;
}

/** A message comes back after waiting input; unlike a timer it isn't slowed down in a hidden window. */
const nextTurn = (): Promise<void> =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
