import type { Point } from "../geometry/vector";
import type { DxfRecords } from "./records";

const MOST_ELEMENTS = 32;
const MOST_VERTICES = 100_000;

/** A path for every parallel line (element) of a multiline that has at least two points. */
export function readMultiline(record: DxfRecords): { points: Point[]; closed: boolean }[] {
  const vertexCount = record.whole(72);
  const elementCount = record.whole(73);
  if (vertexCount < 2 || vertexCount > MOST_VERTICES || elementCount < 1 || elementCount > MOST_ELEMENTS) return [];
  const closed = (record.whole(71) & 2) !== 0;
  return elementLines(record, elementCount)
    .filter((points) => points.length >= 2)
    .map((points) => ({ points, closed }));
}

/** At every vertex each element lies on the miter direction, at the first of its own parameters. */
function elementLines(record: DxfRecords, elementCount: number): Point[][] {
  const lines: Point[][] = Array.from({ length: elementCount }, () => []);
  let vertex: Point | null = null;
  let miter: Point = [0, 0];
  let element = -1;
  let isPlaced = true;
  const place = (distance: number) => {
    if (vertex && element >= 0 && element < elementCount && !isPlaced)
      lines[element].push([vertex[0] + miter[0] * distance, vertex[1] + miter[1] * distance]);
    isPlaced = true;
  };
  for (let i = 0; i < record.length; i++) {
    const code = record.codeAt(i);
    const value = record.numberAt(i);
    if (code === 11) {
      vertex = [value, 0];
      element = -1;
    }
    if (!vertex) continue;
    switch (code) {
      case 21:
        vertex[1] = value;
        break;
      case 13:
        miter = [value, 0];
        break;
      case 23:
        miter[1] = value;
        break;
      case 74:
        element++;
        isPlaced = false;
        if (value === 0) place(0);
        break;
      case 41:
        place(value);
    }
  }
  return lines;
}
