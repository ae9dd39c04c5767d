import type { Ring } from "../geometry/polygon";
import { type EntityContext, readEntity } from "./entities";
import { GroupScanner } from "./groups";
import { readHatchLoops } from "./hatch";
import type { DxfEntity } from "./model";
import { DxfRecords } from "./records";

/** Two lines of a DXF text: a code, which says what the value means, and the value as written. */
export interface GroupPair {
  code: number;
  value: string;
}

/** Every pair of the text; a pair whose code is no number is left out. */
export function tokenize(text: string): GroupPair[] {
  const scanner = new GroupScanner(text);
  const pairs: GroupPair[] = [];
  while (scanner.next()) pairs.push({ code: scanner.code, value: text.slice(scanner.start, scanner.end) });
  return pairs;
}

/**
 * Reads the entity that the pair at `i` names. `next` is the position of the pair that starts the next one, `more`
 * holds the further polylines of a multiline.
 */
export function parseEntity(
  pairs: readonly GroupPair[],
  i: number,
  context: EntityContext,
): { entity: DxfEntity | null; next: number; more?: DxfEntity[] } {
  let end = i + 1;
  while (end < pairs.length && (pairs[end].code !== 0 || BELONGS_TO_ENTITY.test(pairs[end].value))) end++;
  const record = recordOf(pairs.slice(i, end));
  const kept: DxfEntity[] = [];
  readEntity(record, context, kept);
  const [entity = null, ...more] = kept;
  const next = record.upcoming === "" ? end : i + record.pairsRead - 1;
  return more.length > 0 ? { entity, next, more } : { entity, next };
}

/** Records that an entity may take with it. */
const BELONGS_TO_ENTITY = /^\s*(vertex|attrib|seqend)\s*$/i;

/** The boundary rings of a hatch, from its own pairs. */
export const parseHatchLoops = (pairs: readonly GroupPair[]): Ring[] =>
  readHatchLoops(recordOf([{ code: 0, value: "HATCH" }, ...pairs]));

function recordOf(pairs: readonly GroupPair[]): DxfRecords {
  const records = new DxfRecords(pairs.map(({ code, value }) => `${code}\n${value}\n`).join(""));
  records.next();
  return records;
}
