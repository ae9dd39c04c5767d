import { expect, it } from "vitest";
import { insert, polyline, record, text } from "../dxf/fixtures/drawing";
import { parseDxf } from "../dxf/parse";
import { polygonArea } from "../geometry/polygon";
import { extractSite } from "./extractSite";
import { CORNER, groundAt, levelLine, type Spoiling, surveyText } from "./fixtures/survey";
import { readSurvey } from "./readSurvey";
import { heuristicSiteInterpretation } from "./siteLayers";

function read(spoiling?: Spoiling) {
  const dxf = parseDxf(surveyText(spoiling), "survey.dxf");
  const interpretation = heuristicSiteInterpretation(dxf);
  return { interpretation, ...extractSite({ dxf, interpretation }) };
}

it("reads plot, building, neighbours and roads of a survey as Greek surveyors draw it", () => {
  const { warnings, boundary, buildingOutline, neighbourHeights, roads } = read();
  expect(warnings).toEqual([]);
  expect(Math.abs(polygonArea(boundary ?? []))).toBeCloseTo(1200, 3);
  expect(buildingOutline).toHaveLength(6);
  expect(neighbourHeights).toEqual([6.6, 6.6]);
  expect(roads).toHaveLength(2);
});

it("takes the outline whose area is written for the plot, and an empty plot for empty", () => {
  const { boundary, buildingOutline, neighbours } = read({
    extra: (at) => [
      polyline(at("-30 -2, 70 -2, 70 45, -30 45"), "ΟΡΙΑ", { closed: true }),
      polyline(at("40 0, 70 0, 70 30, 40 30"), "ΟΡΙΑ", { closed: true }),
      text("Ε = 900,00 τ.μ.", at("45 2"), "ΚΕΙΜΕΝΑ"),
    ],
  });
  expect(Math.abs(polygonArea(boundary ?? []))).toBeCloseTo(900, 3);
  expect(buildingOutline).toHaveLength(4);
  expect(neighbours).toHaveLength(2);
  expect(
    read({ extra: (at) => [polyline(at("0 -90, 60 -90, 60 -40, 0 -40"), "ΟΡΙΑ", { closed: true })] }),
  ).toMatchObject({
    buildingOutline: null,
  });
});

it("opens a survey that was inserted as one block into a sheet at the origin", () => {
  const [head, rest] = surveyText().split("0\nSECTION\n2\nENTITIES\n");
  const end = "0\nENDSEC";
  const block =
    record("BLOCK", [2, "SURVEY"], [10, 0], [20, 0]) + rest.slice(0, rest.lastIndexOf(end)) + record("ENDBLK");
  const blocksEnd = head.lastIndexOf(end);
  const sheet = insert("SURVEY", "0 0") + polyline("0 0, 0.42 0, 0.42 0.297, 0 0.297", "ΠΛΑΙΣΙΟ", { closed: true });
  const { interpretation, dxf } = readSurvey(
    `${head.slice(0, blocksEnd)}${block}${head.slice(blocksEnd)}0\nSECTION\n2\nENTITIES\n${sheet}${end}\n0\nEOF\n`,
    "",
  );
  const { contours, spots, neighbours } = extractSite({ dxf, interpretation });
  expect([interpretation.units.unit, contours.length, spots.length, neighbours.length]).toEqual(["m", 30, 8, 2]);
});

it("leaves out vertices that a slip left at the origin, thousands of kilometres away", () => {
  const { bbox, boundary } = read({
    extra: (at) => [
      polyline(`${at("0 0, 40 0, 40 30, 0 30")}, 0 0`, "ΟΡΙΑ", { closed: true }),
      levelLine(`${at("10 0, 9.5 5")}, 0 0`, "ΙΣΟΫΨΕΙΣ", 121),
    ],
  });
  expect(bbox).toEqual(read().bbox);
  expect(Math.abs(polygonArea(boundary ?? []))).toBeCloseTo(1200, 3);
});

// Each of the 15 contours is drawn in two pieces.
it.each<[what: string, pieces: number, spoiling: Spoiling]>([
  ["as it should be", 30, {}],
  ["begun from a template in millimetres", 30, { units: 4 }],
  ["in centimetres, without a word about it", 30, { perMetre: 100 }],
  ["with layers whose names tell nothing", 30, { named: false }],
  ["with half of its contours flat, but labelled", 30, { elevations: "half" }],
  ["with flat contours, of which every third is labelled", 26, { elevations: "none", labelled: 3 }],
  ["with a point at height 0", 30, { extra: (at) => [text("0.00", at("12 20"), "ΣΗΜΕΙΑ")] }],
  ["with a contour of another land", 30, { extra: (at) => [polyline(at("900 0, 940 30"), "ΙΣΟΫΨΕΙΣ")] }],
])("finds the true heights of a survey %s", (_, pieces, spoiling) => {
  const { contours, spots } = read(spoiling);
  expect([contours.length, spots.length]).toEqual([pieces, 8]);
  const heights = [...contours.map(({ points, z }) => ({ p: points[0], z })), ...spots];
  for (const { p, z } of heights) expect(z).toBeCloseTo(groundAt(p[0] - CORNER[0], p[1] - CORNER[1]), 1);
});
