import type { Ring } from "../../geometry/polygon";
import type { PlanAnalysis } from "../analysis/types";
import { distToPolygon } from "../spaces";
import { outlines } from "./outlines";
import { rememberPerPlan } from "./rememberPerPlan";

/** Metres that a railing or a post may stand out beyond the floor that holds it. */
const OVERHANG = 0.3;

/** The ground storey's plan as other storeys repeat it: what stands in its garden would hang in the air there. */
export const withoutGarden = rememberPerPlan((plan): PlanAnalysis => {
  const { col } = plan;
  const floors = [...outlines(plan), ...col.balconyPolys.map(({ points }) => points)];
  if (!plan.slabRing) return plan;
  const held = <Drawn extends { points: Ring }>(drawn: readonly Drawn[]) =>
    drawn.filter(({ points }) => points.every((p) => floors.some((floor) => distToPolygon(p, floor) < OVERHANG)));
  const kept = {
    columnPolys: held(col.columnPolys),
    pergolaPolys: held(col.pergolaPolys),
    railingPaths: held(col.railingPaths),
    parapetPaths: held(col.parapetPaths),
  };
  const isSame = (Object.keys(kept) as (keyof typeof kept)[]).every((list) => kept[list].length === col[list].length);
  return isSame ? plan : { ...plan, col: { ...col, ...kept } };
});
