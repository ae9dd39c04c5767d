import type { Segment } from "../../geometry/segment";
import { wallStrips } from "../roles/wallStrips";
import { isNear, pointBetween } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";
import type { OpenSide } from "./openSides";

/** Metres: half a brick, plastered. */
const THICKEST = 0.16;
const SHORTEST = 0.5;

/** Double lines that are no wall of the house: parapets, railings and fronts of glass, but furniture, too. */
export function thinWalls(lines: readonly Segment[], walls: readonly WallAxis[]): OpenSide[] {
  const index = new WallIndex(walls);
  const isInWall = ({ a, b }: Segment) =>
    [0.2, 0.5, 0.8].every((share) => {
      const p = pointBetween(a, b, share);
      return index.near(index.thickest, p).some((wall) => isNear(p, wall, wall.thickness / 2 + 0.05));
    });
  return wallStrips(lines).filter((strip) => strip.thickness < THICKEST && strip.length > SHORTEST && !isInWall(strip));
}
