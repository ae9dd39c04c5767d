import { bboxCenter, bboxOfPoints } from "../../geometry/box";
import { pointInPolygon, type Ring } from "../../geometry/polygon";
import { polygonize } from "../geometry/planarFaces";
import type { OpeningCluster } from "../plan/types";
import { isNear } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { wallComponents } from "../walls/wallComponents";

/**
 * The walls round a plot, drawn on the layer of the house: a ring without rooms or windows of its own, around walls
 * that have windows. Without windows inside it, the ring is a hall around its core.
 */
export function gardenWalls(axes: readonly WallAxis[], openings: readonly OpeningCluster[]): ReadonlySet<number> {
  const groups = wallComponents(axes, 0.3).map((members) => ({ members, walls: members.map((i) => axes[i]) }));
  if (groups.length < 2) return new Set();
  const windows = openings.filter(({ kind }) => kind === "window").flatMap(({ points }) => bboxOfPoints(points) ?? []);
  const hasWindows = (walls: readonly WallAxis[]) =>
    windows.some((box) => walls.some((wall) => isNear(bboxCenter(box), wall, wall.thickness / 2 + 0.25)));
  const houses = groups.filter(({ walls }) => hasWindows(walls));
  const gardens = groups.filter((group) => {
    if (houses.length === 0 || houses.includes(group)) return false;
    const plot = singleRoom(group.walls);
    return plot && houses.some(({ walls }) => walls.every(({ start }) => pointInPolygon(start, plot)));
  });
  return new Set(gardens.flatMap(({ members }) => members));
}

function singleRoom(walls: readonly WallAxis[]): Ring | null {
  const { faces } = polygonize(walls.map(({ start, end }, ref) => ({ a: start, b: end, ref })));
  return faces.length === 1 ? faces[0].ring : null;
}
