import { decodeDxfText } from "../../dxf/textCodes";
import type { BitReader } from "../bits";
import { type StringSource, str } from "../context";
import type { AttributeDefinitionRecord, AttributeRecord, ParagraphsRecord, TextFields, TextRecord } from "../document";
import { type EntitySource, finish } from "./source";

/** What a text leaves out because it has its usual value, by its flags. */
const LACKS = {
  elevation: 1,
  alignment: 2,
  oblique: 4,
  rotation: 8,
  widthFactor: 16,
  generation: 32,
  horizontal: 64,
  vertical: 128,
};

export function textData(data: BitReader, strings: StringSource): TextFields {
  const flags = data.RC();
  const elevation = flags & LACKS.elevation ? 0 : data.RD();
  const [x, y] = data.RD2();
  const align = flags & LACKS.alignment ? ([x, y] satisfies [number, number]) : data.DD2([x, y]);
  const ext = data.BE();
  data.BT();
  if (!(flags & LACKS.oblique)) data.RD();
  const rot = flags & LACKS.rotation ? 0 : data.RD();
  const height = data.RD();
  if (!(flags & LACKS.widthFactor)) data.RD();
  const text = str(strings);
  if (!(flags & LACKS.generation)) data.BS();
  const halign = flags & LACKS.horizontal ? 0 : data.BS();
  const valign = flags & LACKS.vertical ? 0 : data.BS();
  return { ins: [x, y, elevation], align, ext, rot, height, text, halign, valign };
}

export const readText = (source: EntitySource): TextRecord =>
  finish(source, "TEXT", textData(source.data, source.strings));

export function readAttribute(source: EntitySource): AttributeRecord {
  const attribute = finish(source, "ATTRIB", textData(source.data, source.strings));
  return Object.assign(attribute, tagAndLines(source));
}

export function readAttributeDefinition(source: EntitySource): AttributeDefinitionRecord {
  const { data, strings, ctx } = source;
  const definition = Object.assign(finish(source, "ATTDEF", textData(data, strings)), tagAndLines(source));
  // Length and flags of its field. From AutoCAD 2007 on texts lie apart from them.
  if (!ctx.r2007) {
    data.BS();
    data.RC();
  }
  return Object.assign(definition, { prompt: str(strings) });
}

const SINGLE_LINE = 1;

/** In AutoCAD 2018 the text of an attribute of several lines is empty: a paragraph text before its tag holds them. */
function tagAndLines({ data, strings, ctx }: EntitySource): { tag: string; text?: string } {
  if (ctx.r2010) data.RC();
  if (!ctx.r2018 || data.RC() === SINGLE_LINE) return { tag: str(strings) };
  return { text: decodeDxfText(str(strings), true), tag: str(strings) };
}

export function readParagraphs(source: EntitySource): ParagraphsRecord {
  const { data, strings, ctx } = source;
  const ins = data.BD3();
  data.BD3();
  const xdir = data.BD3();
  const width = data.BD();
  if (ctx.r2007) data.BD();
  const height = data.BD();
  const attach = data.BS();
  data.BS();
  data.BD();
  data.BD();
  const text = str(strings);
  return finish(source, "MTEXT", { ins, xdir, width, column: columnWidth(source) || width, height, attach, text });
}

/** What a frame is filled with: a colour, or that of the window with a border. */
const FILL = 1 | 16;

/** From AutoCAD 2018 on a frame may hold several columns, and a text of few lines stands in the first. 0 without any. */
function columnWidth({ data, ctx }: EntitySource): number {
  if (!ctx.r2018) return 0;
  // Spacing of its lines.
  data.BS();
  data.BD();
  data.B();
  if (data.BL() & FILL) {
    data.BD();
    data.CMC();
    data.BL();
  }
  const isPlain = data.B() === 1;
  if (!isPlain) return 0;
  // Its place and size once more.
  data.BS();
  data.B();
  data.BL();
  data.BD3();
  data.BD3();
  data.BD2();
  data.BD2();
  const hasColumns = data.BS() !== 0;
  if (!hasColumns) return 0;
  data.BL();
  return data.BD();
}
