import { convexHull } from "../../geometry/hull";
import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { dist, type Point } from "../../geometry/vector";
import { polygonize } from "../geometry/planarFaces";
import { distToRing } from "../geometry/ringEdges";
import { isNear, wallLength } from "../walls/measures";
import { type WallAxis, wallPolygon } from "../walls/wallAxis";
import { wallComponents } from "../walls/wallComponents";

interface Group {
  members: number[];
  walls: WallAxis[];
}

/**
 * The walls round a plot, drawn on the layer of the house: a ring without rooms or windows of its own, around walls
 * that have windows. Without windows inside it, the ring is a hall around its core. Where gates break the ring, its
 * pieces still lie round the house on all sides.
 */
export function gardenWalls(axes: readonly WallAxis[], windowsOf: () => readonly Point[]): ReadonlySet<number> {
  const groups = wallComponents(axes, 0.3).map((members): Group => ({ members, walls: members.map((i) => axes[i]) }));
  if (groups.length < 2) return new Set();
  const windows = windowsOf();
  const hasWindows = ({ walls }: Group) =>
    windows.some((p) => walls.some((wall) => isNear(p, wall, wall.thickness / 2 + 0.25)));
  const houses = groups.filter(hasWindows);
  const others = groups.filter((group) => !houses.includes(group));
  const gardens = others.filter(({ walls }) => {
    const plot = facesOf(walls).length === 1 ? facesOf(walls)[0] : null;
    return plot && houses.some((house) => house.walls.every(({ start }) => pointInPolygon(start, plot)));
  });
  const fences = houses.flatMap((house) => fenceRound(house, others));
  return new Set([...gardens, ...fences].flatMap(({ members }) => members));
}

const facesOf = (walls: readonly WallAxis[]): Ring[] =>
  polygonize(walls.map(({ start, end }, ref) => ({ a: start, b: end, ref }))).faces.map(({ ring }) => ring);

const hullOf = (groups: readonly Group[]): Ring =>
  convexHull(groups.flatMap(({ walls }) => walls.flatMap(wallPolygon)));

/** Metres. What stands nearer to a house with both ends is a part of it, between two windows. */
const BESIDE_HOUSE = 1.5;

/** Metres; the piers of a fence are shorter. */
const SHORTEST_CROSS_WALL = 1;

/** Whether walls lead in three directions from one place, as in a shed that is open on one side. */
function hasCrossWall(walls: readonly WallAxis[]): boolean {
  const long = walls.filter((wall) => wallLength(wall) > SHORTEST_CROSS_WALL);
  const waysFrom = (p: Point) =>
    long
      .filter((wall) => isNear(p, wall, wall.thickness / 2 + 0.05))
      .reduce(
        (ways, { start, end }) => ways + (Math.min(dist(p, start), dist(p, end)) < SHORTEST_CROSS_WALL ? 1 : 2),
        0,
      );
  return long.some(({ start, end }) => waysFrom(start) > 2 || waysFrom(end) > 2);
}

/** The pieces of wall that together lie round a house; none where a side is open. */
function fenceRound(house: Group, others: readonly Group[]): Group[] {
  const inner = hullOf([house]);
  const isOfHouse = (p: Point) => pointInPolygon(p, inner) || distToRing(p, inner) < BESIDE_HOUSE;
  const outside = others.filter(
    ({ walls }) =>
      !walls.every(({ start, end }) => isOfHouse(start) && isOfHouse(end)) &&
      facesOf(walls).length < 2 &&
      !hasCrossWall(walls),
  );
  if (outside.length === 0) return [];
  const plot = hullOf(outside);
  return inner.every((corner) => pointInPolygon(corner, plot)) ? outside : [];
}
