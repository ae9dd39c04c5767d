import { boxOfLine } from "../../../shared/bim/geometry/boxIndex";
import type { BimModel, Wall } from "../../../shared/bim/model";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { outwardOf } from "../../../shared/bim/outside/outwardSide";
import { add, cross, dist, dot, mul, norm, sub } from "../../../shared/geometry/vector";

/** Metres: what is flush with a wall hides behind its plaster instead of flickering through it. */
export const PLASTER = 0.006;

/** Faces closer than this are in one plane. */
const SAME = 0.004;
/** Walls in line share less than this at their joint. */
const LEAST_SHARED = 0.15;

/** An inner wall or a pillar read as one, drawn so that it doesn't show in the face of a facade that runs along it. */
export function behindFacade(wall: Wall, bim: BimModel): Wall {
  if (wall.isExterior) return wall;
  const along = norm(sub(wall.end, wall.start));
  for (const facade of modelIndex(bim).wallsNear(wall.storey, boxOfLine(wall.start, wall.end), wall.thickness)) {
    if (!facade.isExterior || Math.abs(cross(along, norm(sub(facade.end, facade.start)))) > 0.01) continue;
    const [from, to] = [facade.start, facade.end].map((p) => dot(sub(p, wall.start), along)).sort((a, b) => a - b);
    if (Math.min(to, dist(wall.start, wall.end)) - Math.max(from, 0) < LEAST_SHARED) continue;
    const outward = outwardOf(facade, bim);
    const face = dot(sub(facade.start, wall.start), outward) + facade.thickness / 2;
    if (Math.abs(face - wall.thickness / 2) > SAME) continue;
    const inward = mul(outward, -PLASTER / 2);
    return {
      ...wall,
      start: add(wall.start, inward),
      end: add(wall.end, inward),
      thickness: wall.thickness - PLASTER,
    };
  }
  return wall;
}
