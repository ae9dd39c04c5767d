import { mkdirSync, readFileSync, renameSync } from "node:fs";
import { join } from "node:path";
import { isRecord } from "../../shared/isRecord";
import { writeAtomicSync } from "../files/writeAtomicSync";

/** The settings file as it stands on disk; keys of other versions are kept. */
export type Config = Record<string, unknown>;

export const configPath = (folder: string): string => join(folder, "tirva-config.json");

/** A missing or unreadable file is an empty record. */
export function readConfig(folder: string): Config {
  try {
    return parseConfig(readFileSync(configPath(folder), "utf8")) ?? {};
  } catch {
    return {};
  }
}

/**
 * Reads, changes and writes in one step that nothing can come between. A file that can't be read now is never
 * written over: it holds the login and the acceptance of the terms.
 */
export function updateConfig(folder: string, change: (config: Config) => void): void {
  const path = configPath(folder);
  const text = textOf(path);
  const stored = text === null ? {} : parseConfig(text);
  const config = stored ?? {};
  const before = JSON.stringify(config);
  change(config);
  if (JSON.stringify(config) === before) return;

  mkdirSync(folder, { recursive: true });
  if (stored === null) renameSync(path, `${path}.bad`);
  writeAtomicSync(path, JSON.stringify(config, null, 2));
}

/** Null when there is no such file. */
function textOf(path: string): string | null {
  try {
    return readFileSync(path, "utf8");
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return null;
    throw error;
  }
}

function parseConfig(text: string): Config | null {
  try {
    const config: unknown = JSON.parse(text.replace(/^\uFEFF/, ""));
    return isRecord(config) ? config : null;
  } catch {
    return null;
  }
}
