import { fileURLToPath } from "node:url";
import { defineConfig } from "vite";

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The host: Node modules that import their packages at run time. */
export default defineConfig({
  root: at("."),
  build: {
    ssr: true,
    target: "node20",
    outDir: at("out/host"),
    emptyOutDir: true,
    rollupOptions: { input: { index: at("src/main/index.ts"), dwgWorker: at("src/main/dwg/dwgWorker.ts") } },
  },
});
