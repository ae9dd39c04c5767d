import { parseProject } from "../../shared/project/parseProject";
import { readInWorker } from "../lib/readInWorker";

/** Bytes that are read within a blink; a larger project is read beside the page. */
const AT_ONCE = 1_000_000;

/** Of the user's own files. */
const VERSIONS = [1, 2, 3, 4, 5];

export async function readProjectFile(file: Blob): Promise<unknown> {
  const record = (await readProject(file)) as { version?: unknown } | null;
  if (!VERSIONS.includes(Number(record?.version))) throw new Error("Μη υποστηριζόμενη έκδοση αρχείου έργου.");
  return record;
}

/** The record as it was stored: migrate it before use. */
export async function readProject(stored: Blob): Promise<unknown> {
  if (stored.size <= AT_ONCE) return parseProject(await stored.text());
  const worker = new Worker(new URL("./projectWorker.ts", import.meta.url), { type: "module" });
  return (await readInWorker<{ project: unknown }>(worker, stored)).project;
}
