import type { StoreState } from "./state";

const PAGE = Date.now().toString(36);

/** The name of the work that an opening begins: this page's, and no other's. */
export const nameWork = (opened: number): string => `${PAGE}-${opened}`;

type State = Pick<StoreState, "project" | "ui">;

/**
 * Answers whether what is open now is open still: the same project with the same drawings or model. A step back to it
 * counts. The id alone doesn't tell: copies of a file share it, and another model leaves it.
 */
export function rememberOpened(state: () => State): () => boolean {
  const { id, floors, stageStamps } = state().project;
  const { opened } = state().ui;
  const loaded = stageStamps.import;
  const drawings = floors.map(({ dxf }) => dxf);
  return () => {
    const { project, ui } = state();
    if (project.id !== id || ui.opened !== opened) return false;
    if (!loaded || project.stageStamps.import === loaded) return true;
    // A load that only added a floor.
    return drawings.length > 0 && drawings.every((drawing) => project.floors.some(({ dxf }) => dxf === drawing));
  };
}
