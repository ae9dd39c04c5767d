import type { BimModel, Wall } from "../../../shared/bim/model";
import { solidEdge } from "../details/edges";
import { COPING } from "../details/siteElements";
import { wallName } from "../kit/names";
import { solid } from "../kit/solids";
import type { SceneBuild } from "../kit/types";
import { groundHeightOf, groundWallGeometry } from "./onGround";

/** A drawn wall round a surveyed plot goes up and down with the land; elsewhere it stands level, as other walls do. */
export const followsGround = ({ kind }: Wall, { site }: BimModel): boolean => kind === "fence" && !!site?.terrain;

/** Metres into the earth, and of the stones on top: how thick they are, and how far they stand out. */
const DEPTH = 0.3;
const STONE = { thickness: 0.05, out: 0.06 };

export function addPlotFence({ bim, setup, pool, root, geometries }: SceneBuild, wall: Wall): void {
  const { height, thickness } = wall;
  const { start, end } = solidEdge(wall, bim);
  const heightAt = groundHeightOf(bim);
  const body = groundWallGeometry(start, end, thickness, { height, depth: DEPTH }, heightAt);
  const stones = { height: height + STONE.thickness, depth: -height };
  const coping = groundWallGeometry(start, end, thickness + STONE.out, stones, heightAt);
  root.add(
    solid(body, pool.outdoors(setup.materials.exteriorWall), geometries, wallName(wall)),
    solid(coping, pool.outdoors(COPING), geometries, `coping:${wall.id}`),
  );
}
