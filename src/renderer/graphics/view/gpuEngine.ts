import type { Engine } from "../../../shared/channels/records";

let chosen: Promise<Engine> | null = null;

/** What draws the 3D views. A changed setting holds from the next start of the application. */
export function resolveEngine(): Promise<Engine> {
  chosen ??= choose().catch(() => "webgl");
  return chosen;
}

async function choose(): Promise<Engine> {
  const { engine } = await window.tirva.claude.getSettings();
  return engine === "webgpu" && (await webgpuAvailable()) ? "webgpu" : "webgl";
}

async function webgpuAvailable(): Promise<boolean> {
  const adapter = await navigator.gpu?.requestAdapter().catch(() => null);
  return Boolean(adapter);
}
