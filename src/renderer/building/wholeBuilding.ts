import { useEffect, useState } from "react";
import { plansFromFloors } from "../../shared/bim/params";
import type { Project } from "../../shared/project/project";
import { wholePlan, withWholePlan } from "../../shared/project/wholePlan";
import { messageOf } from "../../shared/text/messageOf";
import { fewAtOnce } from "../lib/fewAtOnce";
import { store, useStore } from "../store/store";
import { knowPlan } from "./buildModel";

/**
 * The project as tables and building files tell it. A 3D plan shows its floors one at a time and cut open: they tell of
 * the building, with all its floors at full height.
 */
export async function asWholeBuilding(project: Project): Promise<Project> {
  const whole = wholePlan(project);
  if (!whole) return project;
  await fewAtOnce(plansFromFloors(whole.levels.map(({ floor }) => floor)), (plan) => knowPlan(plan));
  return withWholePlan(project, whole);
}

/** The same of the open project; null while it is put together. */
export function useWholeBuilding(): Project | null {
  const project = useStore((state) => state.project);
  const [building, setBuilding] = useState<Project | null>(null);
  const { plan3d, floors, params } = project;
  // biome-ignore lint/correctness/useExhaustiveDependencies: nothing else of the project changes the building
  useEffect(() => {
    setBuilding(null);
    if (!plan3d) return;
    let isLeft = false;
    asWholeBuilding(project).then(
      (whole) => isLeft || setBuilding(whole),
      (error) => isLeft || store().setError(`Σφάλμα κατασκευής BIM: ${messageOf(error)}`),
    );
    return () => {
      isLeft = true;
    };
  }, [plan3d, floors, params]);
  return plan3d ? building : project;
}
