/** A DXF text in the making: pairs of a group code and its value, each on a line of its own. */
export class W {
  private readonly lines: string[] = [];

  /** A line break in a name or text would shift every later pair. */
  g(code: number, value: string | number): void {
    this.lines.push(`${code}`, typeof value === "number" ? numberText(value) : clean(value));
  }

  text(): string {
    return `${this.lines.join("\n")}\n`;
  }
}

const LINE_BREAK = /\r\n|\r|\n/g;

export const clean = (s: string): string => (/[\r\n]/.test(s) ? s.replace(LINE_BREAK, " ") : s);

/** Digits that survive the way into a double and back; the sixteenth is noise of earlier sums. */
const DIGITS = 15;

function numberText(value: number): string {
  if (!Number.isFinite(value)) return "0";
  const text = `${value}`;
  // With its point and no more than 15 digits the text is as short as it gets.
  return text.length <= DIGITS + 1 ? text : `${Number(value.toPrecision(DIGITS))}`;
}
