/** What a storey is called, counted from the ground floor at 0. */
export function storeyLabel(level: number): string {
  if (level === 0) return "Ισόγειο";
  if (level > 0) return `${level}ος όροφος`;
  return level === -1 ? "Υπόγειο" : `${-level}ο υπόγειο`;
}
