/** What crosses from a worker: the record without its long lists and texts, then pieces of them, then its end. */
export type RecordMessage =
  | { record: unknown }
  | { at: readonly string[]; items: readonly unknown[] }
  | { at: readonly string[]; text: string }
  | { isWhole: true };

/** As many elements, or characters of texts in them, as the page unpacks between two frames. */
const PIECE = 2000;
const LONG_TEXT = 1_000_000;

/**
 * Takes a record apart for its way to the page. Unpacking one large message would hold up the window as long as making
 * the record there.
 */
export function* takeApart(record: object): Generator<RecordMessage> {
  const parts = [...cutOut(record as Fields, [])];
  yield { record };
  for (const { at, part } of parts) {
    if (typeof part === "string") yield { at, text: part };
    else for (const items of inPieces(part)) yield { at, items };
  }
  yield { isWhole: true };
}

function* inPieces(list: readonly unknown[]): Generator<unknown[]> {
  let from = 0;
  let characters = 0;
  for (const [i, item] of list.entries()) {
    characters += charactersIn(item);
    if (i + 1 - from < PIECE && characters < LONG_TEXT) continue;
    yield list.slice(from, i + 1);
    from = i + 1;
    characters = 0;
  }
  if (from < list.length) yield list.slice(from);
}

function charactersIn(item: unknown): number {
  if (typeof item === "string") return item.length;
  let sum = 0;
  if (typeof item === "object" && !Array.isArray(item))
    for (const key in item) {
      const value = (item as Fields)[key];
      if (typeof value === "string") sum += value.length;
    }
  return sum;
}

/** Takes one message after the other; answers the record once it is whole. */
export function putTogether<Whole>(): (message: RecordMessage) => Whole | null {
  let record: unknown;
  return (message) => {
    if ("isWhole" in message) return record as Whole;
    if ("record" in message) record = message.record;
    else {
      const owner = message.at.slice(0, -1).reduce((value, key) => value[key] as Fields, record as Fields);
      const key = message.at[message.at.length - 1];
      if ("text" in message) owner[key] = message.text;
      else (owner[key] as unknown[]).push(...message.items);
    }
    return null;
  };
}

type Fields = Record<string, unknown>;

function* cutOut(fields: Fields, way: readonly string[]): Generator<{ at: string[]; part: string | unknown[] }> {
  for (const [key, value] of Object.entries(fields)) {
    if (typeof value === "string" && value.length > LONG_TEXT) {
      fields[key] = "";
      yield { at: [...way, key], part: value };
    } else if (Array.isArray(value) && isLong(value)) yield { at: [...way, key], part: value.splice(0) };
    else if (typeof value === "object" && value !== null && !ArrayBuffer.isView(value))
      yield* cutOut(value as Fields, [...way, key]);
  }
}

const isLong = (list: readonly unknown[]): boolean =>
  list.length > PIECE || list.reduce<number>((sum, item) => sum + charactersIn(item), 0) > LONG_TEXT;
