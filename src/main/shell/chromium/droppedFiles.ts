import { createWriteStream, rmSync } from "node:fs";
import { mkdir, mkdtemp } from "node:fs/promises";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import type { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";

/** A browser hides where a dropped file lies, so the application works on a copy until it ends. */
export function droppedFiles() {
  let folder: Promise<string> | null = null;
  return {
    /** Files of one drop lie together, as they did before. */
    async keep(name: string, drop: string, body: Readable): Promise<string> {
      folder ??= mkdtemp(join(tmpdir(), "tirva-dropped-"));
      const together = join(await folder, basename(drop));
      await mkdir(together, { recursive: true });
      const path = join(together, basename(name));
      await pipeline(body, createWriteStream(path));
      return path;
    },
    async clear() {
      if (folder) rmSync(await folder, { recursive: true, force: true });
    },
  };
}
