/** How long the text may be worked on before the user's input gets its turn. */
const TURN_MS = 6;
/** Elements of a long list, and characters of a long text, that are written at once. */
const BATCH = 500;
const STRETCH = 100_000;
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
  if (typeof value === "string") yield* textPieces(value);
  else if (isSmall(value)) yield JSON.stringify(value) ?? "null";
  else if (Array.isArray(value)) yield* listPieces(value);
  else yield* recordPieces(value as object);
}

function* recordPieces(record: object): Generator<string> {
  let before = "{";
  for (const [name, field] of Object.entries(record)) {
    if (field === undefined) continue;
    yield `${before}${JSON.stringify(name)}:`;
    yield* jsonPieces(field);
    before = ",";
  }
  yield before === "{" ? "{}" : "}";
}

function* listPieces(list: readonly unknown[]): Generator<string> {
  const size = list.length > BATCH ? BATCH : 1;
  for (let i = 0; i < list.length; i += size) {
    yield i === 0 ? "[" : ",";
    if (size === 1) yield* jsonPieces(list[i]);
    else yield inner(list.slice(i, i + size));
  }
  yield "]";
}

function* textPieces(text: string): Generator<string> {
  yield '"';
  for (let from = 0, to = 0; from < text.length; from = to) {
    to = from + STRETCH;
    // The two halves of a character outside the basic plane stay together.
    if (isFirstHalf(text.charCodeAt(to - 1))) to++;
    yield inner(text.slice(from, to));
  }
  yield '"';
}

/** The JSON text without its brackets or quotes. */
const inner = (value: string | unknown[]): string => JSON.stringify(value).slice(1, -1);

const isFirstHalf = (code: number): boolean => code >= 0xd800 && code < 0xdc00;

/** Long texts count as much as they take. */
const isSmall = (value: unknown): boolean => countValues(value, SMALL) < SMALL;

/** Counts no further than the limit. */
function countValues(value: unknown, limit: number): number {
  if (typeof value === "string") return 1 + value.length / 1000;
  if (typeof value !== "object" || value === null) return 1;
  let count = 1;
  for (const inside of Array.isArray(value) ? value : Object.values(value)) {
    if (count >= limit) break;
    count += countValues(inside, limit - count);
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
