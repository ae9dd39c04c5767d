import { dist, type Point } from "../../geometry/vector";
import { perRecord } from "../../perRecord";
import type { DxfModel, LineEntity, TextEntity } from "../model";

const FEET = /^(\d+)['′](?:\s*-?\s*(\d+)\s*(?:["″]|''))?$/;
const METRES = /^\d{1,2}[.,]\d\d$/;

/** What a text says to be so many metres long; 0 for most. */
function metresOf(text: string): number {
  const [, feet, inches = "0"] = FEET.exec(text.trim()) ?? [];
  if (feet !== undefined) return 0.3048 * Number(feet) + 0.0254 * Number(inches);
  return METRES.test(text.trim()) ? Number(text.trim().replace(",", ".")) : 0;
}

/** Text heights between a number and the line that it measures. */
const BESIDE = 8;
/** The lengths that settle a scale, at least, and how far they may be from it. */
const ENOUGH = 3;
const ALIKE = 0.01;
const MOST_TEXTS = 100;

/**
 * Metres per drawing unit by lengths that stand at their dimension lines, which may be broken round them: a plan that was
 * printed and came back as lines has any scale. Null where they don't agree.
 */
export const writtenScale = perRecord(({ entities }: DxfModel): number | null => {
  const texts = entities.filter((entity): entity is TextEntity => entity.kind === "text" && metresOf(entity.text) > 0);
  const lines = entities.filter((entity): entity is LineEntity => entity.kind === "line");
  const scales = texts
    .slice(0, MOST_TEXTS)
    .map((text) => lengthsAt(text, lines).map((length) => metresOf(text.text) / length));
  const agreeing = (scale: number) =>
    scales.flatMap((some) => some.find((other) => Math.abs(other / scale - 1) <= ALIKE) ?? []);
  const best = scales.flat().reduce<number[]>((most, scale) => {
    const those = agreeing(scale);
    return those.length > most.length ? those : most;
  }, []);
  if (best.length < Math.max(ENOUGH, texts.length / 2)) return null;
  return best.sort((a, b) => a - b)[best.length >> 1];
});

/** The lengths of the lines, whole or in two halves, whose middle is near a text. */
function lengthsAt({ position, height }: TextEntity, lines: readonly LineEntity[]): number[] {
  const reach = BESIDE * height;
  const isNear = (a: Readonly<Point>, b: Readonly<Point>) =>
    dist([(a[0] + b[0]) / 2, (a[1] + b[1]) / 2], position) <= reach;
  const whole = lines.filter(({ a, b }) => dist(a, b) > reach && isNear(a, b)).map(({ a, b }) => dist(a, b));
  const halves = lines.flatMap(({ a, b }) => {
    if (dist(a, b) <= reach / 2) return [];
    return dist(a, position) <= reach ? [{ near: a, far: b }] : dist(b, position) <= reach ? [{ near: b, far: a }] : [];
  });
  const broken = halves.flatMap((one, i) =>
    halves.slice(i + 1).flatMap((other) => {
      const length = dist(one.far, other.far);
      const drawn = dist(one.far, one.near) + dist(one.near, other.near) + dist(other.near, other.far);
      return isNear(one.far, other.far) && drawn <= 1.001 * length ? [length] : [];
    }),
  );
  return [...whole, ...broken];
}
