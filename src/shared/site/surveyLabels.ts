import type { DxfEntity, TextEntity } from "../dxf/model";
import type { DrawingUnit } from "../dxf/units";
import { add, mul, type Point, rotate } from "../geometry/vector";

/** Metres for each drawing unit, and for each unit in which heights are written. */
export interface Scale {
  drawn: number;
  written: number;
}

/** A height written in the drawing. Lengths are metres. */
export interface HeightLabel {
  text: TextEntity;
  /** Where the text is placed, at half the height of its letters: a contour on which it is written runs through it. */
  p: Point;
  value: number;
  /** Of its letters. */
  size: number;
  letters: number;
  /** Digits behind the point. */
  decimals: number;
}

/** A text that is nothing but a number, with a decimal comma or point. */
export function numeric(text: string): number | null {
  const number = text.trim().replace(",", ".");
  return /^[+-]?\d+(\.\d+)?$/.test(number) ? Number(number) : null;
}

/** Of ground on earth, metres; coordinates and numbers of documents lie beyond. */
export const isHeight = (value: number): boolean => value > -500 && value < 5000;

/** 0 means none, and some programs write a hair beside it. */
export const isDrawnHeight = (z: number | undefined): z is number => z !== undefined && Math.abs(z) > 1e-6;

/** Heights are written in metres whatever the drawing's unit, but in feet where it is drawn in feet or inches. */
export const writtenToMeters = (unit: DrawingUnit): number => (unit === "ft" || unit === "in" ? 0.3048 : 1);

export const heightLabels = (entities: readonly DxfEntity[], { drawn, written }: Scale): HeightLabel[] =>
  entities.flatMap((entity) => {
    const value = entity.kind === "text" ? numeric(entity.text) : null;
    if (entity.kind !== "text" || value === null || !isHeight(value)) return [];
    const size = entity.height * drawn;
    const p = add(mul(entity.position, drawn), rotate([0, size / 2], entity.rotation));
    const letters = entity.text.trim();
    const decimals = letters.split(/[.,]/)[1]?.length ?? 0;
    // A whole number at a height of its own names the point.
    const own = decimals === 0 && isDrawnHeight(entity.z) ? entity.z * drawn : null;
    return [{ text: entity, p, value: own ?? value * written, size, letters: letters.length, decimals }];
  });
