import type { BitReader } from "./bits";
import type { DwgContainer } from "./container";
import { type ReadContext, type StringSource, str } from "./context";
import { openSection } from "./openSection";

const LAST_UNIT = 24;

/** As $INSUNITS, how lengths are written, as $LUNITS, and how long the dashes of lines are, as $LTSCALE. */
export interface HeaderUnits {
  units: number;
  lengthFormat: number;
  lineTypeScale: number;
}

/**
 * The drawing's unit from its header variables; null when they can't be read. The variables have no names in the file:
 * all those between are passed over by their bit codes.
 */
export function headerUnits(container: Pick<DwgContainer, "section">, ctx: ReadContext): HeaderUnits | null {
  try {
    const { data, strings } = openSection(container.section("AcDb:Header"), ctx);
    for (const codes of layoutBeforeLengths(ctx)) skip(codes, data, strings, ctx);
    const lengthFormat = data.BS();
    skip(ctx.r2004 ? "5BS 3BL 19BS" : "24BS", data, strings, ctx);
    const lineTypeScale = data.BD();
    for (const codes of layoutBeforeStack(ctx)) skip(codes, data, strings, ctx);
    // Alignment and size (in per cent) of stacked fractions: other values mean that the reading is out of step.
    const isInStep = data.BS() <= 2 && data.BS() >= 25;
    skip(ctx.r2004 ? "2T 5H 1BL" : "2T 3H 1BL", data, strings, ctx);
    const units = data.BS();
    return isInStep && units <= LAST_UNIT ? { units, lengthFormat, lineTypeScale } : null;
  } catch {
    return null;
  }
}

/** Bit codes with their counts, C for colours. */
function* layoutBeforeLengths({ r2004, r2013 }: ReadContext): Generator<string> {
  if (r2013) yield "1BLL";
  yield r2004 ? "4BD 4T 2BL" : "4BD 4T 2BL 1H";
  // How the drawing is shown and edited.
  yield r2004 ? "21B 2BS" : "20B 2BS";
}

function* layoutBeforeStack({ r2004, r2007, r2010 }: ReadContext): Generator<string> {
  yield "20BD";
  if (!r2007) yield "1T";
  // Dates and times, current colour, next handle, current layer and styles.
  yield r2004 ? "11BL 1C" : "8BL 1C";
  yield "1SEED 5H 1BD";
  // Paper space and model space: limits and coordinate systems.
  yield "3BD3 2RD2 1BD 3BD3 2H 1BS 1H 6BD3";
  yield "3BD3 2RD2 1BD 3BD3 2H 1BS 1H 6BD3";
  // Dimensions.
  yield "2T 9BD";
  if (r2007) yield "2BD 1BS 1C";
  yield r2007 ? "6B 4BS" : "6B 3BS";
  yield "9BD 1B 1BS 4B 3C 11BS 2B 4BS 1B 1BS";
  if (r2007) yield "1B";
  if (r2010) yield "1B 1BD 1T 1BD 1T";
  yield "5H 2BS";
  // Tables and dictionaries.
  yield r2004 ? "12H" : "13H";
}

function skip(codes: string, data: BitReader, strings: StringSource, { r2004, r2007 }: ReadContext): void {
  // From AutoCAD 2007 on references lie apart, but for the next free handle.
  const read: Record<string, () => void> = {
    T: () => str(strings),
    H: () => r2007 || data.H(),
    SEED: () => data.H(),
    C: () => (r2004 ? skipColor(data, strings) : data.BS()),
  };
  for (const [, count, code] of codes.matchAll(/(\d+)([A-Z]+\d?)/g)) {
    const skipOne = read[code] ?? (() => data[code as "BS"]());
    for (let left = Number(count); left > 0; left--) skipOne();
  }
}

/** A colour of a book has two names. */
function skipColor(data: BitReader, strings: StringSource): void {
  const { flag } = data.CMC();
  if (flag & 1) str(strings);
  if (flag & 2) str(strings);
}
