import type { BimModel, Opening, Wall } from "../bim/model";
import { outwardOf } from "../bim/outside/outwardSide";
import { type WallStretch, wallStretches } from "../bim/outside/wallStretches";
import { mul, type Point } from "../geometry/vector";

/** A wall, or a stretch of one that is a facade here and stands between two rooms there. Metres and m². */
export interface MeasuredWall {
  isExterior: boolean;
  /** Out of the house; only of its facades. */
  outward?: Point;
  openings: Opening[];
  length: number;
  gross: number;
  /** Without the openings. */
  net: number;
  volume: number;
  glazing: number;
}

export function measureWall(wall: Wall, openings: readonly Opening[], bim: BimModel): MeasuredWall[] {
  const outward = wall.isExterior && !wall.kind ? outwardOf(wall, bim) : undefined;
  const stretches = joined(wallStretches(wall, bim));
  const stretchOf = ({ offset, width }: Opening) =>
    Math.max(
      0,
      stretches.findLastIndex(({ from }) => from <= offset + width / 2),
    );
  return stretches.map(({ from, to, course }, i) => {
    const own = openings.filter((opening) => stretchOf(opening) === i);
    const gross = (to - from) * wall.height;
    const net = Math.max(0, gross - areaOfAll(own));
    return {
      isExterior: wall.isExterior && course !== "between",
      ...(outward && course !== "between" && { outward: course === "turned" ? mul(outward, -1) : outward }),
      openings: own,
      length: to - from,
      gross,
      net,
      volume: net * wall.thickness,
      glazing: areaOfAll(own.filter(isWindow)),
    };
  });
}

/** Neighbouring stretches on which the same is outside are one wall. */
function joined(stretches: readonly WallStretch[]): WallStretch[] {
  const joined: WallStretch[] = [];
  for (const stretch of stretches) {
    const course = stretch.course === "tip" ? "facade" : stretch.course;
    const last = joined.at(-1);
    if (last?.course === course) last.to = stretch.to;
    else joined.push({ ...stretch, course });
  }
  return joined;
}

export const areaOf = ({ width, height }: Opening): number => width * height;
export const isWindow = ({ kind }: Opening): boolean => kind === "window";
const areaOfAll = (openings: readonly Opening[]): number => openings.reduce((sum, one) => sum + areaOf(one), 0);
