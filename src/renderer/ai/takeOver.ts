import { isRecord } from "../../shared/isRecord";

/**
 * Lays what an answer changed of the record that was sent over what the user has made of that record since. Lists whose
 * items have ids are taken item by item, any other value whole.
 */
export function takeOver<Value>(sent: Value, answered: Value, now: Value): Value {
  if (isSame(sent, answered)) return now;
  if (isRecord(sent) && isRecord(answered) && isRecord(now)) {
    const names = new Set([...Object.keys(now), ...Object.keys(answered)]);
    const fields = [...names].map((name) => [name, takeOver(own(sent, name), own(answered, name), own(now, name))]);
    return Object.fromEntries(fields.filter(([, value]) => value !== undefined)) as Value;
  }
  if (hasIds(sent) && hasIds(answered) && hasIds(now)) {
    return Object.values(takeOver(byId(sent), byId(answered), byId(now))) as Value;
  }
  return answered;
}

const own = (record: Record<string, unknown>, name: string): unknown =>
  Object.hasOwn(record, name) ? record[name] : undefined;

type WithId = { id: string };

const hasIds = (value: unknown): value is WithId[] =>
  Array.isArray(value) && value.every((item) => isRecord(item) && typeof item.id === "string");

const byId = (items: readonly WithId[]) => Object.fromEntries(items.map((item) => [`#${item.id}`, item]));

/** A field without a value is as good as none. */
export function isSame(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (Array.isArray(a) && Array.isArray(b)) return a.length === b.length && a.every((item, i) => isSame(item, b[i]));
  if (!isRecord(a) || !isRecord(b)) return false;
  return [...new Set([...Object.keys(a), ...Object.keys(b)])].every((name) => isSame(own(a, name), own(b, name)));
}
