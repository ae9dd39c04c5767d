import { fileURLToPath } from "node:url";
import { defineConfig } from "vite";

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** What each shell runs in the page before the page's own code; `--mode preload` builds Electron's preload script. */
export default defineConfig(({ mode }) => ({
  root: at("."),
  build: {
    target: "es2023",
    outDir: at("out/bridge"),
    emptyOutDir: mode !== "preload",
    modulePreload: false,
    rolldownOptions:
      mode === "preload"
        ? {
            input: at("src/bridge/electron/preload.ts"),
            external: ["electron"],
            output: { format: "cjs", entryFileNames: "[name].cjs" },
          }
        : {
            input: [at("src/bridge/chromium/chromium.ts"), at("src/bridge/electron/electron.ts")],
            output: { entryFileNames: "[name].js" },
          },
  },
}));
