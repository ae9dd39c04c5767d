/**
 * Computes something once for each record, and keeps it as long as the record lives. Only for records that are never
 * changed. It lets a rebuild with new parameters skip whatever depends on the plans alone.
 */
export function rememberFor<Key extends object, Value>(compute: (key: Key) => Value): (key: Key) => Value {
  const known = new WeakMap<Key, { value: Value }>();
  return (key) => {
    const found = known.get(key);
    if (found) return found.value;
    const value = compute(key);
    known.set(key, { value });
    return value;
  };
}
