import { angleDiff, segAngle } from "../../geometry/segment";
import { add, dist, dot, mul, type Point } from "../../geometry/vector";
import type { PlanSegment } from "../plan/types";
import type { StairFamily } from "./treadFamily";

/** Metres. Nobody can walk up to the next floor over shallower treads. */
const SHALLOWEST_TREAD = 0.2;
const USUAL_RISER = 0.17;

/** Whether the drawn treads are no stair to the next floor, but the steps before a door or to a half level. */
export const areFewSteps = ({ nTread, runLen }: StairFamily, needed: number): boolean =>
  nTread < needed / 2 && isTooShort(runLen, needed);

export const isTooShort = (runLen: number, needed: number): boolean => runLen / (needed - 1) < SHALLOWEST_TREAD;

export const usualRiser = (riserMax: number): number => (riserMax > 0 ? Math.min(USUAL_RISER, riserMax) : USUAL_RISER);

/**
 * The place of the line across a flight at which a plan breaks it off, as a point along its treads' way; undefined where
 * there is none. It runs askew, and over a good part of the flight's width.
 */
export function breakOf({ d, u, width }: StairFamily, segments: readonly PlanSegment[]): number | undefined {
  const across = segAngle({ a: [0, 0], b: d });
  const askew = segments.filter((segment) => {
    const turn = angleDiff(segAngle(segment), across);
    const reach = Math.abs(dot(add(segment.b, mul(segment.a, -1)), d));
    return turn > ASKEW && turn < Math.PI / 2 - ASKEW && reach > 0.3 * width && dist(segment.a, segment.b) < 3 * width;
  });
  if (askew.length === 0) return undefined;
  return askew.reduce((sum, { a, b }) => sum + dot(add(a, b), u) / 2, 0) / askew.length;
}

/** 10°. */
const ASKEW = Math.PI / 18;

export const middleOf = ({ d, u, tMin, tMax, wMin, wMax }: StairFamily): Point =>
  add(mul(d, (wMin + wMax) / 2), mul(u, (tMin + tMax) / 2));
