import type { BimModel } from "../../../shared/bim/model";
import { perRecord } from "../../../shared/perRecord";
import type { SceneSetup } from "../../../shared/scene/setup";

/** The building without what would stand before it on an elevation: walls round the plot, trees, neighbours. */
export const buildingAlone = perRecord((bim: BimModel): BimModel => {
  const { walls, site } = bim;
  return {
    ...bim,
    walls: walls.filter(({ kind }) => kind !== "fence"),
    ...(site && { site: { ...site, boundary: null, roads: [], trees: [], neighbours: [], neighbourHeights: [] } }),
  };
});

/** Its scene without people, cars and plants. */
export const sceneAlone = perRecord((setup: SceneSetup): SceneSetup => {
  const context = { ...setup.context, trees: false, people: 0, car: false, planters: false };
  return { ...setup, context };
});
