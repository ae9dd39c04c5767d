import { defineConfig } from "vitest/config";
import type { Reporter } from "vitest/node";

/** One plain line that a script can read, after the report for people. */
const closingLine: Reporter = {
  onTestRunEnd(modules) {
    let passed = 0;
    let failed = 0;
    for (const module of modules) {
      if (module.state() === "failed" && module.errors().length > 0) failed++;
      for (const test of module.children.allTests()) {
        if (test.result().state === "passed") passed++;
        if (test.result().state === "failed") failed++;
      }
    }
    console.log(`\n${passed} passed, ${failed} failed`);
  },
};

export default defineConfig({
  test: {
    reporters: ["default", closingLine],
    projects: [
      { test: { name: "unit", include: ["src/**/*.test.{ts,tsx}"], environment: "node", testTimeout: 30_000 } },
      {
        test: {
          name: "e2e",
          include: ["e2e/**/*.test.ts"],
          environment: "node",
          fileParallelism: false,
          // After the unit tests: the window wants the processor for itself.
          sequence: { groupOrder: 1 },
          // A busy machine without a graphics card takes minutes for its first 3D view.
          testTimeout: 300_000,
          hookTimeout: 300_000,
        },
      },
    ],
  },
});
