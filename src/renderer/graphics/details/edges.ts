import { boxOfLine } from "../../../shared/bim/geometry/boxIndex";
import type { BimModel, Wall } from "../../../shared/bim/model";
import { spanOf } from "../../../shared/bim/openings/openingPlace";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { isLeftOutward } from "../../../shared/bim/outside/outwardSide";
import { isNear } from "../../../shared/bim/walls/measures";
import { polygonArea, type Ring } from "../../../shared/geometry/polygon";
import { lineSignedDist, projParam } from "../../../shared/geometry/segment";
import { add, mul, norm, type Point, sub } from "../../../shared/geometry/vector";
import { edgeInfo } from "../kit/solids";

export interface Edge extends ReturnType<typeof edgeInfo> {
  start: Point;
  end: Point;
  /** Unit normal to the outside. */
  outward: Point;
}

/** The sides of a plan polygon, whichever way it runs. */
export function edgesOf(ring: Ring): Edge[] {
  const isClockwise = polygonArea(ring) < 0;
  return ring.map((start, i) => edgeBetween(start, ring[(i + 1) % ring.length], isClockwise));
}

function edgeBetween(start: Point, end: Point, isLeftOutside: boolean): Edge {
  const edge = edgeInfo(start, end);
  return { ...edge, start, end, outward: isLeftOutside ? edge.normal : mul(edge.normal, -1) };
}

/** The axis of a wall as far as its solid reaches, which fills corners. */
export function solidEdge(wall: Wall, bim: BimModel): Edge {
  const { start, end, startExt, endExt } = wall;
  const along = norm(sub(end, start));
  const isLeftOutside = isLeftOutward(wall, bim);
  return edgeBetween(sub(start, mul(along, startExt)), add(end, mul(along, endExt)), isLeftOutside);
}

/** The point at a distance along an edge and beside it. */
export function pointOn({ start, angle, outward }: Edge, along: number, out = 0): Point {
  return add(start, add([along * Math.cos(angle), along * Math.sin(angle)], mul(outward, out)));
}

/** A stretch of an edge, as distances from its start. */
export type Stretch = readonly [from: number, to: number];

/** What is left of an edge between the cuts; nothing shorter than 5 cm. */
export function stretchesBetween(cuts: readonly Stretch[], length: number): Stretch[] {
  const stretches: Stretch[] = [];
  let from = 0;
  const onEdge = cuts.filter(([start]) => start < length).sort((a, b) => a[0] - b[0]);
  for (const [start, end] of [...onEdge, [length, length]]) {
    if (start > from + 0.05) stretches.push([from, start]);
    from = Math.max(from, end);
  }
  return stretches;
}

/** From the axis of a wall to the edge of what stands at it. */
export const reachOf = ({ thickness }: Wall): number => thickness / 2 + 0.12;

/** Where the walls behind an edge are open between two heights. */
export function openingsBehind(
  { start, end }: Pick<Edge, "start" | "end">,
  storey: number,
  [bottom, top]: readonly [bottom: number, top: number],
  bim: BimModel,
): Stretch[] {
  const { wallsNear, openingsOfWall } = modelIndex(bim);
  const stretches: Stretch[] = [];
  for (const wall of wallsNear(storey, boxOfLine(start, end))) {
    for (const opening of openingsOfWall.get(wall.id) ?? []) {
      const sill = wall.elevation + opening.sill;
      if (sill >= top || sill + opening.height <= bottom) continue;
      const span = spanOf(opening, wall);
      const ends = [span.a, span.b];
      if (ends.some((point) => Math.abs(lineSignedDist(start, end, point)) > reachOf(wall))) continue;
      const [a, b] = ends.map((point) => projParam(start, end, point));
      stretches.push([Math.min(a, b), Math.max(a, b)]);
    }
  }
  return stretches;
}

/** Whether what hangs before an outer wall has the solid wall of one of these storeys behind it, and no room round it. */
export function isOnFacade(p: Point, storeys: readonly number[], bim: BimModel): boolean {
  const { wallsNear, openingsOfWall, roomAt } = modelIndex(bim);
  const isSolid = (wall: Wall) => {
    if (!wall.isExterior || wall.kind || !isNear(p, wall, wall.thickness / 2 + 0.1)) return false;
    const along = projParam(wall.start, wall.end, p);
    const openings = openingsOfWall.get(wall.id) ?? [];
    return openings.every(({ offset, width }) => along < offset - 0.1 || along > offset + width + 0.1);
  };
  return (
    storeys.some((storey) => wallsNear(storey, boxOfLine(p)).some(isSolid)) &&
    !storeys.some((storey) => roomAt(storey, p))
  );
}
