import { type Blocks, blockOf, type InsertEntity, type PointEntity } from "../dxf/model";
import { isDrawnHeight, isHeight, numeric } from "./surveyLabels";

/** A field of a surveyed point's block that holds its height, not its number. */
const HEIGHT_TAG = /cota|elev|height|level|ypso|h[oö]he|υψ|^[zh]$/i;

/** The height that a surveyed point tells of itself: as drawn, in drawing units, else as written. */
export function heightOfPoint(
  entity: PointEntity | InsertEntity,
  blocks: Blocks,
): { drawn: number } | { written: number } | null {
  if (isDrawnHeight(entity.z)) return { drawn: entity.z };
  const written = entity.kind === "insert" ? writtenHeight(entity, blocks) : null;
  return written === null ? null : { written };
}

/** What a block says of its height: in a field of its own, in its only number with decimals, else in its drawing. */
export function writtenHeight({ attributes, name }: InsertEntity, blocks: Blocks): number | null {
  if (!attributes) {
    const texts = blockOf(blocks, name)?.entities ?? [];
    return firstNumber(texts.map((entity) => (entity.kind === "text" ? entity.text : "")));
  }
  const named = attributes.filter(({ tag }) => HEIGHT_TAG.test(tag));
  const exact = attributes.filter(({ text }) => /\d[.,]\d/.test(text));
  return firstNumber([...named, ...exact].map(({ text }) => text));
}

function firstNumber(texts: readonly string[]): number | null {
  for (const text of texts) {
    const value = numeric(text);
    if (value !== null && isHeight(value)) return value;
  }
  return null;
}
