import type { PlanSegment } from "./types";

/** A test that refuses the lines of layers whose name matches. Each name is matched once, however many lines it has. */
export function exceptLayers(pattern: RegExp): (segment: PlanSegment) => boolean {
  const refused = new Map<string, boolean>();
  return ({ layer }) => {
    let isRefused = refused.get(layer);
    if (isRefused === undefined) {
      isRefused = pattern.test(layer);
      refused.set(layer, isRefused);
    }
    return !isRefused;
  };
}
