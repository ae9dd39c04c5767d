import { dot } from "../../geometry/vector";
import type { BimModel } from "../model";
import { type ElevationFace, elevationFaces, extentOf, type ViewExtent } from "./faces";
import type { ElevationView } from "./views";

/** Where a picture lies on a view. */
export interface RasterFrame {
  /** Its left and its lower edge, metres on the view. */
  u0: number;
  z0: number;
  /** Pixels per metre. */
  s: number;
  width: number;
  height: number;
}

/** An edge that runs along the picture: where it stands, and how much of it is seen, metres. */
export interface EdgeLine {
  at: number;
  w: number;
}

/** What can be seen of the model from one side. Rows run from the top. */
export interface ElevationRaster {
  frame: RasterFrame;
  /** The face that each pixel shows, 0 for none. */
  ids: Int32Array;
  faces: readonly ElevationFace[];
  /** 1 where two surfaces meet. */
  edges: Uint8Array;
  /** Those that are seen; metres on the view. */
  openings: (ViewExtent & { ref: string })[];
  verticals: EdgeLine[];
  horizontals: EdgeLine[];
}

const MOST_PIXELS_PER_METRE = 160;

/** The whole side with the ground floor's level, and a margin in metres around it. */
export function frameFor(extent: ViewExtent, maxPx = 1500, margin = 1.2): RasterFrame {
  const [u0, u1] = [extent.u0 - margin, extent.u1 + margin];
  const [z0, z1] = [Math.min(extent.z0, 0) - margin, extent.z1 + margin];
  const s = Math.min(maxPx / (u1 - u0), (0.75 * maxPx) / (z1 - z0), MOST_PIXELS_PER_METRE);
  const width = Math.max(80, Math.round((u1 - u0) * s));
  return { u0, z0, s, width, height: Math.max(60, Math.round((z1 - z0) * s)) };
}

export function rasterElevation(
  bim: BimModel,
  view: ElevationView,
  frame: RasterFrame,
  faces: readonly ElevationFace[] = elevationFaces(bim),
): ElevationRaster {
  const picture = new DepthPicture(frame, view, faces);
  const { ids } = picture;
  const counts = new Uint32Array(faces.length + 1);
  for (let i = 0; i < ids.length; i++) counts[ids[i]]++;

  const seen = new Set<string>();
  const openings: ElevationRaster["openings"] = [];
  for (const { id, kind, ref, pts } of faces) {
    const area = picture.areas[id];
    if (kind !== "opening" || seen.has(ref) || area === 0 || counts[id] < area / 4) continue;
    seen.add(ref);
    openings.push({ ref, ...extentOf(pts, view.u) });
  }
  return { frame, ids, faces, openings, ...findEdges(frame, ids, faces) };
}

/** Seen on their edges, these are no more than noise. */
const THIN_KINDS: ReadonlySet<ElevationFace["kind"]> = new Set(["wall", "slab", "railing"]);
/** Metres that a face counts as nearer than it is, so that it shows on the wall behind it. */
const NEARER: Partial<Record<ElevationFace["kind"], number>> = { opening: 0.004, slab: 0.001 };
/** Faces whose depths differ by less lie in one plane: the first one of the list is seen. */
const SAME_DEPTH = 1e-5;
const ON_EDGE = -1e-6;

/** Nobody asks for depths once a picture is drawn: the next one takes their place. */
let scratch = new Float32Array(0);

function blankDepths(size: number): Float32Array {
  if (scratch.length < size) scratch = new Float32Array(size);
  return scratch.subarray(0, size).fill(Infinity);
}

/** Faces laid over each other, the nearest on top. */
class DepthPicture {
  readonly ids: Int32Array;
  /** Pixels that each face would cover if nothing hid it; 0 where it isn't drawn. */
  readonly areas: Float64Array;
  private readonly depths: Float32Array;
  private readonly frame: RasterFrame;

  constructor(frame: RasterFrame, view: ElevationView, faces: readonly ElevationFace[]) {
    this.frame = frame;
    this.ids = new Int32Array(frame.width * frame.height);
    this.areas = new Float64Array(faces.length + 1);
    this.depths = blankDepths(frame.width * frame.height);
    const { d, u } = view;
    // Single precision holds a tenth of a millimetre only near 0.
    const origin = faces.length > 0 ? dot([faces[0].pts[0][0], faces[0].pts[0][1]], d) : 0;
    const drawn: { id: number; corners: Float64Array; nearest: number }[] = [];
    for (const { id, kind, pts, normal } of faces) {
      if (normal && -dot(normal, d) < 0.02) continue;
      const corners = new Float64Array(pts.length * 3);
      pts.forEach(([x, y, z], i) => {
        corners[3 * i] = (x * u[0] + y * u[1] - frame.u0) * frame.s;
        corners[3 * i + 1] = frame.height - (z - frame.z0) * frame.s;
        corners[3 * i + 2] = x * d[0] + y * d[1] - origin - (NEARER[kind] ?? 0);
      });
      const { area, width, nearest } = measure(corners);
      if (2 * area < 1 || (width < 2 && THIN_KINDS.has(kind))) continue;
      this.areas[id] = area;
      drawn.push({ id, corners, nearest });
    }
    // From the front on: most of what follows is hidden, and changes nothing.
    drawn.sort((a, b) => a.nearest - b.nearest);
    for (const { id, corners } of drawn) {
      for (let i = 3; i + 3 < corners.length; i += 3) this.drawTriangle(id, corners, i);
    }
  }

  /** The triangle of a fan whose second corner is at `i`. A pixel belongs to it where its centre does. */
  private drawTriangle(id: number, corners: Float64Array, i: number): void {
    // No arrays from here on: they would be made for every row.
    const ax = corners[0];
    const ay = corners[1];
    const bx = corners[i];
    const by = corners[i + 1];
    const cx = corners[i + 3];
    const cy = corners[i + 4];
    const cz = corners[i + 5];
    const whole = (by - cy) * (ax - cx) + (cx - bx) * (ay - cy);
    if (Math.abs(whole) < 1e-9) return;
    const { width, height } = this.frame;
    const { ids, depths } = this;
    // How much each corner weighs at a pixel changes by these from column to column.
    const stepA = (by - cy) / whole;
    const stepB = (cy - ay) / whole;
    const stepC = -stepA - stepB;
    const riseA = corners[2] - cz;
    const riseB = corners[i + 2] - cz;
    const stepZ = stepA * riseA + stepB * riseB;
    const left = Math.max(0, Math.floor(Math.min(ax, bx, cx)));
    const right = Math.min(width, Math.ceil(Math.max(ax, bx, cx)));
    const top = Math.max(0, Math.floor(Math.min(ay, by, cy)));
    const bottom = Math.min(height, Math.ceil(Math.max(ay, by, cy)));
    const dx = left + 0.5 - cx;
    for (let y = top; y < bottom; y++) {
      const dy = y + 0.5 - cy;
      const a = stepA * dx + ((cx - bx) / whole) * dy;
      const b = stepB * dx + ((ax - cx) / whole) * dy;
      const c = 1 - a - b;
      // The stretch of the row where no weight is below zero.
      const from = Math.max(0, firstInside(a, stepA), firstInside(b, stepB), firstInside(c, stepC));
      const to = Math.min(right - left - 1, lastInside(a, stepA), lastInside(b, stepB), lastInside(c, stepC));
      const row = y * width + left;
      let depth = cz + a * riseA + b * riseB + from * stepZ;
      for (let at = row + from; at <= row + to; at++, depth += stepZ) {
        const behind = depth - depths[at];
        if (behind >= -SAME_DEPTH && !(behind < SAME_DEPTH && id < ids[at])) continue;
        depths[at] = depth;
        ids[at] = id;
      }
    }
  }
}

/** Columns from the row's first one on between which a weight, `start` there, isn't below zero. */
const firstInside = (start: number, step: number): number =>
  step > 0 ? Math.ceil((ON_EDGE - start) / step) : start < ON_EDGE && step === 0 ? Infinity : 0;
const lastInside = (start: number, step: number): number =>
  step < 0 ? Math.floor((ON_EDGE - start) / step) : Infinity;

/** Pixels; corners are x, y and depth in turn. */
function measure(corners: Float64Array): { area: number; width: number; nearest: number } {
  let [double, least, most, nearest] = [0, Infinity, -Infinity, Infinity];
  for (let i = 0, last = corners.length - 3; i < corners.length; last = i, i += 3) {
    double += corners[last] * corners[i + 1] - corners[i] * corners[last + 1];
    least = Math.min(least, corners[i]);
    most = Math.max(most, corners[i]);
    nearest = Math.min(nearest, corners[i + 2]);
  }
  return { area: Math.abs(double) / 2, width: most - least, nearest };
}

function findEdges(
  { u0, z0, s, width, height }: RasterFrame,
  ids: Int32Array,
  faces: readonly ElevationFace[],
): Pick<ElevationRaster, "edges" | "verticals" | "horizontals"> {
  const isOneSurface = surfaces(faces);
  const edges = new Uint8Array(ids.length);
  const columns = new Float64Array(width);
  const rows = new Float64Array(height);
  for (let y = 0, i = 0; y < height; y++) {
    for (let x = 0; x < width; x++, i++) {
      const id = ids[i];
      if (x + 1 < width && ids[i + 1] !== id && !isOneSurface(id, ids[i + 1])) {
        edges[i] = 1;
        columns[x]++;
      }
      if (y + 1 < height && ids[i + width] !== id && !isOneSurface(id, ids[i + width])) {
        edges[i] = 1;
        rows[y]++;
      }
    }
  }
  return {
    edges,
    verticals: peaks(columns, s).map(({ place, w }) => ({ at: u0 + (place + 1) / s, w })),
    horizontals: peaks(rows, s).map(({ place, w }) => ({ at: z0 + (height - place - 1) / s, w })),
  };
}

function peaks(counts: Float64Array, s: number): { place: number; w: number }[] {
  const least = Math.max(4, 0.3 * s);
  const found: { place: number; w: number }[] = [];
  counts.forEach((count, place) => {
    const isHighest = !(counts[place - 1] > count) && !(counts[place + 1] > count);
    if (count >= least && isHighest) found.push({ place, w: count / s });
  });
  return found;
}

interface Surface {
  /** The slab; all walls share one group. */
  group: string | null;
  angle: number;
  offset: number;
  bottom: number;
  top: number;
}

/** Pieces of one wall or slab that lie in one plane are drawn without a line between them. */
function surfaces(faces: readonly ElevationFace[]): (a: number, b: number) => boolean {
  const known: (Surface | undefined)[] = [undefined];
  for (const { kind, ref, pts, normal } of faces) {
    const isFlush = kind === "wall" || kind === "slab";
    known.push(
      normal && isFlush
        ? {
            group: kind === "slab" ? ref : null,
            angle: Math.atan2(normal[1], normal[0]),
            offset: dot(normal, [pts[0][0], pts[0][1]]),
            bottom: pts[0][2],
            top: pts[2][2],
          }
        : undefined,
    );
  }
  return (idA, idB) => {
    const [a, b] = [known[idA], known[idB]];
    if (!a || !b || a.group !== b.group) return false;
    const turn = Math.abs(a.angle - b.angle);
    if (Math.min(turn, 2 * Math.PI - turn) >= 0.03 || Math.abs(a.offset - b.offset) >= 0.035) return false;
    return a.group !== null || (Math.abs(a.bottom - b.bottom) < 0.02 && Math.abs(a.top - b.top) < 0.02);
  };
}
