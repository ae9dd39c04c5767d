/** A number at the end of a label, taken whole, with the area unit that may follow it. */
const TRAILING_NUMBER = /(?<!\d|\d[.,])(\d+)([.,]\d+)?(\s*(?:m²|m2|τ\.?\s?μ\.?|sqm|sq\.m))?$/i;
/** Rooms are numbered from 1 to 5 more often than they are that small. */
const SMALLEST_AREA = 6;

/** A room label without its area: "ΚΟΥΖΙΝΑ 17.4 m²" and "ΚΟΥΖΙΝΑ (17.4)" are both "ΚΟΥΖΙΝΑ". */
export function cleanRoomName(text: string): string {
  const label = withoutParentheses(text.trim());
  const match = TRAILING_NUMBER.exec(label);
  if (!match) return label;
  const [, whole, decimals, unit] = match;
  const name = label.slice(0, match.index).trim();
  const isArea = unit !== undefined || decimals !== undefined || Number(whole) >= SMALLEST_AREA;
  return isArea && name !== "" && !name.includes("\n") ? name : label;
}

/** Cuts what the last line has in parentheses at its end. */
function withoutParentheses(label: string): string {
  if (!label.endsWith(")")) return label;
  const open = label.indexOf("(", label.lastIndexOf("\n") + 1);
  return open < 0 ? label : label.slice(0, open).trimEnd();
}
