import { withoutAccents } from "../text/withoutAccents";

/** «2Κ», «3 ΟΡΟΦΟΙ»; «2Κ3» means three storeys. */
const COUNT_FIRST = /(?<![\d.,])(\d{1,2})\s*(?:Κ|ΟΡ|ΟΡΟΦ|ΩΡΟΦ|ST|FL)(?![Α-Ω]*\d)/;
/** «Κ2». */
const COUNT_LAST = /(?<![Α-Ω])Κ\s*(\d{1,2})(?![\d.,])/;
const WORDS: readonly [RegExp, number][] = [
  [/ΠΕΝΤΑΩΡΟΦ/, 5],
  [/ΤΕΤΡΑΩΡΟΦ/, 4],
  [/ΤΡΙΩΡΟΦ/, 3],
  [/ΔΙΩΡΟΦ/, 2],
  [/ΜΟΝΩΡΟΦ|ΙΣΟΓΕΙ/, 1],
];

/** The height in metres of a building with as many storeys as a text says; null when it doesn't speak of storeys. */
export function heightFromStoreyText(raw: string): number | null {
  const text = withoutAccents(raw).toUpperCase().trim();
  const counted = COUNT_FIRST.exec(text) ?? COUNT_LAST.exec(text);
  const storeys = counted ? Number(counted[1]) : WORDS.find(([word]) => word.test(text))?.[1];
  if (!storeys || storeys > 20) return null;
  return Math.round((storeys * 3.1 + 0.4) * 10) / 10;
}
