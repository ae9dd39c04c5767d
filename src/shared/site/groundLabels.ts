import { round } from "../geometry/vector";
import { SampleIndex } from "./sampleIndex";
import type { HeightLabel } from "./surveyLabels";
import type { SiteData } from "./types";

type Spot = SiteData["spots"][number];

/** Ground may differ by a step and a slope: metres, and metres for each one between two places. */
const [STEP, STEEPEST] = [1, 0.6];

/** The numbers that may tell heights. Where enough of them are surveyed, the ground contradicts all others. */
export function groundLabels(labels: readonly HeightLabel[], surveyed: readonly Spot[]): readonly HeightLabel[] {
  const written = byHand(labels).map((hand) => hand.map(spotOf));
  return onGround(labels, [surveyed, ...written].filter(isGround).flat());
}

/**
 * The labels that agree with the surveyed ground. Names of points, lengths and areas are written in hands of their own:
 * where most numbers of a hand are none of this ground, the others are so by chance.
 */
export function onGround(labels: readonly HeightLabel[], ground: readonly Spot[]): readonly HeightLabel[] {
  if (ground.length === 0) return labels;
  const index = new SampleIndex(ground.map(sampleOf));
  const isTrue = ({ p: [x, y], value }: HeightLabel) => {
    const [{ z, away2 }] = index.nearest(x, y, 1);
    return Math.abs(z - value) <= STEP + STEEPEST * Math.sqrt(away2);
  };
  return byHand(labels).flatMap((hand) => {
    const agreeing = hand.filter(isTrue);
    return agreeing.length > hand.length / 2 ? agreeing : [];
  });
}

/** Numbers of one layer that are written alike. */
export function byHand(labels: readonly HeightLabel[]): HeightLabel[][] {
  const hands = new Map<string, HeightLabel[]>();
  for (const label of labels) {
    const key = JSON.stringify([label.text.layer, label.decimals, round(label.size, 2)]);
    const hand = hands.get(key);
    if (hand) hand.push(label);
    else hands.set(key, [label]);
  }
  return [...hands.values()];
}

/** Fewer numbers in a row are chance. */
const COUNTED = 5;

/** Without the hands that count points: whole numbers, hardly one of them twice, and few left out. */
export const withoutCounts = (labels: readonly HeightLabel[]): HeightLabel[] =>
  byHand(labels).flatMap((hand) => {
    const values = [...new Set(hand.map(({ value }) => value))].sort((a, b) => a - b);
    const isCount =
      values.length >= COUNTED &&
      values.length > 0.9 * hand.length &&
      values.every(Number.isInteger) &&
      values[values.length - 1] - values[0] < 1.2 * values.length;
    return isCount ? [] : hand;
  });

export const spotOf = ({ p, value }: HeightLabel): Spot => ({ p, z: value });
const sampleOf = ({ p: [x, y], z }: Spot) => ({ x, y, z });

/** Numbers that neighbours nearly share, as ground does; lengths, areas and point numbers beside each other differ. */
export function isGround(heights: readonly Spot[]): boolean {
  const exact = heights.filter(({ z }) => !Number.isInteger(z)).map(sampleOf);
  if (exact.length < 8 || exact.length < heights.length / 2) return false;
  const middle = median(exact.map(({ z }) => z));
  const spread = median(exact.map(({ z }) => Math.abs(z - middle)));
  const index = new SampleIndex(exact);
  const steps = exact.map(({ x, y, z }) => Math.abs(z - (index.nearest(x, y, 2)[1]?.z ?? middle)));
  return median(steps) < spread / 2;
}

const median = (values: readonly number[]): number => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];
