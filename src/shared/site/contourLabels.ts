import { boxOfLine, findByPlace } from "../bim/geometry/boxIndex";
import { bboxGrown } from "../geometry/box";
import { distPointSeg } from "../geometry/segment";
import { dot, len, norm, sub } from "../geometry/vector";
import { type DrawnContour, intervalOf, isMultiple } from "./contourHeights";
import { byHand, onGround, spotOf } from "./groundLabels";
import type { HeightLabel } from "./surveyLabels";

/** How far from a contour its label may lie, metres. */
const BESIDE = 1.5;

interface Claim {
  label: HeightLabel;
  contour: DrawnContour;
  distance: number;
}

/**
 * Gives contours without a height that of their label. A label belongs to the lines that were cut for it, else to the
 * one that runs nearest to it. Of several, the one on the contour's own layer counts, then the nearest.
 */
export function withLabels(contours: readonly DrawnContour[], labels: readonly HeightLabel[]): DrawnContour[] {
  const heights = new Map(claimsOf(contours, labels).map(({ contour, label }) => [contour, label.value]));
  const interval = intervalOf([...heights.values()]);
  const isLevel = (z: number) => (interval > 0 ? isMultiple(z, interval) : heights.size < 3);
  return contours.map((contour) => {
    const written = heights.get(contour);
    return contour.z === null && written !== undefined && isLevel(written) ? { ...contour, z: written } : contour;
  });
}

/** The labels of contours, the best ones last. */
function claimsOf(contours: readonly DrawnContour[], labels: readonly HeightLabel[]): Claim[] {
  const cutFor = cutContours(contours);
  const nearest = nearestContours(contours, labels);
  const hands = byHand(labels).flatMap((hand) => {
    const claims = hand.flatMap((label): Claim[] => {
      const cut = cutFor(label).map((contour) => ({ label, distance: 0, contour }));
      const beside = nearest.get(label);
      return cut.length > 0 || !beside ? cut : [{ label, ...beside }];
    });
    // Labels touch their contours, while names and heights of points lie beside one by chance.
    const touching = new Set(claims.flatMap(({ label, distance }) => (distance <= label.size ? [label] : [])));
    return touching.size > hand.length / 2 ? [{ hand, claims }] : [];
  });
  // A few lengths touch contours, too: the labels around contradict them.
  const most = hands.reduce((best, { hand }) => (hand.length > best.length ? hand : best), [] as HeightLabel[]);
  const known = new Set(onGround(labels, most.map(spotOf)));
  const isElsewhere = ({ label, contour }: Claim) => Number(label.text.layer !== contour.layer);
  return hands
    .flatMap(({ claims }) => claims.filter(({ label }) => known.has(label)))
    .sort((a, b) => isElsewhere(b) - isElsewhere(a) || b.distance - a.distance);
}

/** Finds the two contours that end on either side of a label, which were one before. */
function cutContours(contours: readonly DrawnContour[]): (label: HeightLabel) => DrawnContour[] {
  const ends = contours.flatMap((contour) =>
    [contour.points[0], contour.points[contour.points.length - 1]].map((end) => ({ end, contour })),
  );
  const endsNear = findByPlace(ends, ({ end }) => boxOfLine(end));
  return ({ p, size, letters }) => {
    const reach = (letters + 1.5) * size;
    const near = endsNear(boxOfLine(p), reach).map(({ end, contour }) => ({ away: sub(end, p), contour }));
    let narrowest = reach;
    let cut: DrawnContour[] = [];
    for (const [i, one] of near.entries()) {
      for (const other of near.slice(i + 1)) {
        const gap = len(one.away) + len(other.away);
        const isOpposite = dot(norm(one.away), norm(other.away)) < OPPOSITE;
        if (gap >= narrowest || !isOpposite) continue;
        narrowest = gap;
        cut = [one.contour, other.contour];
      }
    }
    return cut;
  };
}

/** The cosine of the angle between the two ends, seen from the label. */
const OPPOSITE = -0.95;

function nearestContours(contours: readonly DrawnContour[], labels: readonly HeightLabel[]) {
  const reachOf = ({ size }: HeightLabel) => Math.max(BESIDE, size / 2);
  const labelsNear = findByPlace(labels, (label) => bboxGrown(boxOfLine(label.p), reachOf(label)));
  const nearest = new Map<HeightLabel, { distance: number; contour: DrawnContour }>();
  for (const contour of contours) {
    for (let i = 1; i < contour.points.length; i++) {
      const [a, b] = [contour.points[i - 1], contour.points[i]];
      for (const label of labelsNear(boxOfLine(a, b))) {
        const distance = distPointSeg(label.p, a, b);
        if (distance < (nearest.get(label)?.distance ?? reachOf(label))) nearest.set(label, { distance, contour });
      }
    }
  }
  return nearest;
}
