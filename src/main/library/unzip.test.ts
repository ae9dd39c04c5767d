/*
 * Checks the reading of zip archives on ones that fflate builds in memory. Some are then spoilt by
 * writing over header fields at their byte offsets, and the same buffer is spoilt step by step, so
 * the order of the checks matters.
 */
import { strToU8, zipSync } from "fflate";
import { expect, it } from "vitest";
import { unzip } from "./unzip";

const FILES = {
  "a.txt": strToU8("aaaaaaaaaaaaaaaaaaaa"),
  "f/": new Uint8Array(),
  "f/β.txt": strToU8("β"),
  none: new Uint8Array(),
};

const textsIn = async (archive: Uint8Array) =>
  (await unzip(archive, () => true)).map(({ name, data }) => [name, Buffer.from(data).toString()]);

it("gives the files of an archive in its order, packed or not", async () => {
  const texts = [
    ["a.txt", "aaaaaaaaaaaaaaaaaaaa"],
    ["f/β.txt", "β"],
    ["none", ""],
  ];
  expect(await textsIn(zipSync(FILES))).toEqual(texts);
  expect(await textsIn(zipSync(FILES, { level: 0 }))).toEqual(texts);
  // The thousand bytes lie behind the end record, so the search for it has to walk backwards past
  // them.
  const commented = Buffer.concat([zipSync(FILES), Buffer.alloc(1000, "x")]);
  expect(await textsIn(commented)).toEqual(texts);
});

it("passes over what it can't read", async () => {
  const archive = Buffer.from(zipSync({ a: strToU8("1"), b: strToU8("2"), c: strToU8("3") }, { level: 0 }));
  // Without a comment the end record is the last 22 bytes; the directory's offset stands at its
  // byte 16, which is 6 from the end.
  const directory = archive.readUInt32LE(archive.length - 6);
  // Method 14 is neither stored (0) nor deflated (8), so `a` drops out.
  archive.writeUInt16LE(14, directory + 10);
  // The search starts at 1 to miss the header of `a` at 0; it is `b` that loses its signature.
  archive.writeUInt32LE(0, archive.indexOf("PK\x03\x04", 1));
  expect(await textsIn(archive)).toEqual([["c", "3"]]);
  // The directory ends early.
  archive.writeUInt32LE(0, archive.lastIndexOf("PK\x01\x02"));
  expect(await textsIn(archive)).toEqual([]);
  for (const other of [new Uint8Array(5), strToU8("<!doctype html><h1>Welcome to our WiFi</h1>")]) {
    await expect(unzip(other, () => true)).rejects.toThrow("not a zip file");
  }
});

it("unpacks only what is wanted, and no more than an archive can honestly hold", async () => {
  const archive = Buffer.from(zipSync({ "a.txt": new Uint8Array(1000), "b.txt": strToU8("b") }));
  const first = archive.readUInt32LE(archive.length - 6);
  expect(await unzip(archive, (name) => name === "b.txt")).toHaveLength(1);
  // It says that it is shorter than it is; then, that it is gigabytes.
  for (const [said, error] of [
    [10, /larger than/],
    [4_000_000_000, "too much"],
  ] as const) {
    archive.writeUInt32LE(said, first + 24);
    await expect(unzip(archive, () => true)).rejects.toThrow(error);
    // An unwanted entry is skipped before its size counts, so the lie about `a.txt` does no harm
    // here.
    expect(await unzip(archive, (name) => name === "b.txt")).toHaveLength(1);
  }
});
