/** The number that a half-typed text stands for, or null while it isn't one yet. A comma counts as the point. */
export function draftNumber(text: string): number | null {
  const plain = text.trim().replace(",", ".").replace("−", "-");
  if (!/^[+-]?(\d+\.?\d*|\.\d+)$/.test(plain)) return null;
  return Number(plain) + 0;
}

/** One step on from a value, within the bounds, without the noise of binary fractions. */
export function stepped(from: number, by: number, min = -Infinity, max = Infinity): number {
  const next = Math.round((from + by) * 1e6) / 1e6 + 0;
  return Math.min(max, Math.max(min, next));
}
