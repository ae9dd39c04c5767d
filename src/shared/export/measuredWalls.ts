import { boxOfLine } from "../bim/geometry/boxIndex";
import type { BimModel, Opening, Wall } from "../bim/model";
import { modelIndex } from "../bim/outside/modelIndex";
import { outwardOf } from "../bim/outside/outwardSide";
import { innerStretches, type WallStretch, wallStretches } from "../bim/outside/wallStretches";
import { along, wallDirection, wallLength, wallMiddle } from "../bim/walls/measures";
import { wallPolygon } from "../bim/walls/wallAxis";
import { pointInPolygon } from "../geometry/polygon";
import { lineSignedDist } from "../geometry/segment";
import { cross, mul, type Point } from "../geometry/vector";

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
  const outward = wall.kind ? undefined : outwardOf(wall, bim);
  const face = outward && wall.isExterior ? faceOf(wall, outward, bim) : [];
  const stretches = joined(wall.isExterior ? wallStretches(wall, bim, ...face) : innerStretches(wall, bim));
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
      isExterior: course !== "between",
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

/**
 * From where to where along its axis the outer face of a wall is seen: in the corner between two wings its solid runs on
 * into that of the other one.
 */
function faceOf(wall: Wall, outward: Point, bim: BimModel): [from: number, to: number] {
  const direction = wallDirection(wall);
  const seenFrom = (end: number, back: 1 | -1): number => {
    // A hair before the face, and before its end: clear of a wall that ends in the same corner.
    const p = along(along(wall.start, outward, wall.thickness / 2 + HAIR), direction, end + back * HAIR);
    const hidden = modelIndex(bim)
      .wallsNear(wall.storey, boxOfLine(p), 0)
      .filter((other) => other.isExterior && !other.kind && pointInPolygon(p, wallPolygon(other)))
      .map(({ start, end, thickness }) => {
        const side = Math.sign(lineSignedDist(start, end, wallMiddle(wall)));
        const turn = Math.abs(cross(direction, wallDirection({ start, end })));
        return turn > 0.5 ? HAIR + (thickness / 2 - side * lineSignedDist(start, end, p)) / turn : 0;
      });
    return end + back * Math.max(0, ...hidden);
  };
  return [seenFrom(-wall.startExt, 1), seenFrom(wallLength(wall) + wall.endExt, -1)];
}

/** Metres. */
const HAIR = 0.01;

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
