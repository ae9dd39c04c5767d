import { dist } from "../geometry/vector";
import type { DimensionRecord, DxfModel } from "./model";

/** Drawing units in the unit that lengths are written in: a drawing in centimetres shows 420 as "4.20". */
const SCALES = [1000, 100, 10, 1];
const NUMBER = /^\d+([.,]\d+)?$/;

interface Measures {
  numbers: string[];
  lengths: number[];
}

/**
 * Dimensions with the number that the drawing shows for them. It stands as a text of its own: in the picture that a
 * dimension keeps as a block, or beside the line that an exploded one has left on the same layer.
 */
export function writtenDimensions({
  dimensions,
  blocks,
  entities,
}: Pick<DxfModel, "dimensions" | "blocks" | "entities">): DimensionRecord[] {
  const pictures = Object.values(blocks).filter(({ name }) => /^\*D/i.test(name));
  const shown = pictures.flatMap((picture) => picture.entities.flatMap((e) => (e.kind === "text" ? [e.text] : [])));
  const alive = matched([{ numbers: shown.filter(isNumber), lengths: dimensions.map(({ length }) => length) }]);
  return alive.length > 0 ? alive : matched([...measuresByLayer(entities).values()]);
}

const isNumber = (text: string): boolean => NUMBER.test(text);

function measuresByLayer(entities: DxfModel["entities"]): Map<string, Measures> {
  const layers = new Map<string, Measures>();
  for (const entity of entities) {
    if (entity.kind !== "text" || !isNumber(entity.text)) continue;
    const measures = layers.get(entity.layer);
    if (measures) measures.numbers.push(entity.text);
    else layers.set(entity.layer, { numbers: [entity.text], lengths: [] });
  }
  for (const entity of entities) {
    if (entity.kind === "line") layers.get(entity.layer)?.lengths.push(dist(entity.a, entity.b));
  }
  return layers;
}

/** Chance finds a line for some numbers in any unit; the right one finds it for most of them. */
function matched(places: readonly Measures[]): DimensionRecord[] {
  const sorted = places.map(({ numbers, lengths }) => ({ numbers, lengths: lengths.toSorted((a, b) => a - b) }));
  const [best, next] = SCALES.map((scale) => sorted.flatMap((measures) => matchedAt(scale, measures))).sort(
    (a, b) => b.length - a.length,
  );
  return best.length >= 3 && best.length > 2 * next.length ? best : [];
}

const matchedAt = (scale: number, { numbers, lengths }: Measures): DimensionRecord[] =>
  numbers.flatMap((text) => {
    const [, decimals = ""] = text.split(/[.,]/);
    const value = Number(text.replace(",", "."));
    // The last digit is rounded.
    const tolerance = Math.min(0.51 * 10 ** -decimals.length, 0.01 * value) * scale;
    const length = firstFrom(lengths, value * scale - tolerance);
    return length !== undefined && length > 0 && length <= value * scale + tolerance
      ? [{ length, text, layer: "" }]
      : [];
  });

/** The first of the sorted values that isn't below `least`. */
function firstFrom(sorted: readonly number[], least: number): number | undefined {
  let [from, to] = [0, sorted.length];
  while (from < to) {
    const middle = (from + to) >> 1;
    if (sorted[middle] < least) from = middle + 1;
    else to = middle;
  }
  return sorted[from];
}
