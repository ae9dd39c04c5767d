/**
 * Computes something once for each record (and key) and keeps it as long as the record lives, and the key if that is one
 * too. Records are replaced, never changed.
 */
export function perRecord<Owner extends object, Value, Key = void>(compute: (record: Owner, key: Key) => Value) {
  type Values = Pick<Map<Key, { value: Value }>, "get" | "set">;
  const known = new WeakMap<Owner, Values>();
  return (record: Owner, key: Key): Value => {
    let values = known.get(record);
    if (!values) {
      // A room outlives its building's record with every edit, and would hold all that it was asked about.
      const isRecord = typeof key === "object" && key !== null;
      values = isRecord ? (new WeakMap() as unknown as Values) : new Map();
      known.set(record, values);
    }
    let entry = values.get(key);
    if (!entry) {
      entry = { value: compute(record, key) };
      values.set(key, entry);
    }
    return entry.value;
  };
}
