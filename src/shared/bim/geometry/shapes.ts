/**
 * What a raster's areas are widened or narrowed by, symmetric about its middle cell: for each row, counted from the
 * middle, how many cells it reaches to either side. No row reaches farther than one nearer to the middle.
 */
export type Shape = readonly number[];

export const square = (r: number): Shape => Array(r + 1).fill(r);

/** Nearly round. A square reaches half as far again at 45° as along the axes, and would treat slanted walls worse. */
export function octagon(r: number): Shape {
  const cut = Math.round(r * Math.SQRT2);
  return Array.from({ length: r + 1 }, (_, row) => Math.min(r, cut - row));
}

/** All cells to which `isNear` says yes, given the distance from the middle; it must say no beyond some distance. */
export function ball(distance: (dx: number, dy: number) => number, isNear: (distance: number) => boolean): Shape {
  const rows: number[] = [];
  for (let row = 0; isNear(distance(0, row)); row++) {
    let half = 0;
    while (isNear(distance(half + 1, row))) half++;
    rows.push(half);
  }
  return rows;
}

/** The way along rows, columns and diagonals from cell to cell. */
export const stepDistance = (dx: number, dy: number): number => Math.max(dx, dy) + (Math.SQRT2 - 1) * Math.min(dx, dy);
