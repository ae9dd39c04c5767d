import type { Engine, Preferences } from "../../shared/channels/records";
import { isRecord } from "../../shared/isRecord";
import { describeFileError } from "../errors/fileErrors";
import type { Shell } from "../shell/shell";
import { type Config, readConfig, updateConfig } from "./configFile";

const DEFAULT_MODEL = "claude-sonnet-5-5";
/** Keys of versions that called the AI services without an account. */
const LEGACY_SECRETS = ["openai", "googleMapsKey"];

type Patch = Record<string, string | null | undefined>;

/** Everything that outlives a run and isn't a project. Setters write the file, and throw when it can't be written. */
export interface Settings {
  getModels(): { model: string; interpretModel: string };
  setModels(model: string, interpretModel: string): void;
  getEngine(): Engine;
  setEngine(engine: Engine): void;
  getImagePrefs(): Preferences;
  /** As `setPrefs`. */
  setImagePrefs(patch: Patch): Preferences;
  getPrefs(): Preferences;
  /** An empty or absent value removes the key; answers the whole map. */
  setPrefs(patch: Patch): Preferences;
  getSecret(name: string): string | null;
  /** On a machine without a store for secrets they live until the application ends. */
  setSecret(name: string, value: string | null): Promise<void>;
  /** Several that belong together, in one write. */
  setSecrets(values: Patch): Promise<void>;
  /** Answers the names of what it removed. */
  purgeLegacyKeys(): string[];
}

/** Opens the saved secrets once, so that they can be read without waiting. */
export async function openSettings(folder: string, vault: Pick<Shell, "encrypt" | "decrypt">): Promise<Settings> {
  const update = (change: (config: Config) => void) => {
    try {
      updateConfig(folder, change);
    } catch (error) {
      throw new Error(describeFileError(error));
    }
  };
  const mapOf = (key: string) => textsOf(readConfig(folder)[key]);
  const patchMap = (key: string, patch: Patch): Preferences => {
    let map: Preferences = {};
    update((config) => {
      map = patched(textsOf(config[key]), patch);
      putMap(config, key, map);
    });
    return map;
  };

  const secrets = new Map<string, string>();
  const setSecrets = async (values: Patch): Promise<void> => {
    const texts = Object.entries(values).map(([name, value]) => [name, value?.trim() ?? ""] as const);
    const sealed: Preferences = {};
    for (const [name, text] of texts) {
      // Nothing to wait for when a secret is only removed: the caller's check and the removal stay one step.
      const bytes = text ? await vault.encrypt(text) : null;
      if (bytes) sealed[name] = Buffer.from(bytes).toString("base64");
    }
    const removed = Object.fromEntries(texts.map(([name]) => [name, null]));
    update((config) => {
      putMap(config, "secrets", patched(patched(textsOf(config.secrets), removed), sealed));
      putMap(config, "secretsPlain", patched(textsOf(config.secretsPlain), removed));
    });
    for (const [name, text] of texts) {
      if (text) secrets.set(name, text);
      else secrets.delete(name);
    }
  };

  const plain = mapOf("secretsPlain");
  for (const [name, text] of Object.entries(plain)) secrets.set(name, text);
  for (const [name, sealed] of Object.entries(mapOf("secrets"))) {
    const text = await vault.decrypt(Buffer.from(sealed, "base64")).catch(() => null);
    if (text !== null) secrets.set(name, text);
  }
  await sealPlainSecrets(plain, vault, setSecrets);

  return {
    getModels() {
      const { model, interpretModel } = readConfig(folder);
      return { model: textOr(model, DEFAULT_MODEL), interpretModel: textOr(interpretModel, DEFAULT_MODEL) };
    },
    setModels: (model, interpretModel) => update((config) => Object.assign(config, { model, interpretModel })),
    getEngine: () => (readConfig(folder).engine === "webgpu" ? "webgpu" : "webgl"),
    setEngine: (engine) => update((config) => Object.assign(config, { engine })),
    getImagePrefs: () => mapOf("image"),
    setImagePrefs: (patch) => patchMap("image", patch),
    getPrefs: () => mapOf("prefs"),
    setPrefs: (patch) => patchMap("prefs", patch),
    getSecret: (name) => secrets.get(name) ?? null,
    setSecret: (name, value) => setSecrets({ [name]: value }),
    setSecrets,
    purgeLegacyKeys() {
      const purged: string[] = [];
      update((config) => purged.push(...purge(config)));
      for (const name of purged) secrets.delete(name);
      return purged;
    },
  };
}

/** Earlier versions left secrets readable in the file. */
async function sealPlainSecrets(
  plain: Preferences,
  vault: Pick<Shell, "encrypt">,
  setSecrets: (values: Patch) => Promise<void>,
): Promise<void> {
  const [sample] = Object.values(plain);
  if (!sample) return;
  // Without a store they stay as they are. A failure must not stop the start: the next one tries again.
  try {
    if (await vault.encrypt(sample)) await setSecrets(plain);
  } catch {}
}

function purge(config: Config): string[] {
  const purged: string[] = [];
  if ("keyEnc" in config || "keyPlain" in config) {
    delete config.keyEnc;
    delete config.keyPlain;
    purged.push("anthropic");
  }
  for (const name of LEGACY_SECRETS) {
    const holders = [config.secrets, config.secretsPlain].filter(isRecord).filter((map) => Object.hasOwn(map, name));
    for (const map of holders) delete map[name];
    if (holders.length > 0) purged.push(name);
  }
  if (isRecord(config.prefs)) delete config.prefs.authMode;
  return purged;
}

const patched = (map: Preferences, patch: Patch): Preferences => {
  const result = new Map(Object.entries(map));
  for (const [key, value] of Object.entries(patch)) {
    if (value === undefined || value === null || value === "") result.delete(key);
    else result.set(key, value);
  }
  return Object.fromEntries(result);
};

function putMap(config: Config, key: string, map: Preferences): void {
  if (Object.keys(map).length > 0 || key in config) config[key] = map;
}

const textsOf = (value: unknown): Preferences => (isRecord(value) ? (value as Preferences) : {});

const textOr = (value: unknown, fallback: string): string => (typeof value === "string" && value ? value : fallback);
