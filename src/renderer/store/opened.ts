import type { Project } from "../../shared/project/project";
import type { StoreState } from "./state";

const PAGE = Date.now().toString(36);

/** The name of the work that an opening begins: this page's, and no other's. */
export const nameWork = (opened: number): string => `${PAGE}-${opened}`;

type State = Pick<StoreState, "project" | "ui">;

/**
 * Answers whether what is open now is open still: the same project with the same drawings or model. A step back to it
 * counts.
 */
export function rememberOpened(state: () => State): () => boolean {
  const { project, ui } = state();
  return () => state().ui.opened === ui.opened && isSameBuilding(project, state().project);
}

/** Of two records of the open project: whether no other drawing or model has taken the first one's place. */
export function isSameBuilding({ floors, bim, stageStamps }: Project, now: Project): boolean {
  const isEmpty = floors.length === 0 && !bim;
  if (isEmpty || now.stageStamps.import === stageStamps.import) return true;
  // A load that only added a floor.
  return floors.length > 0 && floors.every(({ dxf }) => now.floors.some((floor) => floor.dxf === dxf));
}
