import { convexHull } from "../../geometry/hull";
import { ccw, pointInPolygon } from "../../geometry/polygon";
import { add, mul, perp, round } from "../../geometry/vector";
import type { Stair, StairStep } from "../model";
import type { PlacedOpening } from "../openings/placeOpenings";
import type { BuildParams } from "../params";
import { roomFunctionOf } from "../roomFunctions";
import { distToPolygon } from "../spaces";
import { usualRiser } from "../stairs/fewTreads";
import { along } from "../walls/measures";
import { entranceOf } from "./groundLevel";
import { standsOnFloor } from "./outlines";
import { siteWalls } from "./siteWalls";
import { leadsDown } from "./storeyStairs";
import { cutHeight, type StoreyPlan } from "./storeys";
import { type WayOut, wayOut } from "./wayOut";

/** The drawn stairs of a raised ground floor, those before the house from the ground on, and steps before its other doors. */
export function waysDown(drawn: readonly Stair[], level: StoreyPlan, params: BuildParams): Stair[] {
  const { storey, plan, yard } = level;
  const stairs = drawn.map((stair) => {
    if (!leadsDown(stair, level)) return standsOnFloor(stair.steps[0].polygon, plan) ? stair : downTo(yard, stair);
    const entrance = entranceOf(stair, level);
    // Steps in the garden end on its ground.
    return entrance ? downTo(yard, entrance.stair) : lowered(stair, storey.elevation - yard);
  });
  // A plan that is cut open shows what is drawn.
  if (cutHeight(params) !== null) return stairs;
  const site = siteWalls(plan);
  const doors = plan.placed.flatMap((opening, k) => {
    const way = opening.kind === "door" && !site.has(opening.wallIndex) && wayOut(opening, plan);
    const isLedDown = way && stairs.some(({ polygon }) => distToPolygon(way.before, polygon) < BESIDE_DOOR);
    return way && !isLedDown ? downTo(yard, landing(`ST${storey.index}-D${k}`, opening, way, level, params)) : [];
  });
  return [...stairs, ...doors];
}

const lowered = (stair: Stair, by: number): Stair => ({
  ...stair,
  steps: stair.steps.map((step) => ({ ...step, elevation: round(step.elevation - by, 3) })),
});

/** A flight with as many more steps like its lowest one as lead to the ground. */
function downTo(ground: number, stair: Stair): Stair {
  const { steps, direction, tread, riser } = stair;
  const rise = steps[0].elevation - ground;
  const missing = Math.round(rise / riser);
  const added = Array.from({ length: missing }, (_, k): StairStep => {
    const aside = mul(direction, (k - missing) * tread);
    const polygon = steps[0].polygon.map((p) => add(p, aside));
    return { polygon, elevation: ground, height: round(((k + 1) * rise) / missing, 3) };
  });
  const drawn = steps.map(({ polygon, elevation, height }) => ({
    polygon,
    elevation: ground,
    height: round(elevation + height - ground, 3),
  }));
  return {
    ...stair,
    steps: [...added, ...drawn],
    polygon: ccw(convexHull([...added, ...drawn].flatMap(({ polygon }) => polygon))),
    totalRise: round(stair.totalRise + rise, 3),
    riser: round(riser, 3),
  };
}

/** Metres: before a door, and beside it. */
const LANDING = 0.9;
const BESIDE_DOOR = 0.15;
const TREAD = 0.3;
/** A garage has a door for people, too. */
const NARROWEST_GATE = 1.8;
/** Steps that a car doesn't feel. */
const RAMP = { riser: 0.02, tread: 0.12 };

/** The top step before a door. */
function landing(
  id: string,
  opening: PlacedOpening,
  { foot, out }: WayOut,
  { storey, plan, yard }: StoreyPlan,
  { stairs: { riserMax } }: BuildParams,
): Stair {
  const behind = along(foot, out, -plan.axes[opening.wallIndex].thickness - 0.3);
  const room = plan.faceSpaces.find(({ polygon }) => pointInPolygon(behind, polygon));
  const isForCars = opening.width > NARROWEST_GATE && roomFunctionOf(room?.name) === "garage";
  const usual = isForCars ? RAMP : { riser: usualRiser(riserMax), tread: TREAD };
  const rise = storey.elevation - yard;
  // A hair less than a whole number of risers needs no further one.
  const riser = rise / Math.ceil(rise / usual.riser - 1e-6);
  const width = opening.width + 2 * BESIDE_DOOR;
  const [left, right] = [width / 2, -width / 2].map((aside) => along(foot, perp(out), aside));
  const polygon = ccw([left, right, along(right, out, LANDING), along(left, out, LANDING)]);
  return {
    id,
    storey: storey.index,
    polygon,
    steps: [{ polygon, elevation: storey.elevation - riser, height: riser }],
    direction: mul(out, -1),
    totalRise: riser,
    riser,
    tread: usual.tread,
    width: round(width, 2),
    sourceIds: [],
  };
}
