/*
 * Reads insertions of blocks, single or in arrays, and linear or aligned dimensions. Data and
 * handles lie in two streams, each with a fixed order. The own values are read first, then finish
 * takes the common handles, and only then may the entity take its own, such as its block. That is
 * why these are added to the finished record: asked for earlier, they would get the wrong handles.
 */
import { type BitReader, DwgParseError, type Point3 } from "../bits";
import { nextHandle } from "../commonData";
import { str } from "../context";
import type { DimensionRecord, InsertRecord } from "../document";
import { times } from "../times";
import { type EntitySource, finish } from "./source";

const MINSERT = 8;
/** Insertions of one array; each of them is written out. */
const MOST_CELLS = 100_000;

export function readInsert(source: EntitySource): InsertRecord {
  const { type, data, handles, ctx, common } = source;
  const ins = data.BD3();
  const scale = readScale(data);
  const rot = data.BD();
  const ext = data.BD3();
  const hasAttributes = data.B() === 1;
  // Without this count, as before 2004, attribs stays empty, and the writer then takes all
  // attributes that the insertion owns.
  const attributeCount = ctx.r2004 && hasAttributes ? data.BL() : 0;
  const [cols, rows, dcol, drow] = type === MINSERT ? [data.BS(), data.BS(), data.BD(), data.BD()] : [1, 1, 0, 0];
  // The product counts, not each number alone: 400 columns by 300 rows make 120,000 cells and
  // throw.
  if (cols * rows > MOST_CELLS) throw new DwgParseError("minsert size");
  return Object.assign(finish(source, "INSERT", { ins, scale, rot, ext, cols, rows, dcol, drow }), {
    block: nextHandle(handles, common.h),
    attribs: times(attributeCount, () => nextHandle(handles, common.h)),
  });
}

/** All 1; x alone, where the others are equal to it; or what differs from 1 or from x. */
function readScale(data: BitReader): Point3 {
  const code = data.BB();
  if (code === 3) return [1, 1, 1];
  if (code === 1) return [1, data.DD(1), data.DD(1)];
  const x = data.RD();
  return code === 2 ? [x, x, x] : [x, data.DD(x), data.DD(x)];
}

const LINEAR = 21;

/** Linear and aligned dimensions. */
export function readDimension(source: EntitySource): DimensionRecord {
  const { type, data, strings, handles, ctx, common } = source;
  if (ctx.r2010) data.RC();
  const ext = data.BD3();
  const textMid = data.RD2();
  data.BD();
  data.RC();
  const userText = str(strings);
  data.BD();
  data.BD();
  data.BD3();
  data.BD();
  data.BS();
  data.BS();
  data.BD();
  const measurement = data.BD();
  if (ctx.r2007) data.p += 3;
  data.RD2();
  const p13 = data.BD3();
  const p14 = data.BD3();
  const p10 = data.BD3();
  data.BD();
  const dimType = type === LINEAR ? 0 : 1;
  // Only a linear dimension stores an angle here, so none may be read for an aligned one.
  const dimRot = type === LINEAR ? data.BD() : 0;
  const fields = { dimType, ext, textMid, userText, measurement, p13, p14, p10, dimRot };
  const dimension = finish(source, "DIMENSION", fields);
  // Its style stands before its block.
  handles.H();
  return Object.assign(dimension, { block: nextHandle(handles, common.h) });
}
