/*
 * Drives the file handlers and the atomic write against real temporary folders, with a fake shell
 * in place of the dialogs. The shell gives its prepared answers in order: a string for a save
 * dialog, a list for an open one, and none counts as cancelled. A fixture key with a slash makes a
 * folder, which several tests use to block the path that is to be written.
 */
import { execFileSync } from "node:child_process";
import { chmodSync, readdirSync, readFileSync, statSync, symlinkSync, utimesSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, it, vi } from "vitest";
import type { Project } from "../../shared/project/project";
import { temporaryFolder } from "../fixtures/folder";
import { fakeShell } from "../fixtures/shell";
import { fileHandlers } from "./fileHandlers";
import { writeAtomic } from "./writeAtomic";

/**
 * The colon is there for the test of safe file names.
 */
const project = { version: 5, name: "Οικία: τελικό" } as Project;

describe("writeAtomic", () => {
  it("leaves the old file and no draft behind when a write fails", async () => {
    // The target is a folder, so the draft is filled without trouble and only the rename fails.
    // The draft must then be removed.
    const folder = temporaryFolder({ "a.json/in the way": "" });
    await expect(writeAtomic(join(folder, "a.json"), "new")).rejects.toThrow("EISDIR");
    expect(readdirSync(folder)).toEqual(["a.json"]);
  });

  it("keeps the old file whole where the folder takes no draft beside it", async () => {
    // The draft's name would be too long.
    const name = `${"a".repeat(248)}.json`;
    // The name has 253 characters and still fits; a dot, eight hex digits and ".tmp" make 266,
    // which is refused with ENAMETOOLONG. That leads to the way through the spare folder.
    const folder = temporaryFolder({ [name]: "old and long", "spare/kept": "" });
    const path = join(folder, name);
    // Fails after its first piece, when a direct write would already have damaged the old file.
    const cut = function* () {
      yield "half";
      throw new Error("cut");
    };
    await expect(writeAtomic(path, cut(), join(folder, "spare"))).rejects.toThrow("cut");
    expect(readFileSync(path, "utf8")).toBe("old and long");
    expect(await writeAtomic(path, "new", join(folder, "spare"))).toBe(3);
    expect(readFileSync(path, "utf8")).toBe("new");
    expect(readdirSync(join(folder, "spare"))).toEqual(["kept"]);
  });

  it("ends with the last of several writes at once", async () => {
    const path = join(temporaryFolder(), "a.json");
    // All three are queued under the same path before the first ends, so they run in the order of
    // the list.
    await Promise.all(["first, and longer", "second", "third"].map((text) => writeAtomic(path, text)));
    expect(readFileSync(path, "utf8")).toBe("third");
  });

  it("takes a draft that is nobody else's", async () => {
    const folder = temporaryFolder({ "letters.txt": "private", "a.json": "old" });
    // A draft with this plain name would be written through the link into the private text.
    symlinkSync(join(folder, "letters.txt"), join(folder, "a.json.tmp"));
    // Another application, which saves the same file of a shared folder.
    vi.resetModules();
    // The fresh copy of the module has its own map of turns, so the two writes don't wait for each
    // other, just as in two processes.
    const { writeAtomic: writeThere } = await import("./writeAtomic");
    // Each text takes three pieces of at most 4,000,000 characters, which gives the writes time to
    // overlap.
    const texts = ["a", "b"].map((letter) => letter.repeat(9_000_000));
    await Promise.all([writeAtomic(join(folder, "a.json"), texts[0]), writeThere(join(folder, "a.json"), texts[1])]);
    // Either writer may win, but a mixture of both would match neither text.
    expect(texts.includes(readFileSync(join(folder, "a.json"), "utf8"))).toBe(true);
    expect(readFileSync(join(folder, "letters.txt"), "utf8")).toBe("private");
  });

  // Windows doesn't keep these permission bits.
  it.skipIf(process.platform === "win32")("keeps a private file private", async () => {
    const path = join(temporaryFolder({ "a.json": "old" }), "a.json");
    chmodSync(path, 0o600);
    await writeAtomic(path, "new");
    expect(statSync(path).mode & 0o777).toBe(0o600);
  });

  it("removes what a crash left of the same file, and no draft that is being written", async () => {
    const [left, fresh, other] = ["a.json.0123abcd.tmp", "a.json.89abcdef.tmp", "b.json.0123abcd.tmp"];
    const folder = temporaryFolder({ [left]: "", [fresh]: "", [other]: "" });
    // Dated 1970, both are far past the ten minutes after which a draft counts as left. The one of
    // b.json must stay all the same, as its name starts differently.
    for (const name of [left, other]) utimesSync(join(folder, name), 0, 0);
    await writeAtomic(join(folder, "a.json"), "new");
    expect(readdirSync(folder)).toEqual(["a.json", fresh, other]);
  });

  it("splits no character between two pieces, and follows a link to the file", async () => {
    const folder = temporaryFolder({ "real.json": "old" });
    symlinkSync(join(folder, "real.json"), join(folder, "link.json"));
    // Each house is two UTF-16 units, and the "a" shifts them by one. The cut at 4,000,000 would
    // therefore fall inside a house, so the first piece takes one unit more.
    const text = `a${"🏠".repeat(2_000_001)}`;
    await writeAtomic(join(folder, "link.json"), text);
    // Compared outside the matcher, so a failure doesn't print millions of characters. Without
    // following the link, the rename would replace the link and leave "old" here.
    expect(readFileSync(join(folder, "real.json"), "utf8") === text).toBe(true);
  });
});

describe("projects", () => {
  it("are saved under a name that every system accepts, and open again", async () => {
    const folder = temporaryFolder();
    const { shell, asked } = fakeShell(join(folder, "σπίτι"), [join(folder, "σπίτι.tirva.json")]);
    const files = fileHandlers(shell);
    expect(await files["project:save"](project, project.name)).toBe(join(folder, "σπίτι.tirva.json"));
    // The suggested name is cleaned before the dialog sees it: the colon becomes an underscore.
    expect(asked[0]).toMatchObject({ defaultName: "Οικία_ τελικό.tirva.json" });
    expect(await (await files["project:open"]())?.text()).toBe(JSON.stringify(project));
  });

  it("never replace a file that the dialog didn't ask about", async () => {
    const folder = temporaryFolder({ "a.tirva.json": "{}" });
    // The first answer lacks the ending, so the completed name was never confirmed and gets a
    // number. The second is the full name, which the dialog has asked about, so that file is
    // replaced.
    const { shell } = fakeShell(join(folder, "a"), join(folder, "a.tirva.json"));
    const files = fileHandlers(shell);
    expect(await files["project:save"]('{"version":5}', "")).toBe(join(folder, "a (2).tirva.json"));
    expect(readFileSync(join(folder, "a.tirva.json"), "utf8")).toBe("{}");
    await files["project:save"]('{"version":5}', "");
    expect(readFileSync(join(folder, "a.tirva.json"), "utf8")).toBe('{"version":5}');
  });

  it("answer null for a cancelled dialog", async () => {
    const files = fileHandlers(fakeShell().shell);
    expect(await files["project:open"]()).toBeNull();
    expect(await files["project:save"](project, "a")).toBeNull();
    expect(await files["dxf:open"]()).toBeNull();
  });
});

describe("drawings and models", () => {
  it("know a DWG by its bytes, and say what to do", async () => {
    // One DWG is known only by its bytes, the empty one only by its name. The middle file starts
    // with "AC1" but has no three digits after it.
    const folder = temporaryFolder({ "κάτοψη.dxf": "AC1032\0\0", "b.dxf": "AC1\n0\nEOF", "c.DWG": "" });
    const { "dxf:readPath": read } = fileHandlers(fakeShell().shell);
    // Read as plain text, this file would resolve; the rejection shows that it went to the
    // converter.
    await expect(read(join(folder, "κάτοψη.dxf"))).rejects.toThrow("DXF");
    await expect(read(join(folder, "c.DWG"))).rejects.toThrow("DXF");
    expect(await read(join(folder, "b.dxf"))).toMatchObject({ name: "b.dxf", text: "AC1\n0\nEOF" });
    // No such file exists here: the ending alone brings the advice.
    await expect(read(join(folder, "σπίτι.IFC"))).rejects.toThrow("με το «Μοντέλο IFC / OBJ / GLB…».");
    await expect(read(join(folder, "gone.dxf"))).rejects.toThrow(/^Το αρχείο ή ο φάκελος δεν υπάρχει πια \(ENOENT/);
  });

  // Backslashes count as slashes. A path that leads out of the folder is cut to its last name and
  // sought beside the OBJ; a missing or unnamed library falls back to a.mtl.
  it.each([
    ["mtllib υλικά/a.mtl", "named"],
    ["# x\r\n  mtllib υλικά\\a.mtl\r\nv 0 0 0", "named"],
    ["mtllib ../secret.mtl", "beside"],
    ["mtllib \\\\server\\share\\secret.mtl", "beside"],
    ["mtllib missing.mtl", "same name"],
    ["v 0 0 0", "same name"],
  ])("take the materials of an OBJ from its own folder: %j", async (obj, mtl) => {
    // Each library's text says where it lies, so the result shows which one was read.
    const folder = temporaryFolder({
      "secret.mtl": "outside",
      "m/a.OBJ": obj,
      "m/a.mtl": "same name",
      "m/secret.mtl": "beside",
      "m/υλικά/a.mtl": "named",
    });
    const files = fileHandlers(fakeShell([join(folder, "m/a.OBJ")]).shell);
    const opened = await files["model:open"]();
    expect(opened).toMatchObject({ name: "a.OBJ", ext: "obj", mtl });
    expect(await opened?.content.text()).toBe(obj);
  });

  it("read an OBJ and its materials in the encoding of Greek Windows", async () => {
    // Moves Greek letters to their Windows-1253 bytes, such as "Α" from 0x391 to 0xC1, and leaves
    // ASCII alone.
    const greek = (text: string) =>
      Uint8Array.from(text, (letter) => letter.charCodeAt(0) - (letter < "Α" ? 0 : 0x2d0));
    // The library's own name is Greek, so it is found only if the OBJ's bytes are decoded rightly.
    const files = { "m.obj": greek("mtllib Σπιτι.mtl\nusemtl Τζαμι"), "Σπιτι.mtl": greek("newmtl Τζαμι") };
    const folder = temporaryFolder(files);
    const opened = await fileHandlers(fakeShell([join(folder, "m.obj")]).shell)["model:open"]();
    expect(opened?.mtl).toBe("newmtl Τζαμι");
  });

  it("export an OBJ with its materials under one name", async () => {
    const folder = temporaryFolder();
    // In a replacement string "$&" would insert the matched line; here it must stay as typed.
    const files = fileHandlers(fakeShell(join(folder, "σπίτι $&")).shell);
    const path = await files["project:exportObj"]("# 1\nmtllib model.mtl\nv 0 0 0", "newmtl a", "Α/Β.obj");
    expect(readFileSync(path!, "utf8")).toBe("# 1\nmtllib σπίτι $&.mtl\nv 0 0 0");
    expect(readFileSync(join(folder, "σπίτι $&.mtl"), "utf8")).toBe("newmtl a");
  });

  it("keep an old OBJ whose materials can't be written", async () => {
    // The OBJ exists, so a.mtl is the target for the materials, and it is a folder. They are
    // written before the model's draft is renamed, so the failure comes in time.
    const folder = temporaryFolder({ "a.obj": "old", "a.mtl/in the way": "" });
    const files = fileHandlers(fakeShell(join(folder, "a.obj")).shell);
    await expect(files["project:exportObj"]("new", "new", "a.obj")).rejects.toThrow("EISDIR");
    expect(readFileSync(join(folder, "a.obj"), "utf8")).toBe("old");
  });

  it("export a new OBJ beside the materials of another one", async () => {
    // The dialog asked about a.obj alone, so the materials take the next free name and the OBJ's
    // mtllib line follows.
    const folder = temporaryFolder({ "a.mtl": "another's" });
    const files = fileHandlers(fakeShell(join(folder, "a.obj")).shell);
    await files["project:exportObj"]("mtllib model.mtl", "newmtl a", "a.obj");
    expect(readFileSync(join(folder, "a.mtl"), "utf8")).toBe("another's");
    expect(readFileSync(join(folder, "a.obj"), "utf8")).toBe("mtllib a (2).mtl");
    expect(readFileSync(join(folder, "a (2).mtl"), "utf8")).toBe("newmtl a");
  });

  it.skipIf(process.platform === "win32")("refuse a pipe, which would never end", async () => {
    const folder = temporaryFolder({ "a.obj": "v 0 0 0" });
    // Nobody writes to these pipes, so an ordinary open for reading would wait forever.
    for (const name of ["a.dxf", "a.mtl"]) execFileSync("mkfifo", [join(folder, name)]);
    const files = fileHandlers(fakeShell([join(folder, "a.obj")]).shell);
    await expect(files["dxf:readPath"](join(folder, "a.dxf"))).rejects.toThrow(
      "Δεν είναι αρχείο που διαβάζεται: a.dxf",
    );
    // A library that can't be read costs the model only its materials.
    expect(await files["model:open"]()).not.toHaveProperty("mtl");
  });
});

it("tells a failed export in one sentence", async () => {
  const folder = temporaryFolder({ "a.csv/in the way": "" });
  // The second path lies in a folder that doesn't exist, so its draft can't be opened and ENOENT
  // is told.
  const files = fileHandlers(fakeShell(join(folder, "a.csv"), join(folder, "gone", "a.png")).shell);
  await expect(files["project:exportText"]("new", "a.csv")).rejects.toThrow("EISDIR");
  await expect(files["project:exportBinary"]("AAEC", "a.png")).rejects.toThrow("δεν υπάρχει πια");
});
