import { ACI_COLORS } from "../dxf/colors";
import type { BitReader, TableColor } from "./bits";
import { type CommonObject, commonObject, nextHandle } from "./commonData";
import { type ReadContext, str } from "./context";
import type { BlockRecord, LayerRecord, LineTypeRecord } from "./document";
import type { ObjectStreams } from "./objectStreams";
import { times } from "./times";

const FROZEN = 1;
const OFF = 2;

export function readLayer({ data, end, strings, handles }: ObjectStreams, ctx: ReadContext): LayerRecord {
  const common = commonObject(data, ctx);
  const { h } = common;
  const name = str(strings);
  const start = data.p;
  const readRest = (r2007: boolean) => {
    data.p = start;
    skipReference(data, r2007);
    return { flags: data.BS(), color: ctx.r2004 ? indexOf(data.CMC()) : data.BS() };
  };
  let rest = readRest(ctx.r2007);
  // The colour is a layer's last value.
  if (ctx.r2007 && data.p !== end) rest = readRest(false);
  return {
    ...{ h, name, color: rest.color, frozen: (rest.flags & FROZEN) !== 0, off: (rest.flags & OFF) !== 0 },
    lineType: lineTypeOf(common, handles, ctx),
  };
}

/** The last handle that all versions have; a layer without a readable one is drawn in full lines. */
function lineTypeOf(common: CommonObject, handles: BitReader, ctx: ReadContext): number {
  try {
    skipOwner(common, handles);
    // Where another drawing has the layer, its plot style, and its material.
    for (let before = ctx.r2007 ? 3 : 2; before > 0; before--) handles.H();
    return nextHandle(handles, common.h);
  } catch {
    return 0;
  }
}

/** Before an object's own handles stand its owner, what reacts to it, and its dictionary. */
function skipOwner({ nreact, xdicMissing }: CommonObject, handles: BitReader): void {
  for (let before = 1 + nreact + (xdicMissing ? 0 : 1); before > 0; before--) handles.H();
}

export function readLineType({ data, strings }: ObjectStreams, ctx: ReadContext): LineTypeRecord {
  const { h } = commonObject(data, ctx);
  const name = str(strings);
  skipReference(data, ctx.r2007);
  str(strings);
  data.BD();
  data.RC();
  const dashes = times(data.RC(), () => {
    const length = data.BD();
    // Letters and shapes along the line.
    data.BS();
    data.RD2();
    data.BD();
    data.BD();
    data.BS();
    return length;
  });
  return { h, name, dashes };
}

/** Whether and where another drawing refers to the record. */
function skipReference(data: BitReader, r2007: boolean): void {
  if (!r2007) data.B();
  data.BS();
  if (!r2007) data.B();
}

/** What the top byte of a colour says of the others. */
const TRUE_COLOR = 0xc2;
const INDEXED = 0xc3;

/** From AutoCAD 2004 on the index itself is 0 and the colour stands in `rgb`. */
function indexOf({ index, rgb }: TableColor): number {
  if (index !== 0) return index;
  if (rgb >>> 24 === INDEXED) return rgb & 0xff;
  return rgb >>> 24 === TRUE_COLOR ? nearestIndex(rgb & 0xffffff) : 0;
}

function nearestIndex(rgb: number): number {
  let nearest = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let index = 1; index < ACI_COLORS.length; index++) {
    const distance = distanceBetween(rgb, Number.parseInt(ACI_COLORS[index].slice(1), 16));
    if (distance >= least) continue;
    nearest = index;
    least = distance;
  }
  return nearest;
}

const distanceBetween = (a: number, b: number): number =>
  [16, 8, 0].reduce((sum, shift) => sum + (((a >> shift) & 0xff) - ((b >> shift) & 0xff)) ** 2, 0);

export function readBlockHeader({ data, strings }: ObjectStreams, ctx: ReadContext): BlockRecord {
  const { h } = commonObject(data, ctx);
  const name = str(strings);
  skipReference(data, ctx.r2007);
  const anonymous = data.B() === 1;
  data.B();
  const isReference = data.B() === 1;
  const isOverlaid = data.B() === 1;
  data.B();
  const xref = isReference || isOverlaid;
  if (ctx.r2004 && !xref) data.BL();
  return { h, name, base: data.BD3(), anonymous, xref, units: readUnits(data, ctx) };
}

/**
 * The handles of all blocks in the order of their table, without model and paper space. A deleted one leaves a 0. None
 * from a damaged table: only the numbers of anonymous blocks need it.
 */
export function readBlockTable({ data, handles }: ObjectStreams, ctx: ReadContext): number[] {
  try {
    const common = commonObject(data, ctx);
    const count = data.BL();
    skipOwner(common, handles);
    return times(count, () => nextHandle(handles, common.h));
  } catch {
    return [];
  }
}

const LAST_UNIT = 24;

/** Null also where a damaged block has no readable end: its entities don't need it. */
function readUnits(data: BitReader, ctx: ReadContext): number | null {
  if (!ctx.r2007) return null;
  try {
    // Insertions of the block, counted one by one up to a 0.
    while (data.RC() !== 0);
    const previewSize = data.BL();
    data.p += previewSize * 8;
    const units = data.BS();
    return units <= LAST_UNIT ? units : null;
  } catch {
    return null;
  }
}
