import { bboxOfPoints } from "../../geometry/box";
import { ccw, pointInPolygon, polygonArea, type Ring } from "../../geometry/polygon";
import { distPointSeg } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import type { Column } from "../model";
import { wallMiddle } from "../walls/measures";
import { wallPolygon } from "../walls/wallAxis";
import { outlines } from "./storeyElements";
import type { StoreyPlan } from "./storeys";

/** Free-standing posts carry a pergola or a porch, not the storey above. */
export const POST_HEIGHT = 2.6;

/** Drawn columns, then the walls that are too short to be any. */
export function storeyColumns(level: StoreyPlan, warnings: string[]): Column[] {
  const { storey, plan, wallHeight } = level;
  const column = (id: string, polygon: Ring, height = wallHeight): Column => ({
    id,
    storey: storey.index,
    polygon,
    elevation: storey.elevation,
    height,
  });
  const rings = plan.col.columnPolys.map(({ points }) => points);
  const columns = rings.flatMap((ring, k) =>
    ring.length >= 3 && Math.abs(polygonArea(ring)) < 4 && !isRepeated(ring, rings.slice(0, k))
      ? column(`C${storey.index}-${k}`, ccw(ring))
      : [],
  );
  // From the ground storey down, a pier outside the walls stands on the earth.
  const floor = storey.elevation > 0 ? outlines(plan) : [];
  let floating = 0;
  for (const [k, pier] of plan.piers.entries()) {
    const middle = wallMiddle(pier);
    if (floor.length > 0 && !floor.some((ring) => pointInPolygon(middle, ring))) {
      floating++;
      continue;
    }
    const isPost = level.isGround && plan.slabRing && standsApart(middle, plan.slabRing);
    const height = isPost ? Math.min(POST_HEIGHT, wallHeight) : wallHeight;
    columns.push(column(`P${storey.index}-${k}`, wallPolygon(pier), height));
  }
  if (floating > 0) {
    warnings.push(
      `${storey.name}: ${floating} κολωνάκια έξω από το περίγραμμα του ορόφου παραλείφθηκαν (θα αιωρούνταν — συνήθως στοιχεία του κάτω ορόφου σχεδιασμένα αχνά).`,
    );
  }
  return columns;
}

/** A column is often drawn by its outline and by the hatch in it. */
function isRepeated(ring: Ring, others: readonly Ring[]): boolean {
  const box = bboxOfPoints(ring);
  return others.some((other) => {
    const otherBox = bboxOfPoints(other);
    return box !== null && otherBox !== null && SIDES.every((side) => Math.abs(box[side] - otherBox[side]) < 0.02);
  });
}

const SIDES = ["minX", "minY", "maxX", "maxY"] as const;

const standsApart = (p: Point, ring: Ring): boolean =>
  !pointInPolygon(p, ring) && ring.every((a, i) => distPointSeg(p, a, ring[(i + 1) % ring.length]) >= 0.6);
