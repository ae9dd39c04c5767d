import { boxOfLine } from "../bim/geometry/boxIndex";
import type { BimModel, Opening, Wall } from "../bim/model";
import { modelIndex } from "../bim/outside/modelIndex";
import { outwardOf } from "../bim/outside/outwardSide";
import { innerStretches, type WallStretch, wallStretches } from "../bim/outside/wallStretches";
import { groundHeight } from "../bim/terrainHeight";
import { along, wallDirection, wallMiddle } from "../bim/walls/measures";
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
  /** What of a facade stands above the ground: there alone its side matters. */
  inTheOpen?: { net: number; glazing: number };
}

export function measureWall(wall: Wall, openings: readonly Opening[], bim: BimModel): MeasuredWall[] {
  const outward = wall.kind ? undefined : outwardOf(wall, bim);
  const stretches = joined(wall.isExterior ? wallStretches(wall, bim) : innerStretches(wall, bim));
  const stretchOf = ({ offset, width }: Opening) =>
    Math.max(
      0,
      stretches.findLastIndex(({ from }) => from <= offset + width / 2),
    );
  return stretches.map(({ from, to, course }, i) => {
    const own = openings.filter((opening) => stretchOf(opening) === i);
    const isFacade = course !== "between";
    const side = outward && isFacade ? mul(outward, course === "turned" ? -1 : 1) : undefined;
    const start = side && i === 0 ? seenFrom(wall, side, from, 1, bim) : from;
    const end = side && i === stretches.length - 1 ? seenFrom(wall, side, to, -1, bim) : to;
    const length = Math.max(0, end - start);
    const gross = length * wall.height;
    const net = Math.max(0, gross - areaOfAll(own));
    return {
      isExterior: isFacade,
      ...(side && { outward: side, inTheOpen: inTheOpen(wall, side, [start, end], own, bim) }),
      openings: own,
      length,
      gross,
      net,
      volume: net * wall.thickness,
      glazing: areaOfAll(own.filter(isWindow)),
    };
  });
}

/**
 * Where along its axis the outer face of a wall begins to be seen from one of its ends, inwards by `back`: in the corner
 * between two wings its solid runs on into that of the other one.
 */
function seenFrom(wall: Wall, outward: Point, end: number, back: 1 | -1, bim: BimModel): number {
  const direction = wallDirection(wall);
  // A hair before the face, and before its end: clear of a wall that ends in the same corner.
  const p = along(along(wall.start, outward, wall.thickness / 2 + HAIR), direction, end + back * HAIR);
  const hidden = modelIndex(bim)
    .wallsNear(wall.storey, boxOfLine(p), 0)
    .filter((other) => !other.kind && pointInPolygon(p, wallPolygon(other)))
    .map(({ start, end, thickness }) => {
      const side = Math.sign(lineSignedDist(start, end, wallMiddle(wall)));
      const turn = Math.abs(cross(direction, wallDirection({ start, end })));
      return turn > 0.5 ? HAIR + (thickness / 2 - side * lineSignedDist(start, end, p)) / turn : 0;
    });
  return end + back * Math.max(0, ...hidden);
}

/** Metres. */
const HAIR = 0.01;

/** Metres between the places at which the ground before a facade is asked for its height. */
const STEP = 0.5;

function inTheOpen(
  wall: Wall,
  outward: Point,
  [from, to]: [number, number],
  openings: readonly Opening[],
  bim: BimModel,
): MeasuredWall["inTheOpen"] {
  const { elevation, height, thickness } = wall;
  const foot = along(wall.start, outward, thickness / 2 + HAIR);
  const groundAt = (t: number) => groundHeight(bim, along(foot, wallDirection(wall), t));
  const places = Math.max(1, Math.ceil((to - from) / STEP));
  let gross = 0;
  for (let i = 0; i < places; i++) {
    const buried = groundAt(from + ((i + 0.5) * (to - from)) / places) - elevation;
    gross += (Math.max(0, to - from) / places) * Math.min(height, Math.max(0, height - buried));
  }
  const seen = openings.filter(
    ({ offset, width, sill, height }) => elevation + sill + height > groundAt(offset + width / 2),
  );
  return { net: Math.max(0, gross - areaOfAll(seen)), glazing: areaOfAll(seen.filter(isWindow)) };
}

/** Neighbouring stretches on which the same is outside are one wall; a tip goes with the one beside it. */
function joined(stretches: readonly WallStretch[]): WallStretch[] {
  const joined: WallStretch[] = [];
  for (const [i, { from, to, course: own }] of stretches.entries()) {
    const last = joined.at(-1);
    const course = own === "tip" ? (last ?? stretches[i + 1]).course : own;
    if (last?.course === course) last.to = to;
    else joined.push({ from, to, course });
  }
  return joined;
}

export const areaOf = ({ width, height }: Opening): number => width * height;
export const isWindow = ({ kind }: Opening): boolean => kind === "window";
const areaOfAll = (openings: readonly Opening[]): number => openings.reduce((sum, one) => sum + areaOf(one), 0);
