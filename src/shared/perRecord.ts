/**
 * Computes something once for each record (and key) and keeps it as long as the record lives. Records are replaced,
 * never changed.
 */
export function perRecord<Owner extends object, Value, Key = void>(compute: (record: Owner, key: Key) => Value) {
  const known = new WeakMap<Owner, Map<Key, { value: Value }>>();
  return (record: Owner, key: Key): Value => {
    let values = known.get(record);
    if (!values) {
      values = new Map();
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
