/*
 * Runs makeWholeBuilding and makeBuildingOfPlan against the real store and reads back what they
 * leave there: floors, params, stage and the rebuilt model. A test first fills the store with
 * open(), because the building replaces whatever project is loaded and, for 3D plans, is made from
 * it. Expected places are worked out by hand from where planOf puts its drawing, so changing those
 * arguments shifts the numbers.
 */
import { expect, it } from "vitest";
import type { BimModel } from "../../shared/bim/model";
import { defaultParams } from "../../shared/bim/params";
import { parseDxf } from "../../shared/dxf/parse";
import { sheetOf } from "../../shared/plan3d/fixtures/sheetOf";
import { readRoles } from "../../shared/project/readRoles";
import { readWall } from "../../shared/reading/fixtures/linework";
import type { PlanTrace } from "../../shared/reading/plan/planTrace";
import type { FolderItem, FolderStudy } from "../../shared/reading/study/records";
import { defaultSceneSetup } from "../../shared/scene/defaultSetup";
import { house } from "../../shared/scene/fixtures/house";
import { open, planOf } from "../store/fixtures/opened";
import { store } from "../store/store";
import { makeBuildingOfPlan, makeWholeBuilding } from "./wholeBuilding";

/**
 * Adding 2 keeps the file indexes distinct and from 0 up for storeys -2 to 1.
 */
const plan = (storey: number): FolderItem => {
  const dxf = parseDxf(planOf());
  const sheet = { id: `s${storey}`, title: `${storey}`, file: "a.dxf", storey, kind: "plan", use: true, confidence: 1 };
  return { sheet, fileIndex: storey + 2, dxf, toMeters: 1, interpretation: readRoles(dxf) } as FolderItem;
};

it("stacks the plans under a roof, each storey as high as the drawings say", () => {
  open();
  // Storey heights run from the ground up, but basement heights run from the highest basement
  // down: 2.6 belongs to storey -1 and 2.9 to storey -2.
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
  // The plans are handed over out of order on purpose; the storeys below still have to come out
  // from the lowest up.
  makeWholeBuilding([plan(0), plan(1), plan(-1), plan(-2)], study, "Σπίτι");
  const { project, rebuildBim, ui } = store();
  expect([project.name, ui.stage, project.params?.basements]).toEqual(["Σπίτι", "interpret", 2]);
  const storeys = rebuildBim()?.storeys.map(({ elevation, height }) => [elevation, height]);
  // The ground floor stays at 0, so the lowest basement starts at -(2.6 + 2.9) = -5.5 and the next
  // at -2.6.
  expect(storeys).toEqual([
    [-5.5, 2.9],
    [-2.6, 2.6],
    [0, 3.4],
    [3.4, 3.1],
  ]);
  expect(store().project.bim?.roof).toMatchObject({ pitchDeg: 30 });
});

it("takes a 3D plan along into the building as it was corrected and furnished, and leads back to it", () => {
  const src = parseDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", 40, 20));
  const sheet = sheetOf({
    src,
    title: "Ισόγειο με γκαράζ",
    isNamed: true,
    extraFurniture: [{ id: "u1", kind: "sofa", center: [3, 2], size: [2.2, 0.9], angle: 0, from: "user" }],
    userOpenings: { remove: [[2, 0.125]], add: [{ kind: "door", position: [5.05, 2], width: 0.9 }] },
    roomNames: [{ at: [2, 3], name: "ΓΡΑΦΕΙΟ", replaces: [[2, 2]] }],
  });
  const look = { furnitureModels: false, furnitureVolumes: false };
  const scene = { ...defaultSceneSetup(house(), defaultParams()), ...look };
  open({ plan3d: { wallHeight: 1.1, sheets: [sheet] }, scene });
  makeBuildingOfPlan();
  expect(store().project.floors[0].name).toBe("Ισόγειο με γκαράζ");
  const { furniture, openings, spaces } = store().rebuildBim() as BimModel;
  // The sofa's local (3, 2) is counted from the drawing's corner at (40, 20), which gives (43,
  // 22).
  expect(furniture).toMatchObject([{ kind: "sofa", placed: { center: [43, 22], size: [2.2, 0.9] } }]);
  expect(openings.map(({ kind }) => kind)).toEqual(["door"]);
  expect(spaces.map(({ name }) => name).sort()).toEqual(["ΓΡΑΦΕΙΟ", "ΚΟΥΖΙΝΑ"]);
  expect(store().ensureScene()).toMatchObject(look);

  // These are model metres: minus the corner (40, 20) this is (2, 0.125), the very place where the
  // sheet's userOpenings removed an opening.
  const window = { id: "m1", kind: "window", x: 42, y: 20.125, width: 1 } as const;
  store().updateOverrides((old) => ({ ...old, extraOpenings: [window] }));
  expect(
    store()
      .rebuildBim()
      ?.openings.map(({ kind }) => kind),
  ).toEqual(["door", "window"]);

  // Undoing every step has to bring back the 3D plan with its sheet, not just the previous project
  // data.
  while (store().history.length > 0) store().undo();
  expect([store().ui.stage, store().project.plan3d?.sheets]).toEqual(["plan3d", [sheet]]);
});

it("lays a storey that is drawn exactly over one that was read by sight", () => {
  // Half of the 0.25 thickness is 0.125, so the outer faces lie on 0 and the plan begins at the
  // origin.
  const walls = ["0 0.125, 8.25 0.125", "0 4.125, 8.25 4.125", "0.125 0, 0.125 4.25", "8.125 0, 8.125 4.25"];
  const reading = {
    walls: [...walls.map((ends) => readWall(ends, 0.25, true)), readWall("5.05 0.2, 5.05 4", 0.1)],
    ...{ openings: [], stairs: [], balconies: [], columns: [], rooms: [] },
  } as unknown as PlanTrace;
  const ground = sheetOf({ src: parseDxf(planOf("", "", 40, 20)), mode: "claude", reading, review: null });
  const upper = sheetOf({ id: "p2", src: parseDxf(planOf("ΓΡΑΦΕΙΟ", "ΛΟΥΤΡΟ", 60, 20)), storey: 1 });
  open({ plan3d: { wallHeight: 1.1, sheets: [ground, upper] } });
  makeBuildingOfPlan();
  // The ground floor is redrawn from its reading in local metres, so its source corner (40, 20)
  // doesn't count. The upper one keeps its drawing, and its corner (60, 20) has to be moved back
  // to the origin.
  expect(store().project.floors.map(({ offset }) => offset)).toEqual([
    [0, 0],
    [-60, -20],
  ]);
});
