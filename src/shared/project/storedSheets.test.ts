import { expect, it } from "vitest";
import { assembleSheet } from "../plan3d/assembleSheet";
import { sheetOf } from "../plan3d/fixtures/sheetOf";
import { migrateProject } from "./migrateProject";

it("opens what is left of damaged sheets", () => {
  const { id, src } = sheetOf();
  const damaged = { id, src, toMeters: -1, mode: "claude", labels: 7, cands: [null], notes: "", userOpenings: [] };
  const { plan3d } = migrateProject({ plan3d: { wallHeight: 1.1, sheets: [null, { id: "p0" }, damaged] } });
  expect(plan3d?.sheets).toEqual([sheetOf({ title: "", file: "", storey: null })]);
  expect(plan3d?.sheets.map((sheet) => assembleSheet(sheet).walls.length)).not.toEqual([0]);
});

it("holds each drawing once", () => {
  const sheet = sheetOf();
  const { floor } = assembleSheet(sheet);
  const stored = JSON.parse(JSON.stringify({ floors: [floor], plan3d: { wallHeight: 1.1, sheets: [sheet] } }));
  const { floors, plan3d } = migrateProject(stored);
  expect(floors[0].dxf).toBe(plan3d?.sheets[0].src);
});
