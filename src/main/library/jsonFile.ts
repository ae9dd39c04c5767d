import { stat } from "node:fs/promises";
import { isRecord } from "../../shared/isRecord";
import { readPlain } from "../files/readPlain";

const known = new Map<string, { stamp: string; record: Record<string, unknown> }>();

/** Changes whenever the file does; null without one. */
export async function stampOf(path: string): Promise<string | null> {
  const entry = await stat(path).catch(() => null);
  return entry && `${entry.mtimeMs}:${entry.size}`;
}

/** The record in a file, parsed again only when the file has changed; null for what can't be read. */
export async function readRecord(path: string): Promise<Record<string, unknown> | null> {
  const stamp = await stampOf(path);
  if (stamp === null) return null;
  const last = known.get(path);
  if (last?.stamp === stamp) return last.record;
  try {
    const record: unknown = JSON.parse(await readPlain(path, "utf8"));
    if (!isRecord(record)) return null;
    known.set(path, { stamp, record });
    return record;
  } catch {
    return null;
  }
}
