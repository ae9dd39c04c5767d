import { pointInPolygon, polygonCentroid } from "../../geometry/polygon";
import { add, dist, dot, mul, type Point, perp, round, sub } from "../../geometry/vector";
import type { Stair } from "../model";
import type { BuildParams } from "../params";
import { along, isNear } from "../walls/measures";
import { floorsOf } from "./outlines";
import { leadsDown, storeyStairs } from "./storeyStairs";
import type { StoreyPlan } from "./storeys";
import { wayOut } from "./wayOut";

/**
 * The storeys, with the earth round the ground floor as many risers below it as steps lead down from its doors. Without
 * such steps it is level with the floor.
 */
export const onGround = (levels: readonly StoreyPlan[], params: BuildParams): StoreyPlan[] =>
  levels.map((level) => {
    if (!level.isGround) return level;
    const { stairs } = storeyStairs(level, false, params, []);
    const feet = stairs.flatMap((stair) => {
      const entrance = leadsDown(stair, level) ? entranceOf(stair, level) : null;
      return entrance?.isOpen ? entrance.stair.steps[0].elevation : [];
    });
    return { ...level, yard: Math.min(level.yard, ...feet) };
  });

interface Entrance {
  stair: Stair;
  /** Lines before a blank wall tell nothing of the ground. */
  isOpen: boolean;
}

/** Metres between the last tread that is drawn and the door. */
const LONGEST_LANDING = 2;
const STEP = 0.1;

/** Steps before the house with the landing to which they lead; null for those in the garden. */
export function entranceOf(stair: Stair, level: StoreyPlan): Entrance | null {
  // Along a wall they may have been taken the wrong way round.
  for (const flight of [stair, turned(stair)]) {
    const landing = landingOf(flight, level);
    if (landing) return { stair: withLanding(flight, landing.length), isOpen: landing.isOpen };
  }
  return null;
}

function landingOf({ steps, direction, tread, width }: Stair, { plan }: StoreyPlan) {
  const edge = along(polygonCentroid(steps[steps.length - 1].polygon), direction, tread / 2);
  const openings = plan.placed.flatMap((opening) => {
    const way = wayOut(opening, plan);
    return way ? { ...way, width: opening.width } : [];
  });
  const beside = openings.flatMap(({ before, width: opening }) => {
    const [ahead, aside] = [direction, perp(direction)].map((axis) => dot(sub(before, edge), axis));
    const isReached = ahead > 0 && ahead < LONGEST_LANDING && Math.abs(aside) < width / 2;
    return isReached ? { length: ahead + opening / 2, isOpen: true } : [];
  });
  const floors = floorsOf(plan);
  for (let length = 0; length < LONGEST_LANDING; length += STEP) {
    const p = along(edge, direction, length + STEP / 2);
    if (!floors.some((floor) => pointInPolygon(p, floor))) continue;
    const isWalled = plan.axes.some((wall) => isNear(p, wall, wall.thickness / 2 + STEP));
    const isOpen = !isWalled || openings.some((way) => dist(way.foot, p) < (way.width + width) / 2 + STEP);
    return { length, isOpen };
  }
  return beside[0] ?? null;
}

/** The same steps, climbed from the other end. */
const turned = (stair: Stair): Stair => ({
  ...stair,
  direction: mul(stair.direction, -1),
  steps: stair.steps.map((step, k) => ({ ...step, polygon: stair.steps[stair.steps.length - 1 - k].polygon })),
});

function withLanding(stair: Stair, length: number): Stair {
  const top = stair.steps[stair.steps.length - 1];
  const middle = dot(polygonCentroid(top.polygon), stair.direction);
  const isFar = (p: Point) => dot(p, stair.direction) > middle;
  const polygon = top.polygon.map((p) => (isFar(p) ? add(p, mul(stair.direction, round(length, 3))) : p));
  return { ...stair, steps: [...stair.steps.slice(0, -1), { ...top, polygon }] };
}
