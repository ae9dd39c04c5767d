import type { BimModel, BimSite, BimStats, TerrainGrid } from "../bim/model";
import { bboxGrown, bboxOfPoints, bboxOverlap, isInBox } from "../geometry/box";
import { pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../geometry/polygon";
import { type Point, round } from "../geometry/vector";
import { perRecord } from "../perRecord";
import { counted } from "../text/counted";
import { extractSite } from "./extractSite";
import { footprintsBeside, modelFootprint } from "./footprint";
import { siteToBuilding } from "./placement";
import { stretchesAt } from "./polylines";
import { roadsBetween } from "./roads";
import { buildTerrain, landAround } from "./terrain";
import type { ProjectSite, SiteData, SiteInterpretation } from "./types";

/** Marks the warnings that the next survey replaces. */
const PREFIX = "[Τοπογραφικό] ";

/** The model on its ground; without a survey, as it was before one. The model given stays. */
export function applySite(bim: BimModel, survey: ProjectSite | null): BimModel {
  const own = bim.warnings.filter((warning) => !warning.startsWith(PREFIX.trimEnd()));
  if (!survey) return { ...bim, site: null, stats: withSiteStats(bim.stats, {}), warnings: own };
  const footprint = modelFootprint(bim);
  const { site, warnings } = buildBimSite(survey, footprint, footprintsBeside(bim), bim.groundLevel);
  const outside = cornersOutside(footprint, site.boundary);
  if (outside > 0)
    warnings.push(
      `${counted(outside, "κορυφή του περιγράμματος του κτιρίου βρίσκεται", "κορυφές του περιγράμματος του κτιρίου βρίσκονται")} έξω από το οικόπεδο — έλεγξε την τοποθέτηση (anchor/στροφή).`,
    );
  return {
    ...bim,
    site,
    stats: withSiteStats(bim.stats, siteStats(bim.stats, site, footprint)),
    warnings: [...own, ...warnings.map((warning) => PREFIX + warning)],
  };
}

/** `beside` are the outlines of other buildings on the same ground, `footLevel` where the steps before the house end. */
export function buildBimSite(
  survey: ProjectSite,
  footprint: Ring | null,
  beside: readonly Ring[] = [],
  footLevel?: number,
): { site: BimSite; warnings: string[] } {
  const data = readSite(survey);
  const { flattenMargin, groundLevel, terrainMethod } = survey;
  const { terrain, datum, earthworks, warnings } = buildTerrain(data, survey, {
    footprint,
    beside,
    flattenMargin,
    groundLevel,
    footLevel,
    method: terrainMethod,
  });
  const placed = (p: Point): Point => {
    const [x, y] = siteToBuilding(p, survey);
    return [round(x, 3), round(y, 3)];
  };
  const boundary = data.boundary?.map(placed) ?? null;
  const land = landAround(footprint ?? [], boundary ?? []);
  const isNear = (points: readonly Point[]) => {
    const box = bboxOfPoints(points);
    return !land || (box !== null && bboxOverlap(box, land) !== null);
  };
  const drawn = data.roads.map((line) => line.map(placed)).filter(isNear);
  // A house needs no motorway to the next town, nor its whole length resampled.
  const roads = roadsBetween(land ? drawn.flatMap((line) => stretchesAt(line, bboxGrown(land, ROAD_REACH))) : drawn);
  const built = [...(footprint ? [footprint] : []), ...beside];
  const cleared = [...built, ...(earthworks ? [earthworks.platform] : [])];
  const neighbours = data.neighbours
    .map((ring, i) => ({ ring: ring.map(placed), height: data.neighbourHeights[i] }))
    .filter(({ ring }) => isNear(ring) && !built.some((house) => standOnEachOther(ring, house)));
  const site: BimSite = {
    terrain,
    boundary,
    plotArea: boundary ? round(Math.abs(polygonArea(boundary)), 2) : 0,
    contours: data.contours
      .map(({ z, points }) => ({ z: round(z - datum, 3), points: points.map(placed) }))
      .filter(({ points }) => terrain && reaches(points, terrain)),
    roads: roads.map(({ line }) => line.map(([x, y]): Point => [round(x, 3), round(y, 3)])),
    roadWidths: roads.map(({ width }) => round(width, 2)),
    // What grows or stands where the house comes makes room for it.
    trees: data.trees
      .map(({ position, radius }) => ({ position: placed(position), radius }))
      .filter(({ position }) => isNear([position]) && !cleared.some((ring) => pointInPolygon(position, ring))),
    buildingOutline: data.buildingOutline?.map(placed) ?? null,
    neighbours: neighbours.map(({ ring }) => ring),
    neighbourHeights: neighbours.map(({ height }) => height),
    earthworks,
  };
  return { site, warnings: [...data.warnings, ...warnings] };
}

/** Metres that roads run on beyond the land around a house. */
const ROAD_REACH = 1000;

const standOnEachOther = (a: Ring, b: Ring): boolean =>
  pointInPolygon(polygonCentroid(a), b) || pointInPolygon(polygonCentroid(b), a);

/** Whether a contour comes to the land that the terrain covers. */
function reaches(points: readonly Point[], { minX, minY, cellSize, cols, rows }: TerrainGrid): boolean {
  const [maxX, maxY] = [minX + cellSize * (cols - 1), minY + cellSize * (rows - 1)];
  return points.some((p) => isInBox(p, { minX, minY, maxX, maxY }));
}

/** What `extractSite` reads, remembered for each interpretation: a rebuilt building reads no survey anew. */
export const readSite = ({ dxf, interpretation }: Pick<ProjectSite, "dxf" | "interpretation">): SiteData =>
  readings(interpretation, dxf);

const readings = perRecord((interpretation: SiteInterpretation, dxf: ProjectSite["dxf"]) =>
  extractSite({ dxf, interpretation }),
);

const SITE_STATS = ["plotArea", "coverage", "farRatio", "terrainRange", "earthCut", "earthFill"] as const;

type SiteStats = Partial<Record<(typeof SITE_STATS)[number], number>>;

function withSiteStats(stats: BimStats, site: SiteStats): BimStats {
  const others = Object.entries(stats).filter(([name]) => !(SITE_STATS as readonly string[]).includes(name));
  return { ...Object.fromEntries(others), ...site };
}

function siteStats(stats: BimStats, { plotArea, terrain, earthworks }: BimSite, footprint: Ring | null): SiteStats {
  const found: SiteStats = {};
  if (plotArea > 0) {
    const built = stats.footprintArea || Math.abs(polygonArea(footprint ?? []));
    found.plotArea = plotArea;
    found.coverage = round(built / plotArea, 3);
    found.farRatio = round((stats.totalArea ?? 0) / plotArea, 3);
  }
  if (terrain) found.terrainRange = round(terrain.zMax - terrain.zMin, 2);
  if (earthworks) {
    found.earthCut = earthworks.cut;
    found.earthFill = earthworks.fill;
  }
  return found;
}

const cornersOutside = (footprint: Ring | null, boundary: Ring | null): number =>
  footprint && boundary ? footprint.filter((corner) => !pointInPolygon(corner, boundary)).length : 0;
