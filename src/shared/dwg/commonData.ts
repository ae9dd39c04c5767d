import { type BitReader, resolveHandle } from "./bits";
import type { ReadContext } from "./context";

/** What every entity begins with. The counts and flags tell what its handle stream holds. */
export interface CommonData {
  h: number;
  /** 0 owned, 1 paper space, 2 model space. */
  mode: number;
  nreact: number;
  xdicMissing: boolean;
  noLinks: boolean;
  color: number;
  colorFlag: number;
  lineTypeScale: number;
  ltFlags: number;
  psFlags: number;
  matFlags: number;
  /** Number of visual styles. */
  vs: number;
  invisible: boolean;
}

const HAS_COLOR_BOOK = 0x40;
/** Of a line type, material or plot style: named by a handle. */
const BY_HANDLE = 3;

export function commonEntity(data: BitReader, ctx: ReadContext): CommonData {
  const [, h] = data.H();
  skipEed(data);
  if (data.B()) skipPreview(data, ctx);
  const mode = data.BB();
  const nreact = data.BL();
  const xdicMissing = ctx.r2004 && data.B() === 1;
  const noLinks = ctx.r2004 || data.B() === 1;
  if (ctx.r2013) data.B();
  const color = ctx.r2004 ? data.ENC() : { index: data.BS(), flag: 0 };
  const lineTypeScale = data.BD();
  const ltFlags = data.BB();
  const psFlags = data.BB();
  const matFlags = ctx.r2007 ? data.BB() : 0;
  if (ctx.r2007) data.RC();
  const vs = ctx.r2010 ? data.B() + data.B() + data.B() : 0;
  const invisible = (data.BS() & 1) === 1;
  data.RC();
  return {
    h,
    mode,
    nreact,
    xdicMissing,
    noLinks,
    color: color.index,
    colorFlag: color.flag,
    lineTypeScale,
    ltFlags,
    psFlags,
    matFlags,
    vs,
    invisible,
  };
}

/** The preview begins where its size ends. */
function skipPreview(data: BitReader, ctx: ReadContext): void {
  const size = ctx.r2010 ? data.BLL() : data.RL();
  data.p += size * 8;
}

export interface CommonHandles {
  owner: number | null;
  layer: number;
  lineType: number;
  /** The entity behind it in its block or polyline; only AutoCAD 2000 links them. */
  next: number;
}

/** Reads the common part of the handle stream; an entity's own handles follow. */
export function entityHandles(handles: BitReader, common: CommonData): CommonHandles {
  const { h } = common;
  const owner = common.mode === 0 ? nextHandle(handles, h) : null;
  skipHandles(handles, common.nreact + (common.xdicMissing ? 0 : 1));
  let next = h + 1;
  if (!common.noLinks) {
    handles.H();
    next = nextHandle(handles, h);
  }
  if (common.colorFlag & HAS_COLOR_BOOK) handles.H();
  const layer = nextHandle(handles, h);
  const lineType = common.ltFlags === BY_HANDLE ? nextHandle(handles, h) : common.ltFlags;
  const styles = [common.matFlags, common.psFlags].filter((flags) => flags === BY_HANDLE).length;
  skipHandles(handles, styles + common.vs);
  return { owner, layer, lineType, next };
}

export const nextHandle = (handles: BitReader, own: number): number => resolveHandle(handles.H(), own);

function skipHandles(handles: BitReader, count: number): void {
  for (let i = 0; i < count; i++) handles.H();
}

export type CommonObject = Pick<CommonData, "h" | "nreact" | "xdicMissing">;

/** What every other object begins with. */
export function commonObject(data: BitReader, ctx: ReadContext): CommonObject {
  const [, h] = data.H();
  skipEed(data);
  const nreact = data.BL();
  const xdicMissing = ctx.r2004 && data.B() === 1;
  if (ctx.r2013) data.B();
  return { h, nreact, xdicMissing };
}

/** Data that applications hang on an object, each under its own handle. */
export function skipEed(data: BitReader): void {
  for (let size = data.BS(); size !== 0; size = data.BS()) {
    data.H();
    data.p += size * 8;
  }
}
