import { dist } from "../geometry/vector";
import type { DxfEntity } from "./model";
import type { DxfRecords } from "./records";

/** Tells which lines of a drawing have gaps: by their own type, by that of their layer, or by that of an insertion. */
export class LineTypes {
  /** $LTSCALE: of all patterns. */
  scale = 1;
  /** The lengths of the patterns with gaps, in drawing units. */
  private readonly patterns = new Map<string, number>();
  /** By layer. */
  private readonly own = new Map<string, string>();

  /** Gaps are the negative ones among the lengths of a pattern. */
  readType(record: DxfRecords): void {
    const lengths = record.numbers(49);
    if (!lengths.some((length) => length < 0)) return;
    this.patterns.set(
      nameOf(record),
      lengths.reduce((sum, length) => sum + Math.abs(length), 0),
    );
  }

  readLayer(layer: string, record: DxfRecords): void {
    this.own.set(layer, (record.name(6) ?? "").toUpperCase());
  }

  /** The length of an entity's pattern, in drawing units, where it has gaps; 0 for a full line. */
  patternOf(record: DxfRecords, layer: string, inBlock: boolean): number | "by block" {
    const type = record.has(6) ? (record.name(6) ?? "").trim().toUpperCase() : BY_LAYER;
    if (type === BY_BLOCK) return inBlock ? "by block" : 0;
    const length = this.patterns.get(type === BY_LAYER ? (this.own.get(layer) ?? "") : type) ?? 0;
    return length && length * this.scale * record.number(48, 1);
  }
}

/** A line that is shorter than its pattern is drawn in full. */
export const showsPattern = (entity: DxfEntity, length: number): boolean =>
  entity.kind !== "line" || dist(entity.a, entity.b) >= length;

const BY_LAYER = "BYLAYER";
const BY_BLOCK = "BYBLOCK";

const nameOf = (record: DxfRecords) => (record.name(2) ?? "").toUpperCase();
