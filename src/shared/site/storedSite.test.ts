import { expect, it } from "vitest";
import { buildBimFromPlans } from "../bim/assembly/buildBim";
import { drawnHouse } from "../bim/fixtures/drawnHouse";
import { defaultParams } from "../bim/params";
import { migrateProject } from "../project/migrateProject";
import { emptyProject } from "../project/projectRecord";
import { placedSurvey } from "../project/surveyPlacement";
import { applySite, readSite } from "./applySite";
import { surveyText } from "./fixtures/survey";
import { readSurvey } from "./readSurvey";

const flat = buildBimFromPlans([drawnHouse()], defaultParams());
const read = { name: "a.dxf", ...readSurvey(surveyText(), "a.dxf"), anchor: [0, 0] as [number, number] };
const site = placedSurvey(
  { ...read, rotationDeg: 0, groundLevel: null, flattenMargin: 1.5 },
  { bim: flat, floors: [] },
);
const bim = applySite(flat, site);
const project = JSON.stringify({ ...emptyProject(), site, bim });

/** The file with one of its values changed. */
function opened(path: string, value: unknown) {
  const stored = JSON.parse(project);
  const names = path.split(".");
  const last = names.pop()!;
  names.reduce((at, name) => at[name], stored)[last] = value;
  return migrateProject(stored);
}

it("keeps a sound survey as it was saved", () => {
  const { site: stored, bim: model } = migrateProject(JSON.parse(project));
  expect(stored).toEqual(JSON.parse(project).site);
  expect(model?.site).toEqual(bim.site);
});

it.each([
  ["site.interpretation", { layers: [{ name: "ΟΡΙΑ", role: "bomb" }] }],
  ["site.interpretation.units.toMeters", 1e300],
  ["site.dxf.entities.4", { kind: "line", a: null }],
  ["site.dxf.layers.0", null],
  ["site.dxf.texts", "x"],
  ["site.dxf.blocks.POINT", { entities: 7 }],
  ["site.anchor", [1e300, 0]],
  ["site.flattenMargin", "wide"],
  ["bim.site.terrain.cols", 1e9],
  ["bim.site.neighbours.0", [null]],
  ["bim.site", {}],
])("opens a project whose %s is damaged, on ground that can be drawn", (path, value) => {
  const { site: survey, bim: model } = opened(path, value);
  expect(readSite(survey!)).toMatchObject({ contours: { length: 30 }, neighbours: { length: 2 } });
  const { terrain } = applySite(model!, survey).site!;
  expect(terrain?.heights).toHaveLength(terrain!.cols * terrain!.rows);
  expect(model!.site!.terrain!.cols).toBeLessThan(1000);
});

it("opens without a survey that has no drawing, and without pictures that lie elsewhere", () => {
  expect(opened("site", { name: "a.dxf" }).site).toBeNull();
  const photo = { id: "SP1", direction: "N", kind: "outward", label: "" };
  const photos = [
    { ...photo, dataUrl: "https://example.org/who-opens-this.png" },
    { ...photo, dataUrl: "data:image/png;base64," },
  ];
  const satellite = { dataUrl: "data:image/png;base64,", width: 1e300 };
  expect(opened("ai.site", { satellite, photos }).ai.site).toEqual({ photos: [photos[1]] });
});
