import { round } from "../../geometry/vector";
import { wallLength } from "./measures";
import type { WallAxis } from "./wallAxis";

/** A thickness that many walls of a plan share. */
export interface ThicknessMode {
  /** Metres, to 5 mm. */
  thickness: number;
  /** Metres of wall. */
  length: number;
  /** Of the plan's whole wall length, 0 to 1. */
  share: number;
}

interface Cluster {
  /** Thickness times length, summed: divided by `length` it gives the mean. */
  weighted: number;
  length: number;
  min: number;
  max: number;
}

/**
 * Snaps measured thicknesses to those that dominate the plan (0.248 and 0.252 become 0.25), so that joins, offsets
 * and quantities agree. Modes come longest first; walls that keep their thickness stay the same records.
 */
export function regularizeThickness(
  walls: readonly WallAxis[],
  tol = 0.015,
): { walls: WallAxis[]; modes: ThicknessMode[] } {
  const clusters = clusterThicknesses(walls, tol);
  const total = clusters.reduce((sum, cluster) => sum + cluster.length, 0) || 1;
  const modes = clusters
    .map((cluster) => ({ ...cluster, thickness: Math.round(mean(cluster) * 200) / 200 }))
    .sort((a, b) => b.length - a.length);
  const snapped = walls.map((wall) => {
    const mode = modes.find(({ min, max }) => wall.thickness >= min - 1e-9 && wall.thickness <= max + 1e-9);
    return !mode || mode.thickness === wall.thickness ? wall : { ...wall, thickness: mode.thickness };
  });
  return {
    walls: snapped,
    modes: modes.map(({ thickness, length }) => ({ thickness, length: round(length, 2), share: length / total })),
  };
}

/** One-dimensional clustering: walls in order of thickness, each joining the last cluster while it is close. */
function clusterThicknesses(walls: readonly WallAxis[], tol: number): Cluster[] {
  const sorted = walls.filter((wall) => wall.thickness > 0).sort((a, b) => a.thickness - b.thickness);
  const clusters: Cluster[] = [];
  for (const wall of sorted) {
    const { thickness } = wall;
    const length = wallLength(wall);
    const last = clusters.at(-1);
    if (last && thickness - last.min <= 2 * tol && thickness - mean(last) <= tol) {
      last.weighted += thickness * length;
      last.length += length;
      last.max = thickness;
    } else {
      clusters.push({ weighted: thickness * length, length, min: thickness, max: thickness });
    }
  }
  return clusters;
}

const mean = (cluster: Cluster): number => (cluster.length > 0 ? cluster.weighted / cluster.length : cluster.min);
