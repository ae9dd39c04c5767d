import { firstFrom } from "../../firstFrom";
import type { Ring } from "../../geometry/polygon";
import type { Segment } from "../../geometry/segment";

/**
 * Where a drawing's lines run along the axes. An outline traced from a raster is only as good as its cells; put back
 * onto these coordinates it is exact again. All lists are sorted.
 */
export interface AxisLines {
  /** x of the upright lines. */
  x: number[];
  /** y of the level lines. */
  y: number[];
  /** x of the upright lines and of the ends of the level ones. */
  anyX: number[];
  anyY: number[];
}

export function axisLines(segments: readonly Readonly<Segment>[]): AxisLines {
  const x: number[] = [];
  const y: number[] = [];
  const endsX: number[] = [];
  const endsY: number[] = [];
  for (const { a, b } of segments) {
    const length = Math.hypot(b[0] - a[0], b[1] - a[1]);
    if (length < 0.05) continue;
    if (runsAlong(b[0] - a[0], length)) {
      x.push((a[0] + b[0]) / 2);
      endsY.push(a[1], b[1]);
    } else if (runsAlong(b[1] - a[1], length)) {
      y.push((a[1] + b[1]) / 2);
      endsX.push(a[0], b[0]);
    }
  }
  const sorted = (values: number[]) => values.sort((v, w) => v - w);
  return { x: sorted(x), y: sorted(y), anyX: sorted([...x, ...endsX]), anyY: sorted([...y, ...endsY]) };
}

/** Whether a line that strays by `across` over its length still runs along the axis: 3 mm a metre, and 2 mm of noise. */
export const runsAlong = (across: number, length: number): boolean => Math.abs(across) < 0.003 * length + 0.002;

/** The value nearest to v, if one lies closer than `tolerance`; else v. */
export function snap(sorted: readonly number[], v: number, tolerance: number): number {
  const next = firstFrom(sorted, v, (value) => value);
  const above = next < sorted.length ? sorted[next] - v : Infinity;
  const below = next > 0 ? v - sorted[next - 1] : Infinity;
  if (Math.min(above, below) >= tolerance) return v;
  return below <= above ? sorted[next - 1] : sorted[next];
}

/**
 * Puts a traced ring back onto the drawn lines. A corner's level side gives its y and its upright side its x; a corner
 * with only one of them takes the other coordinate from anything drawn near.
 */
export const snapRing = (ring: Ring, lines: AxisLines, tolerance: number): Ring =>
  ring.map(([x, y], i) => {
    const before = ring[(i || ring.length) - 1];
    const after = ring[(i + 1) % ring.length];
    const onLevel = isSame(before[1], y) || isSame(after[1], y);
    const onUpright = isSame(before[0], x) || isSame(after[0], x);
    return [
      onUpright ? snap(lines.x, x, tolerance) : onLevel ? snap(lines.anyX, x, tolerance) : x,
      onLevel ? snap(lines.y, y, tolerance) : onUpright ? snap(lines.anyY, y, tolerance) : y,
    ];
  });

export const isSame = (v: number, w: number): boolean => Math.abs(v - w) < 1e-9;
