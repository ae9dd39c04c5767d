/*
 * Runs conversions on temporary folders, with a small Node script in the place of the external
 * converter. Each test passes the script's behaviour as source text to converterThat and gets back
 * the path of a drawing and preferences whose odaPath leads to the script. One group drives
 * convertWithOda directly, to pin down what the converter is given and how its output, its ending
 * and its report are judged. The other drives convertDwgToDxf, mostly with a reader of its own in
 * the third argument, to see when the converter takes over and what the note then says.
 */
import { chmodSync, existsSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, it } from "vitest";
import { DwgUnsupportedError, readDwgNative } from "../../shared/dwg/index";
import { temporaryFolder } from "../fixtures/folder";
import { convertDwgToDxf } from "./convertDwgToDxf";
import { convertWithOda, findOdaConverter } from "./odaConverter";

/** A drawing, and a program in the converter's place whose `work` finds `target` and, in `args`, the other arguments. */
function converterThat(work: string, drawing = "σχέδιο.dwg") {
  // The "#!" line runs the script under the same Node as the tests, and getBuiltinModule reaches
  // node:fs without an import or a require. slice(2) drops the paths of Node and of the script,
  // which leaves just the arguments that convertIn passes.
  const folder = temporaryFolder({
    [drawing]: "AC1014 bytes",
    converter: `#!${process.execPath}
      const { readdirSync, readFileSync, writeFileSync } = process.getBuiltinModule("node:fs");
      const [source, target, ...args] = process.argv.slice(2);
      const write = (name, text) => writeFileSync(target + "/" + name, text);
      ${work}`,
  });
  const odaPath = join(folder, "converter");
  // The script is started as a program of its own, which takes the execute bit.
  chmodSync(odaPath, 0o755);
  return { path: join(folder, drawing), preferences: { odaPath } };
}

describe("convertWithOda", () => {
  // An ASCII name that ends in .dwg, in either case, stays as it is; another ending is replaced; a
  // Greek name gives way to a number. The name of the result still comes from the original path.
  it.each([
    ["plan 1.DWG", "plan 1.DWG", "plan 1.dxf"],
    ["plan.dxf", "plan.dwg", "plan.dxf"],
    ["κάτοψη.dwg", expect.stringMatching(/^drawing_\d+\.dwg$/), "κάτοψη.dxf"],
  ])("gives the converter %s alone, under a name that it knows", async (drawing, copy, name) => {
    // The script writes what it was given as its "DXF", so the test can read it back from the
    // converted text. The ending .DXF also shows that upper case is found.
    const { path, preferences } = converterThat(
      `const [copy] = readdirSync(source);
       write("a.DXF", JSON.stringify([source, copy, readFileSync(source + "/" + copy, "utf8"), ...args]));`,
      drawing,
    );
    const converted = await convertWithOda(path, preferences);
    expect(converted).toMatchObject({ path, name });
    // The source folder has a random name, so it is split off and checked just for being gone
    // afterwards.
    const [source, ...given] = JSON.parse(converted.text);
    expect(given).toEqual([copy, "AC1014 bytes", "ACAD2018", "DXF", "0", "1", copy]);
    expect(existsSync(source)).toBe(false);
  });

  it("takes a whole drawing from a converter that ends badly, but no part of one", async () => {
    // Exit code 3 counts as a failure, but the text ends with the pair 0 and EOF, so it is
    // accepted.
    const whole = converterThat(`write("a.dxf", "  0\\r\\nEOF\\r\\n"); process.exit(3);`);
    expect((await convertWithOda(whole.path, whole.preferences)).text).toContain("EOF");
    // Here the script kills itself after a text without EOF, so the file is dropped and stderr
    // supplies the reason.
    const part = converterThat(
      `write("a.dxf", "  0\\r\\nSECTION\\r\\n"); console.error("disk full"); process.kill(process.pid);`,
    );
    await expect(convertWithOda(part.path, part.preferences)).rejects.toThrow(
      "Ο ODA File Converter απέτυχε: disk full",
    );
  });

  it("passes on what the converter says of a drawing that it can't read", async () => {
    // The script ends well but leaves no DXF, so the report is quoted, its 400 characters cut to
    // 300. Comparing with an Error checks the whole message, hence the exact length.
    const { path, preferences } = converterThat(`write("a.dwg.err", "x".repeat(400));`);
    await expect(convertWithOda(path, preferences)).rejects.toThrow(
      new Error(`Ο ODA File Converter δεν παρήγαγε DXF για το σχέδιο.dwg. ${"x".repeat(300)}`),
    );
  });

  it("says when the converter isn't a program", async () => {
    const { path, preferences } = converterThat("");
    // The file still exists, so findOdaConverter returns it, and the failure comes when it is
    // started.
    chmodSync(preferences.odaPath, 0o644);
    await expect(convertWithOda(path, preferences)).rejects.toThrow(
      `Ο ODA File Converter δεν εκτελείται (${preferences.odaPath}).`,
    );
  });
});

it("finds the converter inside an application bundle", () => {
  const folder = temporaryFolder({ "ODA.app/Contents/MacOS/ODAFileConverter": "" });
  const program = join(folder, "ODA.app/Contents/MacOS/ODAFileConverter");
  // The bundle may be given with a closing slash; the path of the program itself passes unchanged.
  expect(findOdaConverter({ odaPath: join(folder, "ODA.app/") })).toBe(program);
  expect(findOdaConverter({ odaPath: program })).toBe(program);
});

describe("convertDwgToDxf", () => {
  const writeDxf = `write("a.dxf", "0\\nEOF\\n");`;
  // Reads in the test's own thread; being async, it turns a throw into a rejection, as the
  // worker's reader does.
  const readHere = async (bytes: Uint8Array) => readDwgNative(bytes);

  it("reads the drawing itself and tells how", async () => {
    // The file may be empty because the reader given below ignores its bytes.
    const path = join(temporaryFolder({ "a.DWG": "" }), "a.DWG");
    const result = { text: "0\nEOF\n", summary: "DWG AutoCAD 2018.", warnings: ["Ένα.", "Δύο."] };
    const reading = convertDwgToDxf(path, {}, async () => result as ReturnType<typeof readDwgNative>);
    expect(await reading).toEqual({
      path,
      name: "a.dxf",
      text: "0\nEOF\n",
      note: "a.DWG: DWG AutoCAD 2018. Ένα. Δύο.",
    });
  });

  // The drawing's bytes begin with AC1014, which the native reader refuses in the first row. A
  // DwgUnsupportedError gives its message alone, another error gets a prefix, and with "oda"
  // chosen no reading is tried, so the note has no brackets.
  it.each([
    ["can't", {}, readHere, " (DWG R14 (AC1014): χωρίς εγγενή ανάγνωση.)"],
    ["fails to", {}, () => Promise.reject(new Error("boom")), " (Εγγενής ανάγνωση DWG: boom)"],
    ["refuses to", {}, () => Promise.reject(new DwgUnsupportedError("όχι")), " (όχι)"],
    ["isn't asked to", { dwgReader: "oda" }, readHere, ""],
  ])("leaves to the converter what the application %s read", async (_, chosen, readNative, reason) => {
    const { path, preferences } = converterThat(writeDxf);
    const { note } = await convertDwgToDxf(path, { ...preferences, ...chosen }, readNative);
    expect(note).toBe(`σχέδιο.dwg: ODA File Converter${reason}.`);
  });

  it("doesn't blame a missing converter for a missing file", async () => {
    // The drawing is read before a converter is looked for, and outside the try, so the file
    // system's own error comes through.
    await expect(convertDwgToDxf(join(temporaryFolder(), "gone.dwg"), {})).rejects.toThrow(/^ENOENT/);
  });
});
