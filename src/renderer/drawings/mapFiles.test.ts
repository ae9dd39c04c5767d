import { beforeEach, expect, it, vi } from "vitest";
import type { MappedDrawing, MapSheetsRequest } from "../../shared/ai/planReading";
import type { ClaudeSettings } from "../../shared/channels/records";
import { dxf } from "../../shared/dxf/fixtures/drawing";
import { drawnPlan } from "../../shared/reading/fixtures/drawnPlan";
import { useAccount } from "../account/account";
import "../plan2d/fixtures/canvas";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { setSheet, useFolder } from "./folderImport";
import { loadFiles } from "./loadPaths";
import { mapCadFiles } from "./mapFiles";

vi.stubGlobal("requestAnimationFrame", (work: () => void) => setTimeout(work));
const mapSheets = vi.fn<(request: MapSheetsRequest) => Promise<unknown>>();

/** Three plans side by side. */
const SHEET = dxf({
  units: 6,
  entities: [
    ...drawnPlan(0, 0, [5, 4], 6, "ΠΡΩΤΟ"),
    ...drawnPlan(30, 0, [5, 4], 6, "ΔΕΥΤΕΡΟ"),
    ...drawnPlan(60, 0, [3, 3], 4),
  ],
});
const read = (...names: string[]) =>
  loadFiles(async () => ({
    root: "/",
    skipped: 0,
    files: names.map((name) => {
      return { path: `/${name}`, name, rel: name, ext: "dxf", size: 1, kind: "cad" as const, text: SHEET };
    }),
  }));

const drawing = (pieces: number[], more: Partial<MappedDrawing> = {}): MappedDrawing => ({
  ...{ pieces, kind: "plan", storey: 0, title: `Σχέδιο ${pieces}`, facing: null, use: true, confidence: 0.9 },
  ...more,
});
const answer = (...drawings: MappedDrawing[]) => ({ drawings, ignored: [3], notes: "", model: "m" });
const titles = () => useFolder.getState().items.map(({ sheet }) => `${sheet.id} ${sheet.title}`);

beforeEach(() => {
  open();
  vi.stubGlobal("window", { tirva: { claude: { mapSheets } } });
  useAccount.setState({ settings: { hasKey: true, interpretModel: "mock" } as ClaudeSettings });
  mapSheets.mockReset();
});

it("lays out a file as the assistant sees it, each drawing in a unit of its own", async () => {
  await read("a.dxf");
  mapSheets.mockResolvedValue(
    answer(drawing([1]), drawing([2], { kind: "elevation", facing: "N", metersPerUnit: 0.5 })),
  );
  await mapCadFiles();
  const [{ pieces, unitGuess }] = mapSheets.mock.calls[0];
  expect([pieces.map(({ n }) => n), unitGuess]).toEqual([[1, 2, 3], "m (×1 → m, from header)"]);
  expect(pieces[0].texts).toEqual(["ΔΩΜΑΤΙΟ 1", "ΔΩΜΑΤΙΟ 2", "ΠΡΩΤΟ"]);
  const { items, fileNotes, status, study } = useFolder.getState();
  expect(items.map(({ sheet, toMeters }) => [sheet.id, sheet.kind, sheet.storey, toMeters])).toEqual([
    ["m0_1", "plan", 0, 1],
    ["m0_2", "elevation", null, 0.5],
  ]);
  expect(fileNotes[0]).toEqual([
    "Ανάγνωση με Claude: 2 σχέδια, 1 κομμάτι εκτός (πλαίσιο, πινακίδα, πίνακες, υπόμνημα).",
  ]);
  expect([status, study?.sheets.length]).toEqual(["ready", 2]);
});

it("keeps the user's own words, and the other files, where one fails", async () => {
  await read("a.dxf", "b.dxf");
  const before = useFolder.getState().items;
  setSheet(before[0].sheet.id, { storey: 2 });
  mapSheets.mockRejectedValueOnce(new Error("όχι")).mockResolvedValueOnce(answer(drawing([1, 2])));
  await mapCadFiles();
  const { items, error } = useFolder.getState();
  expect(error).toBe("Ο χωρισμός με το Claude δεν έγινε: «a.dxf»: όχι");
  expect(titles().at(-1)).toBe("m1_1 Σχέδιο 1,2");
  expect(items[0].sheet).toMatchObject({ storey: 2, source: "user" });
});

it("keeps what the user said of a drawing that it gives another title", async () => {
  await read("a.dxf");
  const [{ sheet }] = useFolder.getState().items;
  setSheet(sheet.id, { kind: "plan", title: "Υπόγειο" });
  mapSheets.mockResolvedValue(answer(drawing([2]), drawing([1], { kind: "other", storey: null })));
  await mapCadFiles();
  const { items } = useFolder.getState();
  expect(items.map(({ sheet }) => [sheet.title, sheet.kind, sheet.source])).toEqual([
    ["Σχέδιο 2", "plan", "claude"],
    ["Υπόγειο", "plan", "user"],
  ]);
});

it("asks about no further file once it is stopped, and keeps what it has paid for", async () => {
  await read("a.dxf", "b.dxf");
  mapSheets.mockImplementation(async () => {
    store().ui.stop?.();
    return answer(drawing([1]));
  });
  await mapCadFiles();
  expect(mapSheets).toHaveBeenCalledOnce();
  expect(titles()[0]).toBe("m0_1 Σχέδιο 1");
});

it("leaves files alone that were dropped meanwhile", async () => {
  await read("a.dxf");
  mapSheets.mockImplementation(async () => {
    await read("b.dxf");
    return answer(drawing([1]));
  });
  await mapCadFiles();
  expect(titles().every((title) => title.startsWith("s"))).toBe(true);
  expect(useFolder.getState()).toMatchObject({ status: "ready", files: [{ name: "b.dxf" }] });
});
