import { expect, it } from "vitest";
import type { Point } from "../geometry/vector";
import { assembleSheet } from "../plan3d/assembleSheet";
import { sheetOf } from "../plan3d/fixtures/sheetOf";
import type { PlanPiece } from "../reading/furniture/labels";
import type { ReadOpening, TraceWall } from "../reading/plan/planTrace";
import { migrateProject } from "./migrateProject";
import { completeSheets } from "./storedSheets";

it("opens what is left of damaged sheets", () => {
  const { id, src } = sheetOf();
  const damaged = { id, src, toMeters: -1, mode: "claude", labels: 7, cands: [null], notes: "", userOpenings: [] };
  const { plan3d } = migrateProject({ plan3d: { wallHeight: 1.1, sheets: [null, { id: "p0" }, damaged] } });
  expect(plan3d?.sheets).toEqual([sheetOf({ title: "", file: "", storey: null })]);
  expect(plan3d?.sheets.map((sheet) => assembleSheet(sheet).walls.length)).not.toEqual([0]);
});

it("keeps all that was read and said of a sound sheet", () => {
  const box = { center: [1, 2], size: [2, 1], angle: 0.5 } satisfies Partial<PlanPiece>;
  const wall: TraceWall = { a: [0, 0], b: [4, 0], thickness: 0.2, exterior: true };
  const door: ReadOpening = { kind: "door", position: [1, 0], width: 0.9, exact: true };
  const ring: Point[] = [
    [0, 0],
    [1, 0],
    [1, 1],
  ];
  const sheet = sheetOf({
    mode: "claude",
    extraWalls: [wall],
    cands: [{ ...box, n: 1, source: "block", name: "BED", ids: [7], lengthM: 6, corners: ring }],
    labels: { 1: "bed" },
    extraFurniture: [{ ...box, id: "F1", kind: "sofa", from: "user" }],
    notes: ["Διαβάστηκε."],
    reading: {
      ...{ widthM: 9, depthM: 8, walls: [wall], openings: [door], rooms: [{ name: "ΧΩΛ", position: [1, 1] }] },
      ...{
        stairs: [{ polygon: ring }],
        balconies: [{ polygon: ring }],
        columns: [{ position: [1, 1], width: 1, depth: 1 }],
      },
      ...{ scaleEvidence: "", confidence: 0.9, notes: "", model: "m" },
    },
    review: { wrong: [1], accept: [2], missing: [wall], verdicts: [{ n: 1, is: "wall" }], notes: "", model: "m" },
    fix: {
      steps: [{ addWalls: [wall], removeWalls: ring, addOpenings: [door], removeOpenings: ring, addStairs: [ring] }],
      ...{ notes: "", rounds: 1, model: "m" },
    },
    pieces: { 1: { center: [2, 2], look: "plain" } },
    userOpenings: { remove: ring, add: [door] },
    roomNames: [{ at: [1, 1], name: "ΣΑΛΟΝΙ", replaces: ring }],
  });
  expect(completeSheets([JSON.parse(JSON.stringify(sheet))])).toEqual([sheet]);
});

it("goes on from a floor whose whole plan was stated, with what was corrected in it", () => {
  const wall: TraceWall = { a: [0.2, 6], b: [6.1, 6], thickness: 0.1, exterior: false };
  const sheet = sheetOf({ extraWalls: [wall] });
  const { floor } = assembleSheet(sheet);
  const { corrected: plan, ...drawn } = floor.interpretation;
  const stored = { floors: [{ ...floor, interpretation: { ...drawn, plan } }], plan3d: { sheets: [sheet] } };
  const [{ interpretation }] = migrateProject(JSON.parse(JSON.stringify(stored))).floors;
  expect(interpretation).toEqual(JSON.parse(JSON.stringify(floor.interpretation)));
});

it("holds each drawing once", () => {
  const sheet = sheetOf();
  const { floor } = assembleSheet(sheet);
  const stored = JSON.parse(JSON.stringify({ floors: [floor], plan3d: { wallHeight: 1.1, sheets: [sheet] } }));
  const { floors, plan3d } = migrateProject(stored);
  expect(floors[0].dxf).toBe(plan3d?.sheets[0].src);
});
