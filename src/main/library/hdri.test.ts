import { mkdirSync, truncateSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { temporaryFolder } from "../fixtures/folder";
import { fakeShell } from "../fixtures/shell";
import { hdriHandlers } from "./hdriHandlers";

it("reads the chosen sky, and finds it again by its path", async () => {
  const path = join(temporaryFolder({ "Δύση.HDR": "sky" }), "Δύση.HDR");
  const skies = hdriHandlers(fakeShell([path], null).shell);
  const sky = { path, name: "Δύση.HDR", data: "c2t5" };
  expect(await skies["hdri:open"]()).toEqual(sky);
  expect(await skies["hdri:read"](path)).toEqual(sky);
  expect(await skies["hdri:open"]()).toBeNull();
});

it("reads nothing but skies of this machine", async () => {
  const folder = temporaryFolder({ "key.txt": "secret", "huge.hdr": "" });
  mkdirSync(join(folder, "folder.hdr"));
  truncateSync(join(folder, "huge.hdr"), 500_000_000);
  const read = hdriHandlers(fakeShell().shell)["hdri:read"];
  expect(await read(join(folder, "gone.hdr"))).toBeNull();
  expect(await read(join(folder, "folder.hdr"))).toBeNull();
  await expect(read(join(folder, "key.txt"))).rejects.toThrow("Δεν είναι εικόνα ουρανού");
  await expect(read(join(folder, "huge.hdr"))).rejects.toThrow("πολύ μεγάλη");
  for (const path of ["//server/share/sky.hdr", "\\\\server\\share\\sky.hdr", "sky.hdr", "/skies/com1.a.hdr"]) {
    await expect(read(path)).rejects.toThrow("μόνο από δίσκους του υπολογιστή");
  }
});
