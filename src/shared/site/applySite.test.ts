import { expect, it } from "vitest";
import { assembleModel } from "../bim/assembly/assembleModel";
import { analysisOf, polygonOf } from "../bim/fixtures/analysisOf";
import { defaultParams } from "../bim/params";
import { polyline } from "../dxf/fixtures/drawing";
import { points } from "../fixtures/points";
import { polygonArea } from "../geometry/polygon";
import { placedSurvey } from "../project/surveyPlacement";
import { house } from "../scene/fixtures/house";
import { applySite } from "./applySite";
import { surveyText } from "./fixtures/survey";
import { readSurvey } from "./readSurvey";

it("takes of a town's map only what lies around the house", () => {
  const town = (at: (path: string) => string) => [
    polyline(at("400 5, 412 5, 412 16, 400 16"), "ΚΤΙΡΙΑ", { closed: true }),
    polyline(at("400 -4, 465 -4"), "ΔΡΟΜΟΣ"),
    polyline(at("400 30, 402 30, 402 32, 400 32"), "ΔΕΝΤΡΑ", { closed: true }),
  ];
  const bim = house();
  const found = { name: "", ...readSurvey(surveyText({ extra: town }), ""), anchor: [0, 0] as [number, number] };
  const survey = { ...found, rotationDeg: 0, groundLevel: null, flattenMargin: 1.5 };
  const { neighbours, roads, trees } = applySite(bim, placedSurvey(survey, { bim, floors: [] })).site!;
  expect([neighbours.length, roads.length, trees.length]).toEqual([2, 1, 0]);
});

it("takes a house on columns for as large as the floor that they carry", () => {
  const hall = analysisOf(
    { slabRing: points("4 3, 6 3, 6 5, 4 5") },
    { columnPolys: ["0 0, 0.4 0, 0.4 0.4, 0 0.4", "9.6 7.6, 10 7.6, 10 8, 9.6 8"].map(polygonOf) },
  );
  const bim = assembleModel([hall, analysisOf()], defaultParams());
  const area = 10.2 * 8.2;
  expect(bim.stats.footprintArea).toBeCloseTo(area, 1);
  const survey = { name: "", ...readSurvey(surveyText(), ""), rotationDeg: 0, groundLevel: null, flattenMargin: 0 };
  const { site, stats } = applySite(bim, placedSurvey({ ...survey, anchor: [0, 0] }, { bim, floors: [] }));
  expect(stats.coverage).toBeCloseTo(area / 1200, 3);
  expect(polygonArea(site!.earthworks!.platform)).toBeCloseTo(area, 1);
});
