/*
 * Tests how a sky is chosen and how it is found again by a saved path. The first two go through
 * the handlers of an opened library, the last calls `readHdri` directly. A sky that isn't there
 * gives null, while a path that mustn't be read rejects.
 */
import { mkdirSync, truncateSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { temporaryFolder } from "../fixtures/folder";
import { libraryIn } from "./fixtures/openLibrary";
import { readHdri } from "./hdri";

it("reads the chosen sky, and finds it again by its path", async () => {
  const path = join(temporaryFolder({ "Δύση.HDR": "sky" }), "Δύση.HDR");
  const { handlers } = await libraryIn({}, [path], null);
  // `data` is the content in base64: the three bytes of "sky" make these four characters.
  const sky = { path, name: "Δύση.HDR", data: "c2t5" };
  expect(await handlers["hdri:open"]()).toEqual(sky);
  expect(await handlers["hdri:read"](path)).toEqual(sky);
  expect(await handlers["hdri:open"]()).toBeNull();
});

it("finds a sky of the library wherever the library lay when the project was saved", async () => {
  const { handlers } = await libraryIn({
    "library/index.json": JSON.stringify({ hdris: [{ id: "dusk", file: "dusk.hdr", preview: "" }] }),
    "library/hdri/dusk.hdr": "sky",
  });
  // Three spellings of an old place: a POSIX path, a Windows drive with backslashes and a network
  // share.
  for (const path of ["/media/old/library/hdri/dusk.hdr", "D:\\library\\hdri\\dusk.hdr", "//office/hdri/dusk.hdr"]) {
    expect(await handlers["hdri:read"](path)).toMatchObject({ name: "dusk.hdr", data: "c2t5" });
  }
  expect(await handlers["hdri:read"]("/media/old/library/hdri/dawn.hdr")).toBeNull();
});

it("reads nothing but skies of this machine, and those of the user's library", async () => {
  const folder = temporaryFolder({ "key.txt": "secret", "huge.hdr": "" });
  mkdirSync(join(folder, "folder.hdr"));
  // Gives the empty file a length of 500,000,000 bytes without writing them.
  truncateSync(join(folder, "huge.hdr"), 500_000_000);
  // The second argument tells which network paths belong to the user's library, here those on
  // `//office/`. That is why a missing file there gives null, where `//server/` below rejects.
  const read = (path: string) => readHdri(path, (one) => one.startsWith("//office/"));
  expect(await read(join(folder, "gone.hdr"))).toBeNull();
  expect(await read(join(folder, "folder.hdr"))).toBeNull();
  expect(await read("//office/library/hdri/gone.hdr")).toBeNull();
  await expect(read(join(folder, "key.txt"))).rejects.toThrow("Δεν είναι εικόνα ουρανού");
  await expect(read(join(folder, "huge.hdr"))).rejects.toThrow("πολύ μεγάλη");
  // A share in both spellings, a device path, a relative path, and a name that Windows keeps for a
  // device whatever its extension.
  const strange = [
    "//server/share/sky.hdr",
    "\\\\server\\share\\sky.hdr",
    "\\\\.\\sky.hdr",
    "sky.hdr",
    "/skies/com1.a.hdr",
  ];
  for (const path of strange) await expect(read(path)).rejects.toThrow("μόνο από δίσκους του υπολογιστή");
});
