import { readFileSync, writeFileSync } from "node:fs";
import { rename } from "node:fs/promises";
import { join } from "node:path";
import { expect, it, vi } from "vitest";
import { temporaryFolder } from "../fixtures/folder";
import { writeAtomic } from "./writeAtomic";

vi.mock("node:fs/promises", async (original) => {
  const fs = await original<typeof import("node:fs/promises")>();
  return { ...fs, rename: vi.fn(fs.rename) };
});

it("waits for a virus scanner that holds the file for a moment", async () => {
  const path = join(temporaryFolder(), "Οικία.tirva.json");
  writeFileSync(path, "old");
  const held = () => Promise.reject(Object.assign(new Error("held"), { code: "EBUSY" }));
  vi.mocked(rename).mockImplementationOnce(held).mockImplementationOnce(held);
  await writeAtomic(path, "new");
  expect(readFileSync(path, "utf8")).toBe("new");
});
