import type { BuildParams } from "../bim/params";
import type { DxfModel } from "../dxf/model";
import { add, type Point, round, sub } from "../geometry/vector";
import { planLines, sharedWalls } from "../reading/study/layOver";
import type { Floor, Project } from "./project";
import { replacedDrawing } from "./revisedFloor";
import { isLaidByItself, NO_BUILDING, placedSurvey } from "./surveyPlacement";

/** Also of one that was read twice. */
export const isSameDrawing = (a: DxfModel, b: DxfModel): boolean =>
  a === b ||
  (a.fileName === b.fileName &&
    a.entities.length === b.entities.length &&
    JSON.stringify([a.bbox, a.entities.at(-1)]) === JSON.stringify([b.bbox, b.entities.at(-1)]));

/** Whether two drawings of one name show the same plan, as it was and as it is now. */
function isVersionOf(a: Floor, b: Floor): boolean {
  if (a.dxf.fileName !== b.dxf.fileName) return false;
  const [old, now] = [a, b].map(({ dxf, interpretation }) => planLines(dxf, interpretation));
  return Math.min(...sharedWalls(old, now)) > 0.5;
}

type Building = { floors: Floor[]; params: BuildParams };

/**
 * The floors of a building that is made again from the drawings of the open one: those that were there stay themselves,
 * whatever storey they come to, and the others lie among them. Null for another building.
 */
export function madeAnew({ floors: old, plan3d }: Project, { floors, params }: Building): Building | null {
  const known = new Map<Floor, Floor>();
  for (const floor of plan3d ? [] : floors) {
    const last = old.find(({ dxf }) => isSameDrawing(dxf, floor.dxf)) ?? old.find((one) => isVersionOf(one, floor));
    if (last && ![...known.values()].some(({ id }) => id === last.id)) {
      known.set(floor, { ...replacedDrawing(last, floor), name: floor.name });
    }
  }
  const [first] = known;
  if (!first) return null;
  const moved = sub(first[1].offset, first[0].offset);
  const placed = ({ offset }: Floor) => add(offset, moved).map((value) => round(value, 3)) as Point;
  const ids = new Map([...known].map(([floor, { id }]) => [floor.id, id]));
  return {
    floors: floors.map((floor) => known.get(floor) ?? { ...floor, offset: placed(floor) }),
    params: {
      ...params,
      ...(params.storeyPlans && { storeyPlans: params.storeyPlans.map((id) => ids.get(id) ?? id) }),
    },
  };
}

/**
 * The survey that a new building finds: one that has waited for it, or that lay under these drawings before. Unless the
 * user has placed it, it is laid under the building when that is there.
 */
export function surveyFor(project: Project, drawings: readonly DxfModel[]): Project["site"] {
  const { site, floors, bim, plan3d } = project;
  const known = plan3d?.sheets.map(({ src }) => src) ?? floors.map(({ dxf }) => dxf);
  const hasWaited = plan3d !== undefined || (floors.length === 0 && !bim);
  const isKnown = drawings.some((drawing) => known.some((other) => isSameDrawing(other, drawing)));
  if (!site || !(hasWaited || isKnown)) return null;
  return isLaidByItself(site, project) ? placedSurvey(site, NO_BUILDING) : site;
}
