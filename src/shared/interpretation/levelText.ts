const LEVEL = /^([±+\-−])\s?(\d{1,2})[.,](\d{2,3})\s*m?$/;
/** Metres; a greater number is a height above sea level or no level at all. */
const HIGHEST = 60;

/** The metres of a spot level such as "±0.00", "+3.20" or "-0,45"; null for any other text. */
export function parseLevelText(text: string): number | null {
  const match = LEVEL.exec(text.trim());
  if (!match) return null;
  const [, sign, whole, decimals] = match;
  const value = Number(`${whole}.${decimals}`);
  if (value > HIGHEST) return null;
  return sign === "-" || sign === "−" ? 0 - value : value;
}
