/*
 * Saves a project to a chosen file and opens one again as raw bytes. Saving takes either an
 * object, which becomes JSON here, or text that is ready, whole or in pieces, and passes on
 * unchanged. Opening parses nothing, so whether the content is a project is left to the caller.
 */
import type { TextPieces } from "../../shared/channels/textPieces";
import type { Project } from "../../shared/project/project";
import type { Shell } from "../shell/shell";
import { readPlain } from "./readPlain";
import { chooseSavePath, withEnding } from "./savePath";
import { writeAtomic } from "./writeAtomic";

const ENDING = ".tirva.json";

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
  // May differ from the chosen path: "a.json" becomes "a.tirva.json", or "a (2).tirva.json" if
  // that is taken.
  const path = await withEnding(chosen, ENDING);
  await writeAtomic(path, projectText(project), shell.userData);
  return path;
}

/** Null when cancelled. */
export async function openProject(shell: Shell): Promise<Blob | null> {
  const [path] = await shell.choosePaths({
    title: "Άνοιγμα έργου",
    what: "file",
    filters: [{ name: "Έργο Tirva", extensions: ["json"] }],
  });
  return path ? new Blob([await readPlain(path)]) : null;
}

export const projectText = (project: Project | TextPieces): string | TextPieces =>
  isText(project) ? project : JSON.stringify(project);

/**
 * The string test must come first, as "in" throws on a primitive.
 */
const isText = (project: Project | TextPieces): project is TextPieces =>
  typeof project === "string" || Symbol.iterator in project || Symbol.asyncIterator in project;
