import { expect, it } from "vitest";
import { dxf, text } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import type { SheetFeatures } from "../sheets/sheetFeatures";
import type { FolderItem } from "./records";
import { settle } from "./settle";

/** A plan without a title that numbers its rooms. */
function plan(id: string, rooms: readonly number[], entities: number): FolderItem {
  const texts = rooms.flatMap((room, i) => [
    text(`ROOM ${room % 100}`, `${5 * i} 1`, "0", 0.2),
    text(`${room}`, `${5 * i} 0.7`, "0", 0.2),
  ]);
  const known = { kind: "plan", storey: null, use: true, confidence: 0.6, source: "heuristic" } as const;
  return {
    sheet: { ...known, id, file: id, title: id, origin: "cad", facing: null, entities },
    fileIndex: 0,
    dxf: parseDxf(dxf({ entities: texts })),
    toMeters: 1,
  };
}

it("tells storeys by their room numbers, and leaves out what shows one of them again", () => {
  const sheets = [plan("ground, older", [101, 102], 30), plan("upper", [201, 202, 203], 90)];
  const settled = settle([...sheets, plan("ground", [101, 102, 103], 80)]);
  const inUse = settled.filter(({ sheet }) => sheet.use);
  expect(inUse.map(({ sheet }) => [sheet.title, sheet.storey])).toEqual([
    ["upper", 1],
    ["ground", 0],
  ]);
  expect(settled[0].sheet.note).toContain("«ground»");
  // Settled round the user's word, the others keep their order.
  const user = settled.map((item) =>
    item.sheet.title === "upper" ? { ...item, sheet: { ...item.sheet, storey: 0, source: "user" as const } } : item,
  );
  expect(settle(user).map(({ sheet }) => sheet.use && sheet.storey)).toEqual([false, 0, 1]);
  // What was left out and the user wants all the same is one storey more.
  const [older, ...others] = settled;
  const wanted = { ...older, sheet: { ...older.sheet, use: true, storey: null, source: "user" as const } };
  expect(settle([wanted, ...others]).map(({ sheet }) => sheet.use && sheet.storey)).toEqual([2, 1, 0]);
});

it("keeps of one storey the proposed plan, and stacks no existing one on it", () => {
  const titled = (title: string, entities: number): FolderItem => {
    const item = plan(title, [], entities);
    return { ...item, why: "τίτλος", sheet: { ...item.sheet, title } };
  };
  const used = (...items: FolderItem[]) =>
    settle(items)
      .filter(({ sheet }) => sheet.use)
      .map(({ sheet }) => [sheet.title, sheet.storey]);
  expect(used(titled("EXISTING FLOOR PLAN", 90), titled("PROPOSED FLOOR PLAN", 80))).toEqual([
    ["PROPOSED FLOOR PLAN", 0],
  ]);
  const storeys = ["Ισόγειο (υφιστάμενο)", "Ισόγειο (προτεινόμενο)"].map((title, i) => titled(title, 900 - 800 * i));
  for (const { sheet } of storeys) sheet.storey = 0;
  expect(used(...storeys)).toEqual([["Ισόγειο (προτεινόμενο)", 0]]);
});

it("keeps of one storey the plan that shows its doors, and no other storey beside it", () => {
  const titled = (titles: string[], doorArcs: number): FolderItem => {
    const item = plan(titles[0], [], 300);
    return { ...item, features: { doorArcs, titles } as SheetFeatures, sheet: { ...item.sheet, storey: 0 } };
  };
  const both = titled(["GROUND FLOOR", "FIRST FLOOR"], 20);
  const settled = settle([titled(["GROUND FLOOR"], 0), titled(["GROUND FLOOR 200 SQM"], 9), both]);
  expect(settled.map(({ sheet }) => sheet.use)).toEqual([false, true, false]);
});
