import { type BBox, bboxOfPoints } from "../../geometry/box";
import { ccw, pointInPolygon, type Ring } from "../../geometry/polygon";
import { type Point, round } from "../../geometry/vector";
import { counted } from "../../text/counted";
import { findByPlace } from "../geometry/boxIndex";
import { distToRing } from "../geometry/ringEdges";
import type { Column } from "../model";
import { wallMiddle } from "../walls/measures";
import { isColumnSized } from "../walls/throughColumns";
import { wallPolygon } from "../walls/wallAxis";
import { floorsOf, outlines } from "./outlines";
import { rememberPerPlan } from "./rememberPerPlan";
import { footOf, type StoreyPlan } from "./storeys";

/** Free-standing posts with no floor over them carry a pergola or a porch. */
export const POST_HEIGHT = 2.6;

/** Drawn columns, then the walls that are too short to be any. */
export function storeyColumns(level: StoreyPlan, warnings: string[]): Column[] {
  const { storey, plan, wallHeight } = level;
  const column = (id: string, polygon: Ring, height = wallHeight): Column => {
    const elevation = footOf(polygon, level);
    return { id, storey: storey.index, polygon, elevation, height: round(height + storey.elevation - elevation, 3) };
  };
  const columns = drawnColumns(plan).map(({ place, ring }) => column(`C${storey.index}-${place}`, ring));
  // From the ground storey down, a pier outside the walls stands on the earth.
  const floor = storey.elevation > 0 ? outlines(plan) : [];
  const ceiling = level.above ? floorsOf(level.above) : [];
  let floating = 0;
  for (const [k, pier] of plan.piers.entries()) {
    const middle = wallMiddle(pier);
    if (floor.length > 0 && !floor.some((ring) => pointInPolygon(middle, ring))) {
      floating++;
      continue;
    }
    const carries = ceiling.some((ring) => pointInPolygon(middle, ring));
    const isPost = level.isGround && !carries && plan.slabRing && standsApart(middle, plan.slabRing);
    const height = isPost ? Math.min(POST_HEIGHT, wallHeight) : wallHeight;
    columns.push(column(`P${storey.index}-${k}`, wallPolygon(pier), height));
  }
  if (floating > 0) {
    warnings.push(
      `${storey.name}: ${counted(floating, "κολωνάκι έξω από το περίγραμμα του ορόφου παραλείφθηκε (θα αιωρούνταν", "κολωνάκια έξω από το περίγραμμα του ορόφου παραλείφθηκαν (θα αιωρούνταν")} — συνήθως στοιχεία του κάτω ορόφου σχεδιασμένα αχνά).`,
    );
  }
  return columns;
}

interface DrawnColumn {
  /** In the plan's list. */
  place: number;
  ring: Ring;
  box: BBox;
}

/** Each column once: many are drawn by their outline and by the hatch in it. */
const drawnColumns = rememberPerPlan(({ col }): DrawnColumn[] => {
  const columns = col.columnPolys.flatMap(({ points }, place): DrawnColumn[] => {
    const box = bboxOfPoints(points);
    return box && points.length >= 3 && isColumnSized(points) ? [{ place, ring: ccw(points), box }] : [];
  });
  const near = findByPlace(columns, ({ box }) => box);
  return columns.filter((column) => near(column.box).find((other) => isSameBox(other.box, column.box)) === column);
});

const SIDES = ["minX", "minY", "maxX", "maxY"] as const;
const isSameBox = (a: BBox, b: BBox): boolean => SIDES.every((side) => Math.abs(a[side] - b[side]) < 0.02);

const standsApart = (p: Point, ring: Ring): boolean => !pointInPolygon(p, ring) && distToRing(p, ring) >= 0.6;
