/*
 * Turns the numbers of a survey and of the levelled ground into short Greek texts for display. The
 * survey's own counts are always listed, while terrain and coverage are added only when the
 * building model has them.
 */
import type { BimModel, Earthworks, TerrainGrid } from "../../shared/bim/model";
import { polygonArea } from "../../shared/geometry/polygon";
import type { SiteData } from "../../shared/site/types";

/** What the survey gave, piece by piece. */
export function surveyFigures(data: SiteData, bim: Pick<BimModel, "site" | "stats"> | null): string[] {
  const { contours, spots, boundary, buildingOutline, roads, trees } = data;
  const heights = contours.map(({ z }) => z);
  // The guard is needed because least and most reduce without a starting value and would throw on
  // an empty list.
  const range = heights.length > 0 ? ` (${least(heights).toFixed(1)}–${most(heights).toFixed(1)} m)` : "";
  const terrain = bim?.site?.terrain;
  // Coverage is a fraction, so 0.425 is shown as 42.5 %. It decides whether its entry appears at
  // all; a missing farRatio merely counts as 0.
  const { coverage, farRatio = 0 } = bim?.stats ?? {};
  return [
    `Ισοϋψείς ${contours.length}${range}`,
    `υψόμετρα ${spots.length}`,
    `όρια ${boundary ? `${Math.abs(polygonArea(boundary)).toFixed(0)} m²` : "—"}`,
    `περίγραμμα κτιρίου ${buildingOutline ? "ναι" : "όχι"}`,
    `δρόμοι ${roads.length}`,
    `δέντρα ${trees.length}`,
    ...(terrain ? [terrainFigure(terrain)] : []),
    ...(coverage === undefined ? [] : [`κάλυψη ${(100 * coverage).toFixed(1)} % · ΣΔ ${farRatio.toFixed(2)}`]),
  ];
}

const least = (values: readonly number[]) => values.reduce((a, b) => Math.min(a, b));
const most = (values: readonly number[]) => values.reduce((a, b) => Math.max(a, b));

/**
 * Any method other than "tin" and "idw" is described as level ground.
 */
function terrainFigure({ cols, rows, cellSize, method, triangles = 0, datum }: TerrainGrid): string {
  const how = method === "tin" ? `TIN, ${triangles} τρίγωνα` : method === "idw" ? "IDW" : "επίπεδο";
  return `ανάγλυφο ${cols}×${rows} @ ${cellSize} m (${how}), στάθμη ισογείου ${datum.toFixed(2)} m`;
}

const greek = (value: number, digits = 3) => value.toLocaleString("el-GR", { maximumFractionDigits: digits });

/** What levelling the ground for the building takes. */
export function earthworksFigure({ platformLevel, area, cut, fill }: Earthworks): string {
  // The balance is positive when more is dug out than filled in: 120 m³ cut and 80.5 m³ fill give
  // 39,5 in Greek notation.
  const volumes = `εκσκαφή ${greek(cut)} m³ · επίχωση ${greek(fill)} m³ · ισοζύγιο ${greek(cut - fill, 1)} m³`;
  return `(στάθμη ${platformLevel.toFixed(2)} m, διαταραγμένη επιφάνεια ${greek(area)} m²): ${volumes}`;
}
