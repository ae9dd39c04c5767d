import { beforeEach, expect, it, vi } from "vitest";
import type { FolderFile, FolderRead } from "../../shared/channels/folder";
import { dxf } from "../../shared/dxf/fixtures/drawing";
import { drawnPlan } from "../../shared/reading/fixtures/drawnPlan";
import { setSheet, setUnit, useFolder } from "./folderImport";
import { loadDropped, loadPaths } from "./loadPaths";
import { splitByPieces } from "./splitByPieces";
import { failureLine } from "./tellReading";

const plan = (x: number, title: string) => drawnPlan(x, 0, [5, 4, 3], 8, title);

const cad = (name: string, entities: string[]): FolderFile => file(name, "cad", { text: dxf({ units: 6, entities }) });
const file = (rel: string, kind: FolderFile["kind"], content: Partial<FolderFile>): FolderFile => ({
  ...{ path: `/${rel}`, name: rel.replace(/.*\//, ""), rel, ext: rel.replace(/.*\./, ""), size: 1, kind },
  ...content,
});

const answers = new Map<string, Promise<FolderRead>>();
const read = async ([path]: string[]) => answers.get(path) as Promise<FolderRead>;
beforeEach(() => vi.stubGlobal("window", { tirva: { folder: { read } } }));

const open = (files: FolderFile[]) => {
  answers.set("house", Promise.resolve({ root: "/house", files, skipped: 0 }));
  return loadPaths(["house"]);
};
const sheets = () => useFolder.getState().items.map(({ sheet }) => sheet);

it("reads what can be read of a folder, and names the rest", async () => {
  await open([
    cad("σχέδια.dxf", [...plan(0, "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ"), ...plan(20, "ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ")]),
    file("χαλασμένο.dxf", "cad", { text: "0\nSECTI" }),
    file("α/Κάτοψη Β ορόφου.pdf", "pdf", { data: "AA" }),
    file("β/Κάτοψη Β ορόφου.pdf", "pdf", { data: "AA" }),
    file("οικόπεδο.jpg", "image", { dataUrl: "data:," }),
  ]);
  const { study, files } = useFolder.getState();
  expect(sheets().map(({ id, kind, storey, use }) => [id, kind, storey, use])).toEqual([
    ["s1", "plan", 0, true],
    ["s2", "plan", 1, true],
    ["doc:Κάτοψη Β ορόφου.pdf:p1", "plan", 2, false],
    ["doc:β/Κάτοψη Β ορόφου.pdf:p1", "plan", 2, false],
    ["doc:οικόπεδο.jpg", "other", null, false],
  ]);
  expect(files.every(({ text }) => text === undefined)).toBe(true);
  expect(study).toMatchObject({ building: { storeys: 2 } });
  expect(study?.missing.at(-1)).toMatch(/^Το αρχείο «χαλασμένο.dxf» δεν διαβάστηκε: δεν αναλύθηκε: /);
});

it("says of a drop without a drawing what was wrong with it", async () => {
  const read = async () => ({ root: "", files: dropped, skipped: 0 });
  vi.stubGlobal("window", { tirva: { folder: { read } } });
  let dropped = [file("κενό.dxf", "cad", { text: "" }), file("a.dxf", "cad", { text: "AutoCAD Binary DXF\r\n" })];
  await loadDropped({ paths: ["/κενό.dxf", "/a.dxf"] });
  expect(failureLine(useFolder.getState().files, false, 0)).toBe(
    "Το αρχείο «κενό.dxf» δεν αναλύθηκε: Το αρχείο δεν περιέχει σχέδιο DXF. " +
      "Το αρχείο «a.dxf» δεν αναλύθηκε: Το αρχείο είναι δυαδικό DXF: " +
      "αποθήκευσέ το από το CAD σου ως απλό DXF (ASCII) ή ως DWG.",
  );
  dropped = [];
  await loadDropped({ paths: [], folder: "Φωτογραφίες" });
  expect(useFolder.getState()).toMatchObject({ files: [], error: expect.stringMatching(/^Δεν βρέθηκαν αρχεία/) });
});

it("drops a reading that a newer one has overtaken", async () => {
  let answer: (read: FolderRead) => void = () => {};
  answers.set("slow", new Promise((resolve) => (answer = resolve)));
  const slow = loadPaths(["slow"]);
  const isShown = await open([cad("new.dxf", plan(0, "ΚΑΤΟΨΗ"))]);
  answer({ root: "", files: [cad("old.dxf", plan(0, "ΚΑΤΟΨΗ"))], skipped: 0 });
  expect([isShown, await slow]).toEqual([true, false]);
  expect(sheets().map((sheet) => sheet.file)).toEqual(["new.dxf"]);
});

it("settles the other sheets round the user's word, which outlives a split", async () => {
  await open([cad("a.dxf", [...plan(0, "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ"), ...plan(20, "ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ")])]);
  setSheet("s2", { storey: 0 });
  expect(sheets().map(({ use, note }) => [use, note])).toEqual([
    [false, "Δεύτερη κάτοψη για τον ίδιο όροφο (Ισόγειο): κρατήθηκε η «ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ»."],
    [true, undefined],
  ]);
  expect([await splitByPieces(), await splitByPieces()]).toEqual([1, 0]);
  expect(sheets().map(({ id, storey, source }) => [id, storey, source])).toEqual([
    ["g0_1", 0, "heuristic"],
    ["g0_2", 0, "user"],
  ]);
  setSheet("g0_2", { kind: "elevation" });
  expect(sheets()[1]).toMatchObject({ storey: null, use: true });
});

it("keeps the house beside a drawing that only the user takes for a plan", async () => {
  await open([cad("a.dxf", [...drawnPlan(0, 0, [5, 4, 3], 8), ...drawnPlan(20, 3.3, [2, 2], 3)])]);
  for (const kind of ["elevation", "plan"] as const) setSheet("s2", { kind });
  expect(sheets().map(({ use }) => use)).toEqual([true, true]);
});

it("takes the user's word on the unit of a drawing for its whole file", async () => {
  const storeys = [...plan(0, "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ"), ...plan(20, "ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ")];
  await open([cad("a.dxf", storeys), cad("b.dxf", plan(0, "ΚΑΤΟΨΗ ΥΠΟΓΕΙΟΥ"))]);
  const [{ sheet, toMeters }] = useFolder.getState().items;
  setUnit(sheet.id, "ft");
  const [{ sheet: resized, ...item }, upper, other] = useFolder.getState().items;
  expect([upper.toMeters, other.toMeters]).toEqual([0.3048, toMeters]);
  expect(item.toMeters).toBe(0.3048);
  expect(item.interpretation).toBeUndefined();
  expect(resized.sizeM?.[0]).toBeCloseTo(((sheet.sizeM?.[0] ?? 0) * 0.3048) / toMeters, 2);
});
