import { InstanceIndex, type StepHeader, StepModel } from "./stepModel";
import { decodeStepString, isWord } from "./stepValues";

/**
 * Finds the instances of a STEP text in one pass, without reading their arguments. Any text will do: what is no simple
 * instance is passed over.
 */
export function parseStep(text: string): StepModel {
  const header = text.indexOf("HEADER;");
  const data = text.indexOf("DATA;");
  const sound = header >= 0 && data > header;
  const index = new InstanceIndex(text);
  scanInstances(text, sound ? data + 5 : 0, index);
  return new StepModel(text, index, readHeader(sound ? text.slice(header, data) : ""));
}

function readHeader(text: string): StepHeader {
  const description = text.match(/FILE_DESCRIPTION\s*\(\s*\(([^)]*)\)/)?.[1] ?? "";
  return {
    schema: text.match(/FILE_SCHEMA\s*\(\s*\(\s*'([^']*)'/)?.[1] ?? "",
    fileName: decodeStepString(text.match(/FILE_NAME\s*\(\s*'([^']*)'/)?.[1] ?? ""),
    description: Array.from(description.matchAll(/'((?:[^']|'')*)'/g), ([, quoted]) => decodeStepString(quoted)),
  };
}

const [LF, CR, BLANK, QUOTE, OPEN, CLOSE, ZERO, EQUALS] = [10, 13, 32, 39, 40, 41, 48, 61];

function scanInstances(text: string, from: number, index: InstanceIndex): void {
  let at = from;
  // Tabs don't count.
  const skipBlanks = () => {
    for (; ; at++) {
      const code = text.charCodeAt(at);
      if (code !== BLANK && code !== LF && code !== CR) return code;
    }
  };
  for (let hash = text.indexOf("#", at); hash >= 0; hash = text.indexOf("#", at)) {
    at = hash + 1;
    let id = 0;
    for (let code = text.charCodeAt(at); code >= ZERO && code < ZERO + 10; code = text.charCodeAt(++at)) {
      id = id * 10 + code - ZERO;
    }
    if (at === hash + 1) continue;
    if (skipBlanks() !== EQUALS) {
      at = hash + 1;
      continue;
    }
    at++;
    skipBlanks();
    const keyword = at;
    let sum = 0;
    for (let code = text.charCodeAt(at); isWord(code); code = text.charCodeAt(++at)) sum = (sum * 31 + code) | 0;
    const keywordEnd = at;
    if (skipBlanks() !== OPEN) continue;
    const start = at + 1;
    at = closingBracket(text, start);
    // An instance of several types has no keyword before its bracket.
    if (keywordEnd > keyword) index.add(id, keyword, keywordEnd, sum, start, at);
    at++;
  }
}

/** The place of the bracket that closes the one before `from`; the text's end when it is missing. */
function closingBracket(text: string, from: number): number {
  let depth = 1;
  let quoted = false;
  for (let at = from; at < text.length; at++) {
    const code = text.charCodeAt(at);
    // A doubled quote ends a string and begins the next one.
    if (code === QUOTE) quoted = !quoted;
    else if (quoted) continue;
    else if (code === OPEN) depth++;
    else if (code === CLOSE && --depth === 0) return at;
  }
  return text.length;
}
