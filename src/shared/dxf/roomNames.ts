/** A number at the end of a label, taken whole, with the area unit that may follow it. */
const TRAILING_NUMBER = /(?<!\d|\d[.,])(\d+)([.,]\d+)?(\s*(?:[mμµ][²2]|τ\.?\s?μ\.?|sqm|sq\.m))?$/i;
/** What introduces the area, on the name's line or below it: "Ε=", "E:", "ΕΜΒ.". */
const AREA_SIGN = /(?:^|\s+)(?:[εeαa]\s*[=:]|εμβ(?:\.|αδ[οό]ν?)\s*[=:]?)\s*$/i;
/** Rooms are numbered from 1 to 5 more often than they are that small. */
const SMALLEST_AREA = 6;

/** A room label without its area: "ΚΟΥΖΙΝΑ 17.4 m²" and "ΚΟΥΖΙΝΑ (17.4)" are both "ΚΟΥΖΙΝΑ". */
export function cleanRoomName(text: string): string {
  const label = withoutParentheses(text.trim());
  const match = TRAILING_NUMBER.exec(label);
  if (!match) return label;
  const [, whole, decimals, unit] = match;
  const before = label.slice(0, match.index);
  const name = before.replace(AREA_SIGN, "").trim();
  const isArea =
    AREA_SIGN.test(before) || unit !== undefined || decimals !== undefined || Number(whole) >= SMALLEST_AREA;
  return isArea && name !== "" && !name.includes("\n") ? name : label;
}

/** Cuts what the last line has in parentheses at its end. */
function withoutParentheses(label: string): string {
  if (!label.endsWith(")")) return label;
  const open = label.indexOf("(", label.lastIndexOf("\n") + 1);
  return open < 0 ? label : label.slice(0, open).trimEnd();
}
