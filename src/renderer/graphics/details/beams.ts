import type { Beam, BimModel } from "../../../shared/bim/model";
import { distToWall } from "../../../shared/bim/walls/measures";
import { distPointSeg } from "../../../shared/geometry/segment";
import { add, mul, type Point, sub } from "../../../shared/geometry/vector";
import { box, edgeInfo } from "../kit/solids";
import type { SceneBuild } from "../kit/types";

/** A line within a wall may be drawn so far beside it, metres. */
const UNEVEN = 0.03;

/** Beams that can be seen: none that runs within a wall, and one where a drawing has several lines for one beam. */
export function addBeams({ bim, setup, params, pool, root, geometries }: SceneBuild): void {
  const built: Beam[] = [];
  // A slope passes through the upper edge of the slab: a beam on that edge would come out of the tiles.
  const slab = bim.roof && bim.roof.type !== "flat" ? params.slabThickness : 0.001;
  for (const beam of bim.beams ?? []) {
    if (placesAlong(beam).every((place) => isInWall(place, beam, bim) || isInBeam(place, beam, built))) continue;
    built.push(beam);
    const { id, width, depth, elevation } = beam;
    const { length, midpoint, angle } = edgeInfo(beam.start, beam.end);
    const material = pool.get(setup.materials.slabEdge);
    const height = Math.max(0.1, depth + 0.001 - slab);
    const z = elevation - slab - height / 2;
    root.add(box(length, width, height, ...midpoint, z, material, geometries, angle, `beam:${id}`));
  }
}

/** Its ends may stand out a little. */
const placesAlong = ({ start, end }: Beam): Point[] =>
  [0.05, 0.25, 0.5, 0.75, 0.95].map((share) => add(start, mul(sub(end, start), share)));

const isInWall = (place: Point, { storey }: Beam, { walls }: BimModel): boolean =>
  walls.some((wall) => wall.storey === storey && !wall.kind && distToWall(place, wall) < wall.thickness / 2 + UNEVEN);

const isInBeam = (place: Point, { storey }: Beam, beams: readonly Beam[]): boolean =>
  beams.some((other) => other.storey === storey && distPointSeg(place, other.start, other.end) < other.width / 2);
