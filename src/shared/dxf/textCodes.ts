/** A code whose letter got lost. After a number the signs are a share: "50%% of". */
const UNFINISHED = String.raw`(?<![\d%])%%(?=\s)`;

/**
 * One pattern finds all codes of a text from left to right, so that what an escaped backslash leaves behind is never
 * read as a code again: "C:\\Plans" keeps its P. The arguments of a code end at ";"; their bounded length keeps a
 * damaged text from being searched to its end for every one of its backslashes.
 */
const EVERY_TEXT = String.raw`\\U\+[\dA-Fa-f]{4}|\\M\+[\dA-Fa-f]{5}|%%[CDPUOcdpuo%]|${UNFINISHED}|\^[IJM ]`;
const PARAGRAPHS = String.raw`\\[P~\\{}LlOoKk]|[{}]|\\[FfHhWwQqCcTtAaS][^;]{0,250};|\\p(?:(?!\\P)[^;\n]){0,250};`;
const TEXT_CODES = new RegExp(EVERY_TEXT, "g");
const MTEXT_CODES = new RegExp(`${EVERY_TEXT}|${PARAGRAPHS}`, "g");

/** Codes that stand for characters. The others set fonts, heights, colours or lines and leave nothing. */
const CHARACTERS: ReadonlyMap<string, string> = new Map([
  ["%%c", "Ø"],
  ["%%d", "°"],
  ["%%p", "±"],
  ["%%%", "%"],
  // The file format's own way to write control characters and, with a blank, the caret itself.
  ["^I", " "],
  ["^J", "\n"],
  ["^ ", "^"],
  [String.raw`\P`, "\n"],
  [String.raw`\~`, " "],
  ["\\\\", "\\"],
  [String.raw`\{`, "{"],
  [String.raw`\}`, "}"],
]);

/** A drawing text as the reader of the drawing sees it. MTEXT has formatting codes of its own. */
export const decodeDxfText = (raw: string, mtext = false): string =>
  raw.replace(mtext ? MTEXT_CODES : TEXT_CODES, meaningOf).trim();

/** Where the paragraphs of an MTEXT say that their lines lie: 0 at the left of the frame, 1 in its middle, 2 at its right. */
export function justification(raw: string): 0 | 1 | 2 | undefined {
  const [, side] = /(?<!\\)\\p[^;\\]{0,250}q([lcr])/.exec(raw) ?? [];
  return side === undefined ? undefined : side === "l" ? 0 : side === "c" ? 1 : 2;
}

/** The name of a layer or block. A file for another country's machines writes its letters by their numbers, too. */
export const decodeDxfName = (raw: string): string => raw.trim().replace(/\\U\+[\dA-Fa-f]{4}/g, meaningOf);

function meaningOf(code: string): string {
  if (code.startsWith(String.raw`\U+`)) return String.fromCharCode(Number.parseInt(code.slice(3), 16));
  if (code.startsWith(String.raw`\S`)) return stacked(code.slice(2, -1));
  return CHARACTERS.get(code.startsWith("%%") ? code.toLowerCase() : code) ?? "";
}

/** A fraction or tolerance, written "1^2", "1/2" or "1#2". */
const stacked = (parts: string) => parts.replace(/[\^#]/, "/").replace(MTEXT_CODES, meaningOf);
