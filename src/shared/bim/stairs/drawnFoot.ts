import { type BBox, bboxCenter, bboxOfPoints } from "../../geometry/box";
import { dist, mul, type Point, sub } from "../../geometry/vector";
import type { PlanText, StairCluster } from "../plan/types";

/** What is written where one steps on a stair, and where one steps down. */
export const UP = /^(up|άνω|ανω|άνοδος|ανοδος|sobe|sube|sale|auf|上)\.?$/i;
export const DOWN = /^(dn|down|κάτω|κατω|κάθοδος|καθοδος|desce|baja|scende|ab|下)\.?$/i;

/** Metres from the word to its stair. */
const BESIDE = 0.8;

/** The stair with its foot, where a word at one of its ends tells it. */
export function withDrawnFoot(stair: StairCluster, texts: readonly PlanText[]): StairCluster {
  const box = bboxOfPoints(stair.points);
  if (stair.level || !box) return stair;
  const middle = bboxCenter(box);
  const nearest = (word: RegExp): Point | undefined =>
    texts
      .filter((text) => word.test(text.text.trim()) && isWithin(text.middle, box))
      .map((text) => text.middle)
      .sort((p, q) => dist(p, middle) - dist(q, middle))
      .at(0);
  const head = nearest(DOWN);
  const foot = nearest(UP) ?? (head && sub(mul(middle, 2), head));
  return foot ? { ...stair, foot } : stair;
}

const isWithin = ([x, y]: Point, { minX, minY, maxX, maxY }: BBox): boolean =>
  x > minX - BESIDE && x < maxX + BESIDE && y > minY - BESIDE && y < maxY + BESIDE;
