import type { Mesh } from "three";
import type { Opening } from "../../../shared/bim/model";
import type { SceneSetup } from "../../../shared/scene/setup";
import { plainMaterial } from "../kit/plainMaterial";
import type { GeometryList, MaterialPool } from "../kit/types";
import { type OpeningSpan, openingParts, PROUD, SILL_STONE } from "./openingParts";

const THRESHOLD = plainMaterial("Κατώφλι", "#bdb7aa", 0.6);

/** An opening as a plan shows it: glass and thin frames in windows, a threshold and an open leaf in doors. */
export function planOpeningDetails(
  opening: Pick<Opening, "id" | "kind" | "swing">,
  { a, b, z0, z1, t }: OpeningSpan,
  { materials }: Pick<SceneSetup, "materials">,
  pool: MaterialPool,
  geometries: GeometryList,
  { glazed = false }: { glazed?: boolean } = {},
): Mesh[] {
  const width = b - a;
  const height = z1 - z0;
  if (width < 0.05) return [];
  const { meshes, add } = openingParts(opening.id, pool, geometries);
  const middle = (a + b) / 2;
  const centre = z0 + height / 2;
  const frame = pool.get(materials.frames);
  const depth = Math.min(t, 0.07);
  const addPane = (jamb: number) => {
    add("glass", pool.get(materials.glass), [width - 0.04, height, 0.014], [middle, centre, t / 2]);
    for (const x of [a + jamb / 2, b - jamb / 2]) add("frame", frame, [jamb, height, depth], [x, centre, t / 2]);
  };

  if (opening.kind === "window") {
    if (height < 0.03) return [];
    addPane(0.04);
    add("frame", frame, [width, 0.03, depth - 2 * PROUD], [middle, z0 + 0.015, t / 2]);
    add("frame", frame, [width, 0.025, 0.6 * depth], [middle, z1 - 0.0125, t / 2]);
    add("sill", pool.get(SILL_STONE), [width, 0.02, t + 0.04], [middle, z0 + 0.01, t / 2]);
    return meshes;
  }

  add("threshold", pool.get(THRESHOLD), [width, 0.012, t], [middle, 0.006, t / 2]);
  if (glazed && height >= 0.03) {
    addPane(0.05);
    add("frame", frame, [width, 0.04, depth - 2 * PROUD], [middle, z1 - 0.02, t / 2]);
    if (width > 1.3) add("frame", frame, [0.06, height, depth], [middle, centre, t / 2]);
  } else if (opening.swing && width <= 1.6) {
    const { hinge, side } = opening.swing;
    const leaf = Math.max(0.3, width - 0.04);
    const x = hinge === "end" ? b - 0.03 : a + 0.03;
    const z = side === "plus" ? t + leaf / 2 : -leaf / 2;
    add("door", pool.get(materials.doorLeaf), [0.04, Math.max(0.1, height - 0.02), leaf], [x, centre, z]);
  }
  return meshes;
}
