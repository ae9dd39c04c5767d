import type { Ring } from "../../geometry/polygon";
import type { PlanAnalysis } from "../analysis/types";
import { standsOnFloor } from "./outlines";
import { rememberPerPlan } from "./rememberPerPlan";

/** The ground storey's plan as other storeys repeat it: what stands in its garden would hang in the air there. */
export const withoutGarden = rememberPerPlan((plan): PlanAnalysis => {
  const { col } = plan;
  if (!plan.slabRing) return plan;
  const held = <Drawn extends { points: Ring }>(drawn: readonly Drawn[]) =>
    drawn.filter(({ points }) => standsOnFloor(points, plan));
  const kept = {
    columnPolys: held(col.columnPolys),
    pergolaPolys: held(col.pergolaPolys),
    railingPaths: held(col.railingPaths),
    parapetPaths: held(col.parapetPaths),
  };
  const isSame = (Object.keys(kept) as (keyof typeof kept)[]).every((list) => kept[list].length === col[list].length);
  return isSame ? plan : { ...plan, col: { ...col, ...kept } };
});

/** The same for a storey below it: balconies would lie in the earth. */
export const asCellar = rememberPerPlan((plan) => withoutGarden({ ...plan, col: { ...plan.col, balconyPolys: [] } }));
