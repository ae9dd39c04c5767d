import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The page. The host serves it from one folder, so every address in it is relative. */
export default defineConfig({
  root: at("src/renderer"),
  base: "./",
  // Files that the set-up fetched: the denoiser's weights.
  publicDir: at(".cache/public"),
  plugins: [react()],
  build: { outDir: at("out/page"), emptyOutDir: true, target: "es2023", chunkSizeWarningLimit: 4000 },
  worker: { format: "es" },
});
