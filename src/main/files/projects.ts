import { readFile } from "node:fs/promises";
import type { TextPieces } from "../../shared/channels/textPieces";
import type { Project } from "../../shared/project/project";
import type { Shell } from "../shell/shell";
import { chooseSavePath, withEnding } from "./savePath";
import { writeAtomic } from "./writeAtomic";

const ENDING = ".tirva.json";
const VERSIONS = [1, 2, 3, 4, 5];

export async function saveProject(
  shell: Shell,
  project: Project | TextPieces,
  suggestedName: string,
): Promise<string | null> {
  const chosen = await chooseSavePath(shell, {
    title: "Αποθήκευση έργου",
    defaultName: `${suggestedName || "ergo"}${ENDING}`,
    filters: [{ name: "Έργο Tirva", extensions: ["tirva.json", "json"] }],
  });
  if (chosen === null) return null;
  const path = await withEnding(chosen, ENDING);
  await writeAtomic(path, projectText(project));
  return path;
}

/** The record as it was stored; null when cancelled. */
export async function openProject(shell: Shell): Promise<unknown> {
  const [path] = await shell.choosePaths({
    title: "Άνοιγμα έργου",
    what: "file",
    filters: [{ name: "Έργο Tirva", extensions: ["json"] }],
  });
  if (!path) return null;
  const record = parseProject(await readFile(path, "utf8"));
  const version = Number((record as { version?: unknown } | null)?.version);
  if (!VERSIONS.includes(version)) throw new Error("Μη υποστηριζόμενη έκδοση αρχείου έργου.");
  return record;
}

export const projectText = (project: Project | TextPieces): string | TextPieces =>
  isText(project) ? project : JSON.stringify(project);

const isText = (project: Project | TextPieces): project is TextPieces =>
  typeof project === "string" || Symbol.iterator in project || Symbol.asyncIterator in project;

export function parseProject(text: string): unknown {
  try {
    return JSON.parse(text.replace(/^\uFEFF/, ""));
  } catch {
    throw new Error("Το αρχείο έργου είναι κατεστραμμένο ή δεν είναι έργο της Tirva.");
  }
}
