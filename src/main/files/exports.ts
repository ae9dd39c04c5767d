import { basename } from "node:path";
import type { FileFilter } from "../../shared/channels/records";
import type { Shell } from "../shell/shell";
import { chooseSavePath, exists, unusedPath, withEnding } from "./savePath";
import { writeAtomic } from "./writeAtomic";

/** Null when cancelled. */
export async function exportFile(
  shell: Shell,
  content: string | Uint8Array,
  defaultName: string,
  filters?: FileFilter[],
): Promise<string | null> {
  const path = await chooseSavePath(shell, { title: "Εξαγωγή", defaultName, filters });
  if (path !== null) await writeAtomic(path, content, shell.userData);
  return path;
}

/** Both files take the name that the user gives the model. */
export async function exportObj(shell: Shell, obj: string, mtl: string, defaultName: string): Promise<string | null> {
  const chosen = await chooseSavePath(shell, {
    title: "Εξαγωγή OBJ",
    defaultName,
    filters: [{ name: "Wavefront OBJ", extensions: ["obj"] }],
  });
  if (chosen === null) return null;
  const path = await withEnding(chosen, ".obj");
  const stem = path.slice(0, -".obj".length);
  // The dialog asked only whether the model may be replaced.
  const materials = (await exists(path)) ? `${stem}.mtl` : await unusedPath(stem, ".mtl");
  const model = obj.replace(/^mtllib .*$/m, () => `mtllib ${basename(materials)}`);
  // Neither is replaced unless both can be.
  await writeAtomic(path, model, shell.userData, () => writeAtomic(materials, mtl, shell.userData));
  return path;
}
