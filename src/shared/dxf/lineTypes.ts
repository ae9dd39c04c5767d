import type { DxfEntity } from "./model";
import type { DxfRecords } from "./records";

/** Tells which lines of a drawing have gaps: by their own type, by that of their layer, or by that of an insertion. */
export class LineTypes {
  private readonly dashed = new Set<string>();
  /** By layer. */
  private readonly own = new Map<string, string>();

  /** Gaps are the negative ones among the lengths of a pattern. */
  readType(record: DxfRecords): void {
    if (record.numbers(49).some((length) => length < 0)) this.dashed.add(nameOf(record));
  }

  readLayer(layer: string, record: DxfRecords): void {
    this.own.set(layer, (record.name(6) ?? "").toUpperCase());
  }

  of(record: DxfRecords, layer: string, inBlock: boolean): DxfEntity["dashed"] {
    const type = record.has(6) ? (record.name(6) ?? "").trim().toUpperCase() : BY_LAYER;
    if (type === BY_BLOCK) return inBlock ? "by block" : undefined;
    return this.dashed.has(type === BY_LAYER ? (this.own.get(layer) ?? "") : type) || undefined;
  }
}

const BY_LAYER = "BYLAYER";
const BY_BLOCK = "BYBLOCK";

const nameOf = (record: DxfRecords) => (record.name(2) ?? "").toUpperCase();
