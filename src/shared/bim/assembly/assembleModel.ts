import type { PlanAnalysis } from "../analysis/types";
import type { BimModel } from "../model";
import type { BuildParams } from "../params";
import { isBalcony } from "../spaces";
import { noElements } from "./elements";
import { planExtent, spaceExtent } from "./extents";
import { onGround } from "./groundLevel";
import { plinth } from "./plinth";
import { porchesOf } from "./porches";
import { addRoof, topOf } from "./roofs";
import { addFloors } from "./slabs";
import { overStairwell } from "./stairWell";
import { statistics, warnAboutThicknesses } from "./statistics";
import { addStorey } from "./storey";
import { cutHeight, stackStoreys } from "./storeys";
import { courtsOf } from "./voids";

/** The building whose storeys have these plans, from the lowest up. */
export function assembleModel(plans: readonly PlanAnalysis[], params: BuildParams): BimModel {
  const warnings: string[] = [];
  const cut = cutHeight(params);
  const levels = onGround(stackStoreys(plans, params, warnings), params);
  const top = levels[levels.length - 1];

  const elements = noElements();
  const wells = levels.map((level) => addStorey(elements, level, level === top, params, warnings));
  const courts = courtsOf(levels);
  addFloors(elements, levels, wells, courts, params);
  const ground = levels.findIndex(({ isGround }) => isGround);
  const groundLevel = levels[ground].yard;
  if (groundLevel < 0) elements.walls.push(...plinth(levels[ground], levels[ground - 1], elements.slabs));
  const roof = cut === null ? addRoof(elements, top, courts[courts.length - 1], params) : null;
  const porches = levels.flatMap(({ plan }) => porchesOf(plan));
  elements.spaces = elements.spaces.map((room, k) =>
    porches[k] && !isBalcony(room, elements.slabs) ? { ...room, isPorch: true } : room,
  );
  warnAboutThicknesses(levels[0].plan, warnings);

  const bbox = planExtent(elements, roof);
  const roofTop = roof ? roof.elevation + roof.ridgeHeight : topOf(top);
  return {
    storeys: levels.map((level) => level.storey),
    ...elements,
    stairs: elements.stairs.map((stair) => overStairwell(stair, elements.slabs)),
    roof,
    ...(cut !== null && { plan3d: { wallHeight: cut, ...(params.plan3d?.ceiling && { ceiling: true }) } }),
    bbox,
    bbox3: spaceExtent(bbox, Math.min(groundLevel, -params.groundSlabThickness), cut ?? roofTop),
    ...(groundLevel < 0 && { groundLevel }),
    warnings: [...new Set(warnings)],
    stats: statistics(elements, levels),
  };
}
