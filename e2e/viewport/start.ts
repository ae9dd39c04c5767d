import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build, preview } from "vite";
import { type App, startAsNewcomer } from "../app";

/** The real application around a page that shows one 3D view and nothing else, built like its own. */
export async function startViewport(): Promise<App> {
  const outDir = mkdtempSync(join(tmpdir(), "tirva-viewport-"));
  const page = { configFile: "vite.config.ts", root: "e2e/viewport", logLevel: "error", build: { outDir } } as const;
  await build(page);
  const server = await preview({ ...page, preview: { host: "127.0.0.1", port: 0 } });
  // This page has no dialogs that open by themselves.
  const app = await startAsNewcomer({ TIRVA_PAGE_ADDRESS: server.resolvedUrls!.local[0] });
  await app.page.waitForFunction(() => "view3d" in window);
  const { stop } = app;
  return Object.assign(app, {
    async stop() {
      await stop();
      await server.close();
      rmSync(outDir, { recursive: true, force: true });
    },
  });
}
