import type { PlanSegment } from "./types";

/** Coverage diagrams, outlines, elevations, sections, auxiliary lines, grids, axes. */
const NO_PLAN =
  /(kal[iy]ps|καλυψ|κάλυψ|coverage|outline|(^|[^a-z])ops|οψ|όψ|elev|(^|[^a-z])tom|τομ|sect|voith|βοηθ|aux|grid|axis|άξον|αξον)/i;

/**
 * A test that refuses the lines of layers whose names speak of something else than a plan, or match `others`. Each name
 * is matched once, however many lines it has.
 */
export function onPlanLayers(others?: RegExp): (segment: PlanSegment) => boolean {
  const refused = new Map<string, boolean>();
  return ({ layer }) => {
    let isRefused = refused.get(layer);
    if (isRefused === undefined) {
      isRefused = NO_PLAN.test(layer) || Boolean(others?.test(layer));
      refused.set(layer, isRefused);
    }
    return !isRefused;
  };
}
