import { expect, it } from "vitest";
import { polyline } from "../dxf/fixtures/drawing";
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
