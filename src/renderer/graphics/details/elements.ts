import { inRooms } from "../kit/materialPool";
import { box } from "../kit/solids";
import type { SceneBuild } from "../kit/types";
import { followsGround } from "../scene/plotFence";
import { addBeams } from "./beams";
import { addCasework } from "./casework";
import { solidEdge } from "./edges";
import { addSiteElements, COPING } from "./siteElements";

/** What a building carries besides its shell: beams, built-in furniture, and what stands on its roof and plot. */
export function addElements(build: SceneBuild): void {
  addBeams(build);
  addCasework(inRooms(build));
  addSiteElements(build);
  addCopings(build);
}

/** Stones on the tops of garden walls and parapets. */
function addCopings({ bim, pool, root, geometries }: SceneBuild): void {
  for (const wall of bim.walls) {
    if (!wall.kind || wall.kind === "plinth" || followsGround(wall, bim)) continue;
    const { length, midpoint, angle } = solidEdge(wall, bim);
    const size = [length + 0.06, wall.thickness + 0.06, 0.05] as const;
    const z = wall.elevation + wall.height + 0.025;
    root.add(box(...size, ...midpoint, z, pool.outdoors(COPING), geometries, angle, `coping:${wall.id}`));
  }
}
