import { round } from "../../geometry/vector";
import type { SiteElement, Wall } from "../model";
import type { PlanCollection } from "../plan/types";
import { joinWalls } from "../walls/joinWalls";
import { wallLength } from "../walls/measures";
import { DEFAULT_WALL_OPTIONS, pairWalls } from "../walls/pairing";
import { regionWallFaces } from "../walls/regionFaces";
import type { WallAxis } from "../walls/wallAxis";
import { POST_HEIGHT } from "./columns";
import { rememberPerPlan } from "./rememberPerPlan";
import { ringWithin } from "./storeyElements";
import { footOf, type StoreyPlan } from "./storeys";
import { axesAlong, pathSegments, wallRecord } from "./wallRecord";

type SiteKind = SiteElement["kind"];

interface SiteRule {
  kind: SiteKind;
  id: string;
  polygons: keyof PlanCollection & `${SiteKind}Polys`;
  /** Stands on the earth, so far above it. Absent: on every storey's floor. */
  ground?: number;
  onlyWholeBuilding?: true;
  height: number;
  /** m² */
  largest: number;
}

const SITE_RULES: readonly SiteRule[] = [
  { kind: "pergola", id: "PG", polygons: "pergolaPolys", height: POST_HEIGHT, largest: 400 },
  { kind: "chimney", id: "CH", polygons: "chimneyPolys", onlyWholeBuilding: true, height: 0.8, largest: 4 },
  { kind: "skylight", id: "SK", polygons: "skylightPolys", onlyWholeBuilding: true, height: 0.3, largest: 30 },
  { kind: "pool", id: "PL", polygons: "poolPolys", ground: -0.05, height: 1.5, largest: 300 },
  { kind: "planter", id: "PT", polygons: "planterPolys", ground: 0, height: 0.45, largest: 60 },
  { kind: "paving", id: "PV", polygons: "pavingPolys", ground: 0, height: 0.03, largest: 2000 },
];

/** `isCut`: a 3D plan, open at the top. */
export function siteElements(level: StoreyPlan, isCut: boolean): SiteElement[] {
  const { storey, plan, wallHeight, isGround, yard } = level;
  const rules = SITE_RULES.filter(
    (rule) => (rule.ground === undefined || isGround) && !(isCut && rule.onlyWholeBuilding),
  );
  return rules.flatMap(({ kind, id, polygons, ground, height, largest }) =>
    plan.col[polygons].flatMap(({ points }, k) => {
      const polygon = ringWithin(points, 0.04, largest);
      if (!polygon) return [];
      const place = { id: `${id}${storey.index}-${k}`, storey: storey.index, kind, polygon };
      if (ground !== undefined) return { ...place, elevation: round(yard + ground, 3), height };
      const elevation = kind === "pergola" ? footOf(polygon, level) : storey.elevation;
      const top = storey.elevation + (kind === "pergola" ? Math.min(height, wallHeight) : height);
      return { ...place, elevation, height: round(top - elevation, 3) };
    }),
  );
}

/** The ground plan's fences: walls between two drawn faces, or else a wall along every line. */
export function fences({ storey, plan, yard }: StoreyPlan, height: number): Wall[] {
  const place = {
    storey: storey.index,
    height,
    elevation: yard,
    isExterior: true,
    isPartition: false,
    kind: "fence" as const,
  };
  const paired = pairedFences(plan);
  if (paired.length > 0) {
    return paired.flatMap((axis, k) =>
      wallLength(axis) < 0.3 ? [] : wallRecord(axis, { ...place, id: `FN${storey.index}-r${k}` }),
    );
  }
  return plan.col.fencePaths.flatMap((path, k) =>
    axesAlong(path, 0.25).flatMap((axis, j) =>
      wallLength(axis) < 0.15 ? [] : wallRecord(axis, { ...place, id: `FN${storey.index}-${k}-${j}` }),
    ),
  );
}

/** Garden walls may be thicker than those of a house. */
const MAX_HALF_THICKNESS = 0.4;

const pairedFences = rememberPerPlan(({ col }): WallAxis[] => {
  const lines = col.fencePaths.flatMap((path) =>
    pathSegments(path).map(([a, b]) => ({ a, b, ids: path.ids, layer: "" })),
  );
  if (lines.length < 4) return [];
  const { faces, coverage } = regionWallFaces(lines, { maxHalf: MAX_HALF_THICKNESS });
  if (coverage < 0.5) return [];
  return joinWalls(pairWalls(faces, false, { ...DEFAULT_WALL_OPTIONS, minThickness: 0.06 }).walls);
});
