import { type ReadContext, str } from "./context";
import { openSection } from "./openSection";

/** A kind of object that an application defined. */
export interface ClassRecord {
  dxf: string;
  entity: boolean;
}

const FIRST_CLASS = 500;
const LAST_CLASS = 5000;
const ENTITY_CLASS = 498;

/** Class number → class. */
export function parseClasses(section: Uint8Array, ctx: ReadContext): Map<number, ClassRecord> {
  const classes = new Map<number, ClassRecord>();
  if (section.length < 40) return classes;
  const { data, strings } = openSection(section, ctx);
  let last = LAST_CLASS;
  if (ctx.r2004) {
    last = data.BS();
    data.p += 17;
  }
  while (data.p < data.n - 32) {
    const number = data.BS();
    data.BS();
    str(strings);
    str(strings);
    const dxf = str(strings);
    data.B();
    const entity = data.BS() === ENTITY_CLASS;
    if (ctx.r2004) {
      // Longs, all of them: a revision beyond 255 takes four bytes.
      for (let more = 0; more < 5; more++) data.BL();
    }
    if (number < FIRST_CLASS || number > LAST_CLASS) break;
    classes.set(number, { dxf, entity });
    if (number >= last) break;
  }
  return classes;
}
