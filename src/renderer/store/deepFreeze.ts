/** Makes a record unchangeable with all that it holds. What is frozen already is taken as frozen to its leaves. */
export function deepFreeze<T>(record: T): T {
  const waiting: unknown[] = [record];
  while (waiting.length > 0) {
    const value = waiting.pop();
    if (typeof value !== "object" || value === null || Object.isFrozen(value) || ArrayBuffer.isView(value)) continue;
    Object.freeze(value);
    for (const inner of Object.values(value)) if (typeof inner === "object") waiting.push(inner);
  }
  return record;
}
