import { dist } from "../../geometry/vector";
import { turnBetween } from "../geometry/mainDirection";
import type { WallArc } from "../plan/types";

/** Metres from one step to the next. */
const SHALLOWEST = 0.2;
const DEEPEST = 0.5;
const UNEVEN = 0.02;
/** Radians by which the ends of steps may lie apart. */
const ASKEW = 0.3;

/** Arcs round one middle that follow each other at the depth of a tread: round steps before a door, the tiers of an arena. */
export function roundSteps(arcs: readonly WallArc[]): WallArc[] {
  return arcs.filter((arc) => {
    const gaps = arcs.filter((other) => areParallel(arc, other)).map(({ radius }) => radius - arc.radius);
    const isNext = (gap: number) => Math.abs(gap) > SHALLOWEST && Math.abs(gap) < DEEPEST;
    const has = (gap: number) => gaps.some((other) => Math.abs(other - gap) < UNEVEN);
    return gaps.some((gap) => isNext(gap) && (has(-gap) || has(2 * gap)));
  });
}

const areParallel = (arc: WallArc, other: WallArc): boolean =>
  dist(arc.center, other.center) < UNEVEN &&
  turnBetween(arc.a0, other.a0) < ASKEW &&
  turnBetween(arc.a1, other.a1) < ASKEW;
