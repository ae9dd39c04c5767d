import type { Engine } from "../../../shared/channels/records";

let wanted: Engine | null = null;
let available: Promise<boolean> | null = null;

/** What the settings say. Open views stay as they are, the next one follows. */
export function wantEngine(engine: Engine): void {
  wanted = engine;
}

/** What draws a 3D view that opens now. The host is only asked where nobody has told the choice yet. */
export async function resolveEngine(): Promise<Engine> {
  const engine = wanted ?? (await askHost());
  return engine === "webgpu" && (await webgpuAvailable()) ? "webgpu" : "webgl";
}

const askHost = (): Promise<Engine> =>
  window.tirva.claude.getSettings().then(
    ({ engine }) => engine,
    () => "webgl",
  );

function webgpuAvailable(): Promise<boolean> {
  available ??= findAdapter();
  return available;
}

async function findAdapter(): Promise<boolean> {
  const adapter = await navigator.gpu?.requestAdapter().catch(() => null);
  return Boolean(adapter);
}
