import { access } from "node:fs/promises";
import { safeFileName } from "../../shared/text/safeFileName";
import type { SaveRequest, Shell } from "../shell/shell";

/** Null when cancelled. */
export const chooseSavePath = (shell: Shell, request: SaveRequest): Promise<string | null> =>
  shell.chooseSavePath({ ...request, defaultName: safeFileName(request.defaultName) });

/**
 * Some systems' dialogs add no ending, so they never asked whether the completed name may be replaced:
 * a file of that name stays, and the new one is numbered.
 */
export async function withEnding(path: string, ending: string): Promise<string> {
  if (path.toLowerCase().endsWith(ending)) return path;
  const extension = ending.slice(ending.lastIndexOf("."));
  const stem = path.toLowerCase().endsWith(extension) ? path.slice(0, -extension.length) : path;
  return unusedPath(stem, ending);
}

export async function unusedPath(stem: string, ending: string): Promise<string> {
  for (let number = 1; ; number++) {
    const completed = `${stem}${number > 1 ? ` (${number})` : ""}${ending}`;
    if (!(await exists(completed))) return completed;
  }
}

export const exists = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );
