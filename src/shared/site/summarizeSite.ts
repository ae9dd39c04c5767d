import { polygonArea } from "../geometry/polygon";
import { readSite } from "./applySite";
import type { ProjectSite, SiteData } from "./types";

/** The survey in a few lines for the assistant. */
export function summarizeSite(site: ProjectSite, data: SiteData = readSite(site)): string {
  const { layers, units } = site.interpretation;
  const heights = data.contours.map(({ z }) => z);
  const range = heights.length
    ? ` (z ${heights.reduce((a, b) => Math.min(a, b)).toFixed(1)}–${heights.reduce((a, b) => Math.max(a, b)).toFixed(1)} m)`
    : "";
  const boundary = data.boundary
    ? `${data.boundary.length} vertices, ${Math.abs(polygonArea(data.boundary)).toFixed(1)} m²`
    : "none";
  const [x, y] = site.anchor;
  const lines = [
    `SITE SURVEY: ${site.name} — units ${units.unit} (×${units.toMeters})`,
    `layers: ${layers.map(({ name, role }) => `${name}=${role}`).join(", ")}`,
    `contours: ${data.contours.length}${range}; spot heights: ${data.spots.length}; boundary: ${boundary}; building outline: ${data.buildingOutline ? "yes" : "no"}; neighbour buildings: ${data.neighbours.length}; roads: ${data.roads.length}; trees: ${data.trees.length}`,
    `anchor (site coords of building origin): ${x.toFixed(2)}, ${y.toFixed(2)}; rotation ${site.rotationDeg}°; ground level ${site.groundLevel ?? "auto"}`,
  ];
  if (data.warnings.length) lines.push(`warnings: ${data.warnings.join(" | ")}`);
  return lines.join("\n");
}
