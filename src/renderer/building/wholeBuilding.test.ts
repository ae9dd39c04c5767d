import { beforeEach, expect, it, vi } from "vitest";
import { parseDxf } from "../../shared/dxf/parse";
import type { FolderItem } from "../../shared/reading/study/records";
import { createPlan3D } from "../plan3d/createPlan3D";
import { addWall, showSheet } from "../plan3d/sheetActions";
import { open, planOf } from "../store/fixtures/opened";
import { store } from "../store/store";
import { asWholeBuilding } from "./wholeBuilding";

vi.stubGlobal("requestAnimationFrame", (work: () => void) => setTimeout(work));

const item = (storey: number, text: string): FolderItem =>
  ({
    sheet: { id: `${text.length}`, title: "Κάτοψη", file: "a.dxf", storey, kind: "plan", use: true },
    dxf: parseDxf(text),
    toMeters: 1,
  }) as FolderItem;

beforeEach(() => open());

it("tells of the building that a 3D plan shows cut, with all its floors", async () => {
  await createPlan3D([item(0, planOf()), item(1, planOf("ΓΡΑΦΕΙΟ", "ΛΟΥΤΡΟ", 40, 0))], "Σπίτι");
  store().addAnnotation(0, [2, 2], "κάτω");
  showSheet("p2");
  store().addAnnotation(0, [42, 2], "πάνω");
  expect(store().project.bim?.walls.every(({ height }) => height < 1.2)).toBe(true);

  const { bim, annotations } = await asWholeBuilding(store().project);
  expect(bim?.storeys.map(({ name, elevation }) => `${name} ${elevation}`)).toEqual(["Ισόγειο 0", "1ος όροφος 3"]);
  expect(bim?.spaces.map(({ storey, name }) => `${storey} ${name}`).sort()).toEqual([
    "0 ΚΟΥΖΙΝΑ",
    "0 ΣΑΛΟΝΙ",
    "1 ΓΡΑΦΕΙΟ",
    "1 ΛΟΥΤΡΟ",
  ]);
  expect(bim?.openings.map(({ height }) => height)).toEqual([1.3, 1.3]);
  // The upper plan was drawn beside the lower one.
  expect(bim?.bbox.maxX).toBeLessThan(9);
  expect(annotations.map(({ text, storey, room }) => `${text} ${storey} ${room}`)).toEqual([
    "κάτω 0 ΣΑΛΟΝΙ",
    "πάνω 1 ΓΡΑΦΕΙΟ",
  ]);
});

it("puts two plans of one storey beside each other, and calls a single one by its storey", async () => {
  await createPlan3D([item(1, planOf()), item(1, planOf("ΓΡΑΦΕΙΟ", "ΛΟΥΤΡΟ"))], "Σπίτι");
  const names = async () => (await asWholeBuilding(store().project)).bim?.spaces.map(({ name }) => name).sort();
  expect(await names()).toEqual(["ΓΡΑΦΕΙΟ", "ΚΟΥΖΙΝΑ", "ΛΟΥΤΡΟ", "ΣΑΛΟΝΙ"]);
  // A wall that was drawn into one of them.
  addWall("p2", [3, 0.2], [3, 4], 0.1);
  expect(await names()).toEqual(["ΓΡΑΦΕΙΟ", "ΚΟΥΖΙΝΑ", "ΛΟΥΤΡΟ", "ΣΑΛΟΝΙ", "Χώρος 1"]);
  const { bim } = await asWholeBuilding(store().project);
  expect(bim?.storeys.map(({ name }) => name)).toEqual(["1ος όροφος"]);
  expect(bim?.bbox.maxX).toBeGreaterThan(16);
});
