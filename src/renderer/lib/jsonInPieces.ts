import { PIECE_LENGTH } from "../../shared/channels/textPieces";

/** Elements of a long list that are written at once. */
const BATCH = 200;
/** Records of fewer values are written at once. */
const SMALL = 200;

/** The same text as `JSON.stringify` of a plain record, made as far as the next piece is asked for. */
export function* jsonInPieces(record: object): Generator<string> {
  let made: string[] = [];
  let length = 0;
  for (const part of jsonParts(record)) {
    made.push(part);
    length += part.length;
    if (length < PIECE_LENGTH) continue;
    yield made.join("");
    made = [];
    length = 0;
  }
  yield made.join("");
}

function* jsonParts(value: unknown): Generator<string> {
  if (typeof value === "string") yield* textParts(value);
  else if (isSmall(value)) yield JSON.stringify(value) ?? "null";
  else if (Array.isArray(value)) yield* listParts(value);
  else yield* recordParts(value as object);
}

function* recordParts(record: object): Generator<string> {
  let before = "{";
  for (const [name, field] of Object.entries(record)) {
    if (field === undefined) continue;
    yield `${before}${JSON.stringify(name)}:`;
    yield* jsonParts(field);
    before = ",";
  }
  yield before === "{" ? "{}" : "}";
}

function* listParts(list: readonly unknown[]): Generator<string> {
  const size = list.length > BATCH ? BATCH : 1;
  for (let i = 0; i < list.length; i += size) {
    yield i === 0 ? "[" : ",";
    if (size === 1) yield* jsonParts(list[i]);
    else yield inner(list.slice(i, i + size));
  }
  yield "]";
}

function* textParts(text: string): Generator<string> {
  yield '"';
  for (let from = 0, to = 0; from < text.length; from = to) {
    to = from + PIECE_LENGTH;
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
