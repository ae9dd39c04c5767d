import type { Annotation } from "../../../shared/bim/annotation";
import type { BimModel } from "../../../shared/bim/model";
import { OUTDOOR_KINDS } from "../../../shared/bim/notes/kinds";
import { perRecord } from "../../../shared/perRecord";
import type { SceneSetup } from "../../../shared/scene/setup";

/** The building without what would stand before it on an elevation: walls round the plot, garden furniture, neighbours. */
export const buildingAlone = perRecord((bim: BimModel): BimModel => {
  const { walls, site } = bim;
  return {
    ...bim,
    walls: walls.filter(({ kind }) => kind !== "fence"),
    furniture: [],
    ...(site && { site: { ...site, boundary: null, roads: [], trees: [], neighbours: [], neighbourHeights: [] } }),
  };
});

/** What is pinned on it, but for trees, people and cars. */
export const pinnedAlone = perRecord((annotations: readonly Annotation[]) =>
  annotations.filter(({ kind }) => !OUTDOOR_KINDS.has(kind)),
);

/** Its scene without people, cars and plants. */
export const sceneAlone = perRecord((setup: SceneSetup): SceneSetup => {
  const context = { ...setup.context, trees: false, people: 0, car: false, planters: false };
  return { ...setup, context };
});
