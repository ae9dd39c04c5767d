import { type BBox, bboxOfPoints, bboxSize, bboxUnion } from "../../geometry/box";
import { distPointSeg } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanCollection, PlanSegment } from "../plan/types";
import { networks, type Strip, wallStrips } from "./wallStrips";

/** Metres between the drawings of a sheet. */
const APART = 1;
const FEWEST_DOORS = 3;
/** A hinge may stand before the wall. */
const BESIDE = 0.2;

/**
 * The wall lines without those of elevations and sections: where one part of a sheet has doors that swing and another
 * has neither door nor room name, the other is no plan.
 */
export function linesOfPlans(
  lines: readonly PlanSegment[],
  { swings, roomTexts, glazing }: Pick<PlanCollection, "swings" | "roomTexts" | "glazing">,
): PlanSegment[] {
  if (swings.length < FEWEST_DOORS) return [...lines];
  const names = roomTexts.map(({ position }) => position);
  const near = findByPlace(swings, ({ center }) => boxOfLine(center));
  const doorsAt = ({ a, b, thickness }: Strip) =>
    near(boxOfLine(a, b), 0.5).filter(({ center }) => distPointSeg(center, a, b) < thickness / 2 + BESIDE);
  // Behind fronts of glass a core stands apart from all other walls, and is no drawing of its own.
  const parts = networks(wallStrips([...lines, ...glazing])).flatMap((group) => {
    const box = bboxOfPoints(group.flatMap(({ a, b }) => [a, b]));
    return box ? [{ box, doors: new Set(group.flatMap(doorsAt)).size }] : [];
  });
  const plans = parts.filter(({ doors }) => doors > 0);
  if (plans.reduce((sum, { doors }) => sum + doors, 0) < FEWEST_DOORS) return [...lines];
  const others = merged(
    parts
      .filter(({ box, doors }) => doors === 0 && !plans.some((plan) => overlaps(plan.box, box)))
      .map(({ box }) => box),
  ).filter((box) => isLarge(box) && !names.some((p) => isInside(p, box)));
  return others.length === 0
    ? [...lines]
    : lines.filter(({ a, b }) => !others.some((box) => isInside(a, box) && isInside(b, box)));
}

/** The boxes of what lies together. */
function merged(boxes: readonly BBox[]): BBox[] {
  const parts: BBox[] = [];
  for (const box of boxes) {
    let part = box;
    for (let i = parts.findIndex((other) => overlaps(part, other)); i >= 0; ) {
      part = bboxUnion(part, parts[i]) ?? part;
      parts.splice(i, 1);
      i = parts.findIndex((other) => overlaps(part, other));
    }
    parts.push(part);
  }
  return parts;
}

const overlaps = (p: BBox, q: BBox): boolean =>
  p.minX < q.maxX + APART && q.minX < p.maxX + APART && p.minY < q.maxY + APART && q.minY < p.maxY + APART;

/** A post or a step beside the house is no drawing of its own. */
const isLarge = (part: BBox): boolean => Math.min(...bboxSize(part)) > 2;

const isInside = ([x, y]: Point, { minX, minY, maxX, maxY }: BBox): boolean =>
  x > minX - APART / 2 && x < maxX + APART / 2 && y > minY - APART / 2 && y < maxY + APART / 2;
