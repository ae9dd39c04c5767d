/*
 * Checks how the engine for a new view is chosen. The steps share the module's state, so their
 * order counts: the host can only be asked before the first `wantEngine`.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import { resolveEngine, wantEngine } from "./gpuEngine";

it("follows the settings with each view that opens, and asks nobody once they are known", async () => {
  // Refuses to answer, which must lead to WebGL.
  const getSettings = vi.fn(async () => Promise.reject(new Error("no answer")));
  vi.stubGlobal("window", { tirva: { claude: { getSettings } } });
  vi.stubGlobal("navigator", { gpu: { requestAdapter: async () => ({}) } });
  onTestFinished(() => void vi.unstubAllGlobals());

  expect(await resolveEngine()).toBe("webgl");
  wantEngine("webgpu");
  expect(await resolveEngine()).toBe("webgpu");
  wantEngine("webgl");
  expect(await resolveEngine()).toBe("webgl");
  expect(getSettings).toHaveBeenCalledOnce();
});
