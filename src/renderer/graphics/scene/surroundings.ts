import { bboxCenter, bboxSize } from "../../../shared/geometry/box";
import { add, mul, type Point, perp } from "../../../shared/geometry/vector";
import { dirVector } from "../../../shared/scene/directions";
import type { SurroundingItem, SurroundingsSheet } from "../../../shared/scene/surroundings";
import { neighbourSolids } from "../../../shared/site/neighbourSolids";
import { ASPHALT, plainMaterial } from "../kit/plainMaterial";
import { extrude, onlyLit, solid } from "../kit/solids";
import type { SceneBuild } from "../kit/types";
import { groundHeightOf, groundWallGeometry, roadGeometry } from "./onGround";
import { treeAt, treeOfHeight } from "./trees";

const NEIGHBOUR = plainMaterial("γειτονικό κτίριο", "#cfcac0", 0.9, { pattern: "plaster" });
const NEIGHBOUR_ROOF = plainMaterial("γειτονική στέγη", "#9a6a52", 0.85);

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/** Neighbouring buildings as plain masses, and what the surroundings sheet tells of trees, a street and a fence. */
export function addSurroundings(
  { bim, params, pool, root, geometries }: SceneBuild,
  sheet: SurroundingsSheet | null,
): void {
  const heightAt = groundHeightOf(bim);
  for (const { id, outline, baseZ, height } of neighbourSolids(bim, params.northAngleDeg, sheet)) {
    const name = `neighbour:${id}`;
    // On a slope the walls go down to the lowest corner.
    const foot = Math.min(baseZ, ...outline.map(([x, y]) => heightAt(x, y)));
    const top = baseZ + height;
    root.add(
      extrude(outline, top - foot, pool.outdoors(NEIGHBOUR), foot, geometries, name),
      extrude(outline, 0.25, pool.outdoors(NEIGHBOUR_ROOF), top, geometries, name),
    );
  }

  const centre = bboxCenter(bim.bbox);
  const half = Math.max(...bboxSize(bim.bbox)) / 2;

  const addTrees = (anchor: Point, across: Point, { height }: SurroundingItem, name: string) => {
    for (let k = 0; k < 3; k++) {
      const place = add(anchor, mul(across, (k - 1) * 4.5));
      const shape = treeOfHeight(clamp(height ?? 5 + (k % 2), 3, 9));
      root.add(...treeAt(place, heightAt(...place), shape, name, pool, geometries));
    }
  };
  const addRoad = (anchor: Point, across: Point, name: string) => {
    const surface = roadGeometry([add(anchor, mul(across, -30)), add(anchor, mul(across, 30))], 6, heightAt);
    if (surface) root.add(onlyLit(solid(surface, pool.outdoors(ASPHALT), geometries, name)));
  };
  const addFence = (anchor: Point, across: Point, item: SurroundingItem, name: string) => {
    const height = clamp(item.height ?? 1.6, 0.6, 3);
    const ends = [-1, 1].map((side) => add(anchor, mul(across, side * (half + 5))));
    const wall = groundWallGeometry(ends[0], ends[1], 0.2, { height, depth: 0 }, heightAt);
    root.add(solid(wall, pool.outdoors(NEIGHBOUR), geometries, name));
  };

  for (const [i, item] of (sheet?.items ?? []).entries()) {
    // The survey's own lines are drawn already.
    if (item.source === "survey") continue;
    const away = dirVector(item.dir, params.northAngleDeg);
    const anchor = add(centre, mul(away, item.distance ?? half + (item.kind === "road" ? 9 : 10)));
    if (item.kind === "trees") addTrees(anchor, perp(away), item, `trees:${i}`);
    if (item.kind === "road" && !bim.site?.roads.length) addRoad(anchor, perp(away), `road:${i}`);
    if (item.kind === "fence") addFence(anchor, perp(away), item, `fence:${i}`);
  }
}
