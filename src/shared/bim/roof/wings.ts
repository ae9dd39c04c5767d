import type { BBox } from "../../geometry/box";
import { pointInPolygon, type Ring } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import { distToRing } from "../geometry/ringEdges";

/** Metres from the house to which its roof runs on over steps, recesses and beside bays, as over a porch. */
const PORCH = 1.6;
/** Square metres; a larger recess is a yard. */
const LARGEST_PORCH = 15;

/** A porch may come under the roof, a yard may not. */
type Ground = "house" | "porch" | "yard";

/** `ground[i][j]` lies between x[i] and x[i + 1], y[j] and y[j + 1]. */
interface Plan {
  x: number[];
  y: number[];
  ground: Ground[][];
}

/**
 * The wings of a house whose walls run along the axes: every rectangle that fits under its roof and can't grow. They
 * overlap where wings meet.
 */
export function wingsOf(outline: Ring): BBox[] {
  let plan = planOf(outline);
  for (let next: Plan | null = plan; next; next = simpler(plan)) plan = next;
  return largestRectangles(plan);
}

/** Metres on a raster of 5 mm: no two edges of a roof nearly meet. */
export const onRaster = (v: number): number => Math.round(v * 200) / 200;

/** Divided by the lines through the corners of the outline. */
function planOf(outline: Ring): Plan {
  const lines = (axis: 0 | 1) => [...new Set(outline.map((p) => onRaster(p[axis])))].sort((v, w) => v - w);
  const [x, y] = [lines(0), lines(1)];
  const groundAt = (i: number, j: number): Ground => {
    const shares = [0.05, 0.5, 0.95];
    const samples = shares.flatMap((s) =>
      shares.map((t): Point => [x[i] + s * (x[i + 1] - x[i]), y[j] + t * (y[j + 1] - y[j])]),
    );
    if (samples.some((p) => pointInPolygon(p, outline))) return "house";
    return samples.every((p) => distToRing(p, outline) < PORCH) ? "porch" : "yard";
  };
  return { x, y, ground: x.slice(1).map((_, i) => y.slice(1).map((_, j) => groundAt(i, j))) };
}

/** Leaves out the line that brings the least porch under the roof; null when all that are left part house from yard. */
function simpler(plan: Plan): Plan | null {
  const upright = cheapestLine(plan);
  const level = cheapestLine(turned(plan));
  if (Math.min(upright.cost, level.cost) > LARGEST_PORCH) return null;
  return upright.cost <= level.cost ? withoutLine(plan, upright.i) : turned(withoutLine(turned(plan), level.i));
}

const turned = ({ x, y, ground }: Plan): Plan => ({
  x: y,
  y: x,
  ground: ground[0].map((_, j) => ground.map((column) => column[j])),
});

/** Of the upright ones; the cost is in square metres of porch. */
function cheapestLine({ x, y, ground }: Plan): { i: number; cost: number } {
  let cheapest = { i: 0, cost: Infinity };
  for (let i = 1; i + 1 < x.length; i++) {
    let cost = 0;
    for (let j = 0; j + 1 < y.length; j++) {
      const [left, right] = [ground[i - 1][j], ground[i][j]];
      if (left === right) continue;
      if (left !== "porch" && right !== "porch") cost = Infinity;
      if (left === "house") cost += (x[i + 1] - x[i]) * (y[j + 1] - y[j]);
      if (right === "house") cost += (x[i] - x[i - 1]) * (y[j + 1] - y[j]);
    }
    if (cost < cheapest.cost) cheapest = { i, cost };
  }
  return cheapest;
}

function withoutLine({ x, y, ground }: Plan, i: number): Plan {
  const joined = ground[i].map((right, j) => (right === "porch" ? ground[i - 1][j] : right));
  return { x: x.toSpliced(i, 1), y, ground: ground.toSpliced(i - 1, 2, joined) };
}

function largestRectangles({ x, y, ground }: Plan): BBox[] {
  const isHouse = (i0: number, i1: number, j0: number, j1: number) =>
    Math.min(i0, j0) >= 0 &&
    i1 < x.length &&
    j1 < y.length &&
    ground.slice(i0, i1).every((column) => column.slice(j0, j1).every((cell) => cell === "house"));
  const found: BBox[] = [];
  for (let i0 = 0; i0 < x.length; i0++) {
    for (let j0 = 0; j0 < y.length; j0++) {
      for (let i1 = i0 + 1; isHouse(i0, i1, j0, j0 + 1); i1++) {
        for (let j1 = j0 + 1; isHouse(i0, i1, j0, j1); j1++) {
          const canGrow =
            isHouse(i0 - 1, i1, j0, j1) ||
            isHouse(i0, i1 + 1, j0, j1) ||
            isHouse(i0, i1, j0 - 1, j1) ||
            isHouse(i0, i1, j0, j1 + 1);
          if (!canGrow) found.push({ minX: x[i0], minY: y[j0], maxX: x[i1], maxY: y[j1] });
        }
      }
    }
  }
  return found;
}
