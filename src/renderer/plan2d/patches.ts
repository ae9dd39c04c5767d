import { type BBox, bboxCenter, bboxUnion } from "../../shared/geometry/box";
import type { Point } from "../../shared/geometry/vector";
import { type PlanView, toPx, toWorld } from "./view";

/** Neighbouring pieces of linework, prepared as one path in plan units. */
export interface Patch {
  box: BBox;
  /** The path counts from here: canvases keep seven digits, and national grid coordinates have more. */
  origin: Point;
  path: Path2D;
}

/** Enough to make few calls, and few enough to leave out what isn't in sight. */
const PIECES = 250;

/** `trace` adds a piece to the path, its points counted from the origin. */
export function makePatches<Piece>(
  pieces: readonly Piece[],
  boxOf: (piece: Piece) => BBox,
  trace: (path: Path2D, piece: Piece, origin: Point) => void,
): Patch[] {
  const boxed = pieces.map((piece) => ({ piece, box: boxOf(piece) }));
  return neighbourhoods(boxed).map((members) => {
    const box = members.reduce<BBox | null>((all, member) => bboxUnion(all, member.box), null) as BBox;
    const origin = bboxCenter(box);
    const path = new Path2D();
    for (const { piece } of members) trace(path, piece, origin);
    return { box, origin, path };
  });
}

/** Columns of about as many pieces each, cut into cells: a stray piece far away doesn't disturb the others. */
function neighbourhoods<Boxed extends { box: BBox }>(pieces: Boxed[]): Boxed[][] {
  if (pieces.length <= PIECES) return pieces.length ? [pieces] : [];
  const perColumn = PIECES * Math.ceil(Math.sqrt(pieces.length / PIECES));
  const byX = pieces.toSorted((a, b) => a.box.minX + a.box.maxX - b.box.minX - b.box.maxX);
  return slices(byX, perColumn).flatMap((column) =>
    slices(
      column.sort((a, b) => a.box.minY + a.box.maxY - b.box.minY - b.box.maxY),
      PIECES,
    ),
  );
}

const slices = <T>(list: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(list.length / size) }, (_, i) => list.slice(i * size, (i + 1) * size));

/** The part of the plan that the canvas shows, and `margin` pixels more on every side. */
export function sightOf(view: PlanView, margin: number): BBox {
  const [minX, maxY] = toWorld(view, -margin, -margin);
  const [maxX, minY] = toWorld(view, view.width + margin, view.height + margin);
  return { minX, minY, maxX, maxY };
}

const meet = (a: BBox, b: BBox): boolean =>
  a.minX <= b.maxX && b.minX <= a.maxX && a.minY <= b.maxY && b.minY <= a.maxY;

/** Strokes what is in sight with a line so many pixels wide. */
export function strokePatches(ctx: CanvasRenderingContext2D, view: PlanView, patches: readonly Patch[], width: number) {
  ctx.lineWidth = width / view.scale;
  paintPatches(ctx, view, patches, width, (path) => ctx.stroke(path));
}

/** Inner loops are holes. */
export function fillPatches(ctx: CanvasRenderingContext2D, view: PlanView, patches: readonly Patch[]) {
  paintPatches(ctx, view, patches, 0, (path) => ctx.fill(path, "evenodd"));
}

function paintPatches(
  ctx: CanvasRenderingContext2D,
  view: PlanView,
  patches: readonly Patch[],
  margin: number,
  paint: (path: Path2D) => void,
) {
  const sight = sightOf(view, margin);
  const base = ctx.getTransform();
  for (const { box, origin, path } of patches) {
    if (!meet(box, sight)) continue;
    const [x, y] = toPx(view, origin);
    ctx.setTransform(base);
    ctx.transform(view.scale, 0, 0, -view.scale, x, y);
    paint(path);
  }
  ctx.setTransform(base);
}
