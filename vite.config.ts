import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The page. It is served by the host, or opened from disk, so every address in it is relative. */
export default defineConfig({
  root: at("src/renderer"),
  base: "./",
  plugins: [react()],
  build: { outDir: at("out/page"), emptyOutDir: true, target: "es2023", chunkSizeWarningLimit: 4000 },
  worker: { format: "es" },
});
