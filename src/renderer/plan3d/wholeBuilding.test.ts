import { expect, it } from "vitest";
import { defaultParams } from "../../shared/bim/params";
import { parseDxf } from "../../shared/dxf/parse";
import { sheetOf } from "../../shared/plan3d/fixtures/sheetOf";
import { readRoles } from "../../shared/project/readRoles";
import type { FolderItem, FolderStudy } from "../../shared/reading/study/records";
import { defaultSceneSetup } from "../../shared/scene/defaultSetup";
import { house } from "../../shared/scene/fixtures/house";
import { open, planOf } from "../store/fixtures/opened";
import { store } from "../store/store";
import { makeBuildingOfPlan, makeWholeBuilding } from "./wholeBuilding";

const plan = (storey: number): FolderItem => {
  const dxf = parseDxf(planOf());
  const sheet = { id: `s${storey}`, title: `${storey}`, file: "a.dxf", storey, kind: "plan", use: true, confidence: 1 };
  return { sheet, fileIndex: storey + 2, dxf, toMeters: 1, interpretation: readRoles(dxf) } as FolderItem;
};

it("stacks the plans under a roof, each storey as high as the drawings say", () => {
  open();
  const building = {
    evidence: [],
    storeyHeights: [3.4, 3.1],
    basementHeights: [2.6, 2.9],
    roof: { type: "gable" as const, pitchDeg: 30 },
  };
  const study = {
    sheets: [],
    building,
    conflicts: [],
    missing: [],
    questions: [],
    notes: "",
  } as unknown as FolderStudy;
  makeWholeBuilding([plan(0), plan(1), plan(-1), plan(-2)], study, "Σπίτι");
  const { project, rebuildBim, ui } = store();
  expect([project.name, ui.stage, project.params?.basements]).toEqual(["Σπίτι", "interpret", 2]);
  const storeys = rebuildBim()?.storeys.map(({ elevation, height }) => [elevation, height]);
  expect(storeys).toEqual([
    [-5.5, 2.9],
    [-2.6, 2.6],
    [0, 3.4],
    [3.4, 3.1],
  ]);
  expect(store().project.bim?.roof).toMatchObject({ pitchDeg: 30 });
});

it("takes the furniture of a 3D plan along into the building, as it looked there", () => {
  const src = parseDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", 40, 20));
  const sheet = sheetOf({
    src,
    extraFurniture: [{ id: "u1", kind: "sofa", center: [3, 2], size: [2.2, 0.9], angle: 0, from: "user" }],
  });
  const look = { furnitureModels: false, furnitureVolumes: false };
  const scene = { ...defaultSceneSetup(house(), defaultParams()), ...look };
  open({ plan3d: { wallHeight: 1.1, sheets: [sheet] }, scene });
  makeBuildingOfPlan();
  const [piece, ...others] = store().rebuildBim()?.furniture ?? [];
  expect(others).toEqual([]);
  expect(piece).toMatchObject({ kind: "sofa", placed: { center: [43, 22], size: [2.2, 0.9] } });
  expect(store().ensureScene()).toMatchObject(look);
});
