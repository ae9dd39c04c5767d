import { polygonArea } from "../../geometry/polygon";
import { round } from "../../geometry/vector";
import type { PlanAnalysis } from "../analysis/types";
import { withFloorsOnColumns } from "../groundOutlines";
import type { BimStats } from "../model";
import { netArea } from "../spaces";
import type { Elements } from "./elements";
import { outlines } from "./outlines";
import type { StoreyPlan } from "./storeys";

/** Counts and measures of what was built. `levels` from the lowest up; `plans` is how many plans it was built from. */
export function statistics(elements: Elements, levels: readonly StoreyPlan[]): BimStats {
  const { walls, openings, slabs, spaces } = elements;
  const lowest = levels[0].plan;
  return {
    walls: walls.length,
    doors: openings.filter((opening) => opening.kind === "door").length,
    windows: openings.filter((opening) => opening.kind === "window").length,
    spaces: spaces.length,
    columns: elements.columns.length,
    slabs: slabs.length,
    stairs: elements.stairs.length,
    balconies: slabs.filter((slab) => slab.kind === "balcony").length,
    beams: elements.beams.length,
    casework: elements.casework.length,
    siteElements: elements.siteElements.length,
    parapets: walls.filter((wall) => wall.kind === "parapet").length,
    fences: walls.filter((wall) => wall.kind === "fence").length,
    levels: elements.levels.length,
    storeys: levels.length,
    footprintArea: round(footprintArea(levels, elements), 1),
    totalArea: netArea(elements),
    pairCoverage: round(lowest.pairCoverage, 2),
    ...wallThicknesses(lowest),
  };
}

/** Of all buildings on the ground; 0 where the top storey has no outline. */
function footprintArea(levels: readonly StoreyPlan[], { columns }: Elements): number {
  const top = outlines(levels[levels.length - 1].plan);
  const ground = levels.find(({ isGround }) => isGround);
  if (top.length === 0) return 0;
  const posts = columns.filter(({ storey }) => storey === ground?.storey.index);
  const above = ground?.above ? outlines(ground.above) : [];
  const onGround = ground ? withFloorsOnColumns(outlines(ground.plan), above, posts) : [];
  return (onGround.length > 0 ? onGround : top).reduce((sum, ring) => sum + Math.abs(polygonArea(ring)), 0);
}

/** The four most common ones, with their share of all wall length. */
const wallThicknesses = ({ thicknessModes }: PlanAnalysis): BimStats =>
  Object.fromEntries(
    thicknessModes.slice(0, 4).flatMap(({ thickness, share }, k) => [
      [`wallThickness${k + 1}`, thickness],
      [`wallThickness${k + 1}Share`, round(share, 2)],
    ]),
  );

export function warnAboutThicknesses({ thicknessModes }: PlanAnalysis, warnings: string[]): void {
  if (thicknessModes.length <= 5) return;
  warnings.push(
    `Βρέθηκαν ${thicknessModes.length} διαφορετικά πάχη τοίχων — έλεγξε αν κάποια layers (π.χ. επενδύσεις, γραμμές προβολής) πρέπει να αγνοηθούν.`,
  );
}
