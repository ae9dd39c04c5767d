/** As much of an `ImageData` as is looked at. */
type Picture = Pick<ImageData, "data" | "width" | "height">;

/** How far a channel may be from the row's first pixel on plain ground: light falls off towards the edges. */
const PLAIN = 10;

/**
 * The rows of a picture that fill a wider frame: those around what stands on its plain ground. Null where it needs more
 * of them than the frame has.
 */
export function rowsInFrame(
  { data, width, height }: Picture,
  frameAspect: number,
): { top: number; rows: number } | null {
  const rows = width / frameAspect;
  const isPlain = (row: number) => {
    const first = 4 * row * width;
    for (let i = first; i < first + 4 * width; i++) {
      if (Math.abs(data[i] - data[first + (i % 4)]) > PLAIN) return false;
    }
    return true;
  };
  let [from, to] = [0, height];
  while (from < to && isPlain(from)) from++;
  while (to > from && isPlain(to - 1)) to--;
  // A little air stays above and below.
  if (rows >= height || to - from > 0.95 * rows) return null;
  return { top: Math.min(height - rows, Math.max(0, (from + to - rows) / 2)), rows };
}
