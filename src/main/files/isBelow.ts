import { isAbsolute, relative, sep } from "node:path";

/** Whether a path leads into a folder; both are whole and without links. */
export function isBelow(folder: string, path: string): boolean {
  const steps = relative(folder, path);
  return steps !== "" && !isAbsolute(steps) && steps.split(sep)[0] !== "..";
}
