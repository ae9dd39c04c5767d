import type { BBox } from "../../shared/geometry/box";
import type { Point } from "../../shared/geometry/vector";
import { type PlanView, toPx, toWorld } from "./view";

/** Neighbouring pieces of linework, prepared as one path in plan units. */
export interface Patch {
  box: BBox;
  /** The path counts from here: canvases keep seven digits, and national grid coordinates have more. */
  origin: Point;
  path: Path2D;
  /** How many it holds. */
  pieces: number;
}

interface Boxed {
  box: BBox;
}

/** Enough to make few calls, and few enough to leave out what isn't in sight. */
const PIECES = 250;

/** Adds a piece to the path, its points counted from the origin. */
type Trace<Piece> = (path: Path2D, piece: Piece, origin: Point) => void;

export const makePatches = <Piece extends Boxed>(pieces: readonly Piece[], trace: Trace<Piece>): Patch[] => [
  ...patchesOf(pieces, trace),
];

export function* patchesOf<Piece extends Boxed>(pieces: readonly Piece[], trace: Trace<Piece>): Generator<Patch> {
  for (const members of neighbourhoods(pieces)) {
    const box = boxAround(members);
    const origin: Point = [(box.minX + box.maxX) / 2, (box.minY + box.maxY) / 2];
    const path = new Path2D();
    for (const piece of members) trace(path, piece, origin);
    yield { box, origin, path, pieces: members.length };
  }
}

/** Columns of about as many pieces each, cut into cells: a stray piece far away doesn't disturb the others. */
function* neighbourhoods<Piece extends Boxed>(pieces: readonly Piece[]): Generator<readonly Piece[]> {
  if (pieces.length <= PIECES) {
    if (pieces.length > 0) yield pieces;
    return;
  }
  const perColumn = PIECES * Math.ceil(Math.sqrt(pieces.length / PIECES));
  const byX = pieces.toSorted((a, b) => a.box.minX + a.box.maxX - b.box.minX - b.box.maxX);
  for (const column of slices(byX, perColumn)) {
    column.sort((a, b) => a.box.minY + a.box.maxY - b.box.minY - b.box.maxY);
    yield* slices(column, PIECES);
  }
}

export const slices = <T>(list: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(list.length / size) }, (_, i) => list.slice(i * size, (i + 1) * size));

/** Around one at least. */
export function boxAround(members: readonly Boxed[]): BBox {
  const around = { ...members[0].box };
  for (const { box } of members) {
    if (box.minX < around.minX) around.minX = box.minX;
    if (box.minY < around.minY) around.minY = box.minY;
    if (box.maxX > around.maxX) around.maxX = box.maxX;
    if (box.maxY > around.maxY) around.maxY = box.maxY;
  }
  return around;
}

export const boxesMeet = (a: BBox, b: BBox): boolean =>
  a.minX <= b.maxX && b.minX <= a.maxX && a.minY <= b.maxY && b.minY <= a.maxY;

/** Pixels that lines reach beyond their boxes. */
const MARGIN = 4;

/** The part of the plan whose lines a view shows. */
export function sightOf(view: PlanView): BBox {
  const [minX, maxY] = toWorld(view, -MARGIN, -MARGIN);
  const [maxX, minY] = toWorld(view, view.width + MARGIN, view.height + MARGIN);
  return { minX, minY, maxX, maxY };
}

/** Paints patches where a view has them, without those that aren't in sight. */
export class PatchBrush {
  private readonly sight: BBox;
  /** The canvas's own transformation: reading it is slow. */
  private readonly base: [number, number, number, number, number, number];

  constructor(
    private readonly ctx: CanvasRenderingContext2D,
    readonly view: PlanView,
  ) {
    this.sight = sightOf(view);
    const { a, b, c, d, e, f } = ctx.getTransform();
    this.base = [a, b, c, d, e, f];
    ctx.lineCap = "round";
    ctx.lineJoin = "round";
  }

  sees(box: BBox): boolean {
    return boxesMeet(box, this.sight);
  }

  /** `width`: pixels. Answers how many pieces they hold that are in sight. */
  stroke(patches: readonly Patch[], width: number): number {
    this.ctx.lineWidth = width / this.view.scale;
    return this.draw(patches, (path) => this.ctx.stroke(path));
  }

  /** The same with areas. Inner rings are holes. */
  fill(patches: readonly Patch[]): number {
    return this.draw(patches, (path) => this.ctx.fill(path, "evenodd"));
  }

  /** Back to the canvas's own transformation. */
  lift(): void {
    this.ctx.setTransform(...this.base);
  }

  /** Lays the canvas's x axis through a point, in pixels, at an angle. */
  turn(x: number, y: number, angle: number): void {
    const [a, b, c, d, e, f] = this.base;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const [across, down] = [a * x + c * y + e, b * x + d * y + f];
    this.ctx.setTransform(a * cos + c * sin, b * cos + d * sin, c * cos - a * sin, d * cos - b * sin, across, down);
  }

  private draw(patches: readonly Patch[], paint: (path: Path2D) => void): number {
    let pieces = 0;
    for (const patch of patches) {
      if (!this.moveTo(patch)) continue;
      paint(patch.path);
      pieces += patch.pieces;
    }
    return pieces;
  }

  private moveTo({ box, origin }: Patch): boolean {
    if (!this.sees(box)) return false;
    const [a, b, c, d, e, f] = this.base;
    const { scale } = this.view;
    const [x, y] = toPx(this.view, origin);
    this.ctx.setTransform(a * scale, b * scale, -c * scale, -d * scale, a * x + c * y + e, b * x + d * y + f);
    return true;
  }
}
