import { mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, it } from "vitest";
import type { Project } from "../../shared/project/project";
import { temporaryFolder } from "../fixtures/folder";
import { fakeShell } from "../fixtures/shell";
import { fileHandlers } from "./fileHandlers";
import { writeAtomic } from "./writeAtomic";

const project = { version: 5, name: "Οικία: τελικό" } as Project;

describe("writeAtomic", () => {
  it("leaves the old file and no draft behind when a write fails", async () => {
    const folder = temporaryFolder({ "a.json/in the way": "" });
    await expect(writeAtomic(join(folder, "a.json"), "new")).rejects.toThrow("EISDIR");
    expect(readdirSync(folder)).toEqual(["a.json"]);
  });

  it("keeps the old file whole where the folder takes no draft beside it", async () => {
    // The draft's name would be too long.
    const name = `${"a".repeat(248)}.json`;
    const folder = temporaryFolder({ [name]: "old and long", "spare/kept": "" });
    const path = join(folder, name);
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
    await Promise.all(["first, and longer", "second", "third"].map((text) => writeAtomic(path, text)));
    expect(readFileSync(path, "utf8")).toBe("third");
  });

  it("splits no character between two pieces, and follows a link to the file", async () => {
    const folder = temporaryFolder({ "real.json": "old" });
    symlinkSync(join(folder, "real.json"), join(folder, "link.json"));
    const text = `a${"🏠".repeat(2_000_001)}`;
    await writeAtomic(join(folder, "link.json"), text);
    expect(readFileSync(join(folder, "real.json"), "utf8") === text).toBe(true);
  });
});

describe("projects", () => {
  it("are saved under a name that every system accepts, and open again", async () => {
    const folder = temporaryFolder();
    const { shell, asked } = fakeShell(join(folder, "σπίτι"), [join(folder, "σπίτι.tirva.json")]);
    const files = fileHandlers(shell);
    expect(await files["project:save"](project, project.name)).toBe(join(folder, "σπίτι.tirva.json"));
    expect(asked[0]).toMatchObject({ defaultName: "Οικία_ τελικό.tirva.json" });
    expect(await (await files["project:open"]())?.text()).toBe(JSON.stringify(project));
  });

  it("never replace a file that the dialog didn't ask about", async () => {
    const folder = temporaryFolder({ "a.tirva.json": "{}" });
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
    const folder = temporaryFolder({ "κάτοψη.dxf": "AC1032\0\0", "b.dxf": "AC1\n0\nEOF", "c.DWG": "" });
    const { "dxf:readPath": read } = fileHandlers(fakeShell().shell);
    await expect(read(join(folder, "κάτοψη.dxf"))).rejects.toThrow("DXF");
    await expect(read(join(folder, "c.DWG"))).rejects.toThrow("DXF");
    expect(await read(join(folder, "b.dxf"))).toMatchObject({ name: "b.dxf", text: "AC1\n0\nEOF" });
    await expect(read(join(folder, "σπίτι.IFC"))).rejects.toThrow("με το «Μοντέλο IFC / OBJ / GLB…».");
    await expect(read(join(folder, "gone.dxf"))).rejects.toThrow(/^Το αρχείο ή ο φάκελος δεν υπάρχει πια \(ENOENT/);
  });

  it.each([
    ["mtllib υλικά/a.mtl", "named"],
    ["# x\r\n  mtllib υλικά\\a.mtl\r\nv 0 0 0", "named"],
    ["mtllib ../secret.mtl", "beside"],
    ["mtllib \\\\server\\share\\secret.mtl", "beside"],
    ["mtllib missing.mtl", "same name"],
    ["v 0 0 0", "same name"],
  ])("take the materials of an OBJ from its own folder: %j", async (obj, mtl) => {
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

  it("export an OBJ with its materials under one name", async () => {
    const folder = temporaryFolder();
    const files = fileHandlers(fakeShell(join(folder, "σπίτι $&")).shell);
    const path = await files["project:exportObj"]("# 1\nmtllib model.mtl\nv 0 0 0", "newmtl a", "Α/Β.obj");
    expect(readFileSync(path!, "utf8")).toBe("# 1\nmtllib σπίτι $&.mtl\nv 0 0 0");
    expect(readFileSync(join(folder, "σπίτι $&.mtl"), "utf8")).toBe("newmtl a");
  });

  it.each(["a.obj.tmp", "a.mtl.tmp"])(
    "keep an old OBJ with its old materials when there is no room for %s",
    async (draft) => {
      const folder = temporaryFolder({ "a.obj": "old", "a.mtl": "old" });
      mkdirSync(join(folder, draft));
      const files = fileHandlers(fakeShell(join(folder, "a.obj")).shell);
      await expect(files["project:exportObj"]("new", "new", "a.obj")).rejects.toThrow("EISDIR");
      expect(["a.obj", "a.mtl"].map((name) => readFileSync(join(folder, name), "utf8"))).toEqual(["old", "old"]);
    },
  );
});

it("tells a failed export in one sentence and keeps the old file", async () => {
  const folder = temporaryFolder({ "a.csv": "old" });
  mkdirSync(join(folder, "a.csv.tmp"));
  writeFileSync(join(folder, "a.csv.tmp", "x"), "");
  const files = fileHandlers(fakeShell(join(folder, "a.csv"), join(folder, "gone", "a.png")).shell);
  await expect(files["project:exportText"]("new", "a.csv")).rejects.toThrow("EISDIR");
  expect(readFileSync(join(folder, "a.csv"), "utf8")).toBe("old");
  await expect(files["project:exportBinary"]("AAEC", "a.png")).rejects.toThrow("δεν υπάρχει πια");
});
