import type { Engine } from "../../../shared/channels/records";

let chosen: Promise<Engine> | null = null;

/** What draws a 3D view that opens now. */
export function resolveEngine(): Promise<Engine> {
  chosen ??= choose().catch(() => "webgl");
  return chosen;
}

/** After the setting has changed: open views stay as they are, the next one asks again. */
export function forgetEngine(): void {
  chosen = null;
}

async function choose(): Promise<Engine> {
  const { engine } = await window.tirva.claude.getSettings();
  return engine === "webgpu" && (await webgpuAvailable()) ? "webgpu" : "webgl";
}

async function webgpuAvailable(): Promise<boolean> {
  const adapter = await navigator.gpu?.requestAdapter().catch(() => null);
  return Boolean(adapter);
}
