import {
  existsSync,
  fsyncSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { openSettings } from "./settings";

vi.mock("node:fs", async (original) => {
  const fs = await original<typeof import("node:fs")>();
  return { ...fs, fsyncSync: vi.fn(fs.fsyncSync) };
});

/** Stands for the system's store: reversible, and never the text itself. */
const vault = {
  encrypt: async (text: string) => Buffer.from(`sealed:${text}`).reverse(),
  decrypt: async (bytes: Uint8Array) => Buffer.from(bytes).reverse().toString().slice("sealed:".length),
};
const noVault = { encrypt: async () => null, decrypt: async () => null };

let folder: string;
const path = () => join(folder, "tirva-config.json");
const stored = () => JSON.parse(readFileSync(path(), "utf8"));
const put = (config: unknown) => writeFileSync(path(), typeof config === "string" ? config : JSON.stringify(config));

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "tirva-settings-"));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

describe("settings", () => {
  it("starts with defaults and makes its folder on the first change", async () => {
    folder = join(folder, "new", "user data");
    const settings = await openSettings(folder, vault);
    expect(settings.getModels()).toEqual({ model: "claude-sonnet-5-5", interpretModel: "claude-sonnet-5-5" });
    expect(settings.getEngine()).toBe("webgl");
    expect(settings.setPrefs({ officeName: "Γραφείο Ω" })).toEqual({ officeName: "Γραφείο Ω" });
    expect((await openSettings(folder, vault)).getPrefs()).toEqual({ officeName: "Γραφείο Ω" });
  });

  it("removes a preference with an empty value and keeps the others, whatever their names", async () => {
    const settings = await openSettings(folder, vault);
    settings.setPrefs({ odaPath: "/opt/x", onboarding: "off", constructor: "1" });
    expect(settings.setPrefs({ odaPath: "", onboarding: undefined })).toEqual({ constructor: "1" });
    expect(settings.getPrefs()).toEqual({ constructor: "1" });
  });

  it("reads only the exact value as WebGPU, and an empty model as the default", async () => {
    put({ engine: "WebGPU", model: "", interpretModel: "claude-opus-5-5", ofALaterVersion: 1 });
    const settings = await openSettings(folder, vault);
    expect(settings.getEngine()).toBe("webgl");
    expect(settings.getModels()).toEqual({ model: "claude-sonnet-5-5", interpretModel: "claude-opus-5-5" });
    settings.setEngine("webgpu");
    expect(settings.getEngine()).toBe("webgpu");
    expect(stored().ofALaterVersion).toBe(1);
  });
});

describe("the settings file", () => {
  it("keeps a damaged file beside the new one", async () => {
    put('{"prefs": {"termsVersion": "20');
    const settings = await openSettings(folder, vault);
    expect(settings.getPrefs()).toEqual({});
    expect(existsSync(`${path()}.bad`)).toBe(false);
    settings.setPrefs({ a: "1" });
    expect(readFileSync(`${path()}.bad`, "utf8")).toBe('{"prefs": {"termsVersion": "20');
    expect(stored()).toEqual({ prefs: { a: "1" } });
  });

  it("is never written over while it can't be read", async () => {
    mkdirSync(path());
    const settings = await openSettings(folder, vault);
    expect(settings.getPrefs()).toEqual({});
    expect(() => settings.setPrefs({ a: "1" })).toThrow("EISDIR");
    expect(statSync(path()).isDirectory()).toBe(true);
  });

  it("stays whole when a write fails", async () => {
    put({ prefs: { a: "1" } });
    const settings = await openSettings(folder, vault);
    vi.mocked(fsyncSync).mockImplementationOnce(() => {
      throw new Error("EIO");
    });
    expect(() => settings.setPrefs({ a: "2" })).toThrow("EIO");
    expect(stored()).toEqual({ prefs: { a: "1" } });
    expect(readdirSync(folder)).toHaveLength(1);
  });
});

describe("secrets", () => {
  it("are kept sealed and read back after a restart", async () => {
    const settings = await openSettings(folder, vault);
    await settings.setSecret("trelvixToken", "  t-123\n");
    expect(settings.getSecret("trelvixToken")).toBe("t-123");
    expect(readFileSync(path(), "utf8")).not.toContain("t-123");
    const next = await openSettings(folder, vault);
    expect(next.getSecret("trelvixToken")).toBe("t-123");
    await next.setSecret("trelvixToken", null);
    expect(next.getSecret("trelvixToken")).toBeNull();
    expect((await openSettings(folder, vault)).getSecret("trelvixToken")).toBeNull();
  });

  it("live for one run, and can be ended in it, on a machine without a store", async () => {
    const settings = await openSettings(folder, noVault);
    await settings.setSecret("trelvixToken", "t-123");
    expect(settings.getSecret("trelvixToken")).toBe("t-123");
    expect(existsSync(path())).toBe(false);
    await settings.setSecret("trelvixToken", "");
    expect(settings.getSecret("trelvixToken")).toBeNull();
  });

  it("of an earlier version are read, and sealed as soon as the machine can", async () => {
    put({ secretsPlain: { trelvixToken: "old" } });
    expect((await openSettings(folder, noVault)).getSecret("trelvixToken")).toBe("old");
    expect(stored().secretsPlain).toEqual({ trelvixToken: "old" });
    expect((await openSettings(folder, vault)).getSecret("trelvixToken")).toBe("old");
    expect(stored().secretsPlain).toEqual({});
    expect((await openSettings(folder, vault)).getSecret("trelvixToken")).toBe("old");
  });
});

describe("purgeLegacyKeys", () => {
  it("removes the keys of versions before the account service, and names them", async () => {
    put({
      keyPlain: "sk",
      secrets: { openai: "AAAA", trelvixToken: (await vault.encrypt("t")).toString("base64") },
      secretsPlain: { googleMapsKey: "g" },
      prefs: { authMode: "key", odaPath: "x" },
    });
    const settings = await openSettings(folder, vault);
    expect(settings.purgeLegacyKeys()).toEqual(["anthropic", "openai", "googleMapsKey"]);
    expect(readFileSync(path(), "utf8")).not.toMatch(/keyPlain|openai|googleMapsKey|authMode/);
    expect(settings.getPrefs()).toEqual({ odaPath: "x" });
    expect(settings.getSecret("trelvixToken")).toBe("t");
  });

  it("doesn't touch a file without them", async () => {
    put('{ "prefs":{"a":"1"} }');
    const settings = await openSettings(folder, vault);
    expect(settings.purgeLegacyKeys()).toEqual([]);
    expect(readFileSync(path(), "utf8")).toBe('{ "prefs":{"a":"1"} }');
  });
});
