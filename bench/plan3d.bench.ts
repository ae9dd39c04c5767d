/*
 * Times the way from a 3D plan sheet to a finished building model, once for a small edit and once
 * for a new drawing. The rooms are joined with many unrelated site entities, so the cost of
 * carrying those along is part of the result. The edit hands over geometry and a layer base worked
 * out on loading; the new drawing goes without them.
 */
import { buildBimFromPlans } from "../src/shared/bim/assembly/buildBim";
import { defaultParams, plansFromFloors } from "../src/shared/bim/params";
import type { DxfEntity, DxfModel } from "../src/shared/dxf/model";
import { parseDxf } from "../src/shared/dxf/parse";
import { assembleSheet } from "../src/shared/plan3d/assembleSheet";
import { sheetOf } from "../src/shared/plan3d/fixtures/sheetOf";
import { layerBase } from "../src/shared/plan3d/layerPlan";
import type { Plan3DSheet } from "../src/shared/plan3d/types";
import { readRoles } from "../src/shared/project/readRoles";
import { cadGeometry } from "../src/shared/reading/plan/cadGeometry";
import type { Benches } from "./bench";
import { largeDrawing } from "./largeDrawing";
import { officeFloor } from "./largePlans";

/** A hundred rooms, and beside them 48,000 entities of a site that has no say in the plan. */
const rooms = parseDxf(officeFloor(6, 8));
const clutter = largeDrawing(48_000);
/**
 * Lines and polylines are kept and other kinds dropped. Ids are raised by a million to keep them
 * apart from those of the rooms, with which they share one list.
 */
const site = parseDxf(clutter).entities.flatMap((entity): DxfEntity[] =>
  entity.kind === "line"
    ? [{ ...entity, id: entity.id + 1e6, layer: "SITE", a: far(entity.a), b: far(entity.b) }]
    : entity.kind === "polyline"
      ? [{ ...entity, id: entity.id + 1e6, layer: "SITE", points: entity.points.map(far) }]
      : [],
);
/**
 * Scales down by 1,000 and moves 50 to the right: [12000, 3000] becomes [62, 3].
 */
function far([x, y]: [number, number]): [number, number] {
  return [x / 1000 + 50, y / 1000];
}
/**
 * A new record and a new list on each call, though the entities in it are shared. What was
 * remembered for an earlier record doesn't apply to it.
 */
const drawing = (): DxfModel => ({ ...rooms, entities: [...rooms.entities, ...site] });

const params = { ...defaultParams(), plan3d: { wallHeight: 1.1 } };
const src = drawing();
/**
 * Belongs to `src` and to no other record, so it may be passed on just with sheets made from
 * `src`.
 */
const known = { geo: cadGeometry(src, 1), layerBase: layerBase(src, 1, cadGeometry(src, 1)) };
const modelOf = (sheet: Plan3DSheet, parts = {}) =>
  buildBimFromPlans(plansFromFloors([assembleSheet(sheet, parts).floor]), params);
let x = 1;

export default {
  "A wall drawn into a 3D plan of a hundred rooms, up to the new model, beside reading its drawing": {
    run: () => {
      // The wall moves by 0.01 in each run, so the model of the run before can't be the answer.
      x += 0.01;
      const wall = {
        a: [x, 1],
        b: [x, 4],
        thickness: 0.1,
        exterior: false,
      } satisfies Plan3DSheet["extraWalls"][number];
      return modelOf(sheetOf({ src, extraWalls: [wall] }), known);
    },
    yardstick: () => parseDxf(clutter),
    bar: 0.5,
  },
  "A 3D plan of a hundred rooms, beside the first model of a whole building": {
    run: () => modelOf(sheetOf({ src: drawing() })),
    yardstick: () => {
      // One record for both the plan and its roles, so that the interpretation belongs to the
      // drawing it is used with.
      const dxf = drawing();
      return buildBimFromPlans([{ id: "plan", dxf, interp: readRoles(dxf) }], defaultParams());
    },
    bar: 1.5,
  },
} satisfies Benches;
