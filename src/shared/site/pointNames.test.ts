import { expect, it } from "vitest";
import { dxf, insert, line, text } from "../dxf/fixtures/drawing";
import { extractSite } from "./extractSite";
import { CORNER, levelLine } from "./fixtures/survey";
import { readSurvey } from "./readSurvey";

/** A gentle slope by the sea, where the names of points could be heights. */
const groundAt = (x: number, y: number): number => 12 + 0.3 * y + 0.05 * x;

const LEVELS = Array.from({ length: 14 }, (_, i) => 12 + i);
const POINTS = Array.from({ length: 36 }, (_, i) => [8 * (i % 6) + (i % 3), 8 * Math.floor(i / 6) + (i % 5)] as const);

/** Flat contours with their height on them; points as crosses with a number above and a height below. */
function survey([contours, names, heights]: readonly (string | null)[]): string {
  const at = (x: number, y: number) => `${CORNER[0] + x} ${CORNER[1] + y}`;
  const yOf = (level: number, x: number) => (level - 12 - 0.05 * x) / 0.3;
  return dxf({
    blocks: { CROSS: [line("-0.2 0, 0.2 0"), line("0 -0.2, 0 0.2")] },
    entities: [
      ...POINTS.flatMap(([x, y], i) => [
        insert("CROSS", at(x, y), "ΤΑΧΥΜΕΤΡΙΚΑ"),
        text(String(i + 1), at(x + 0.3, y + 0.5), names ?? "", 0.35),
        ...(heights ? [text(groundAt(x, y).toFixed(2), at(x + 0.3, y - 0.3), heights, 0.4)] : []),
      ]),
      text("40.00", at(10, yOf(14, 10)), "ΜΗΚΗ", 0.5),
      ...LEVELS.flatMap((level) => [
        levelLine([0, 20, 45].map((x) => at(x, yOf(level, x))).join(", "), "ΙΣΟΫΨΕΙΣ", 0),
        ...(contours ? [text(String(level), at(20, yOf(level, 20)), contours, 0.7)] : []),
      ]),
    ],
  });
}

it.each<[where: string, layers: readonly (string | null)[], contours: number, spots: number]>([
  ["on layers of their own", ["ΙΣΟΫΨΕΙΣ", "ΑΡΙΘΜΟΙ", "ΥΨΟΜΕΤΡΑ"], 14, 36],
  ["with all texts on one layer", ["ΚΕΙΜΕΝΑ", "ΚΕΙΜΕΝΑ", "ΚΕΙΜΕΝΑ"], 14, 36],
  ["on the layer of the heights, beside contours without any", [null, "ΣΗΜΕΙΑ", "ΣΗΜΕΙΑ"], 0, 36],
  ["without a height at any point", ["ΚΕΙΜΕΝΑ", "ΣΗΜΕΙΑ", null], 14, 0],
])("takes no name of a point for a height: %s", (_, layers, contours, spots) => {
  const site = extractSite(readSurvey(survey(layers), "survey.dxf"));
  expect([site.contours.length, site.spots.length]).toEqual([contours, spots]);
  const heights = [...site.contours.map(({ points, z }) => ({ p: points[0], z })), ...site.spots];
  for (const { p, z } of heights) expect(Math.abs(z - groundAt(p[0] - CORNER[0], p[1] - CORNER[1]))).toBeLessThan(0.2);
});
