import { expect, it } from "vitest";
import { dxf, hatch, insert, line, polyline, text } from "../dxf/fixtures/drawing";
import { points } from "../fixtures/points";
import { buildBimSite } from "./applySite";
import { CORNER, surveyText } from "./fixtures/survey";
import { readSurvey } from "./readSurvey";
import { surveyEntities } from "./surveyEntities";

const HOUSE = points("0 0, 12 0, 12 9, 0 9");

function siteWith(extra: (at: (path: string) => string) => string[]) {
  const read = readSurvey(surveyText({ extra }), "τοπογραφικό.dxf");
  const placement = { anchor: [CORNER[0] + 10, CORNER[1] + 8], rotationDeg: 0, groundLevel: null, flattenMargin: 1.5 };
  return buildBimSite({ name: "", ...read, ...placement } as never, HOUSE).site;
}

const path = (length: number, step: number, y: number) =>
  Array.from({ length }, (_, i) => `${(i - length / 2) * step} ${y}`).join(", ");

it.each([
  ["a corner of the plot beyond the moon", (at) => [hatch(at("-1 -1, 1e13 -1, 1e13 31, -1 31"), "ΟΡΙΑ")]],
  ["a road twice round the earth", (at) => [polyline(at(path(9000, 9000, -5)), "ΔΡΟΜΟΣ")]],
  [
    "thousands of kerbs beside one another",
    (at) => Array.from({ length: 4000 }, (_, i) => polyline(at(`0 ${-5 - i / 200}, 90 ${-5 - i / 200}`), "ΔΡΟΜΟΣ")),
  ],
  [
    "thousands of heights written on one another",
    (at) => Array.from({ length: 9000 }, (_, i) => text(`${120 + (i % 9)}.5`, at(`${(i % 50) / 100} 5`), "ΚΕΙΜΕΝΑ")),
  ],
] satisfies [string, Parameters<typeof siteWith>[0]][])("builds the same ground with %s", (_, extra) => {
  const [sound, damaged] = [siteWith(() => []), siteWith(extra)];
  expect(damaged.boundary).toEqual(sound.boundary);
  expect([damaged.terrain?.cols, damaged.terrain?.rows]).toEqual([sound.terrain?.cols, sound.terrain?.rows]);
  expect(Math.max(...damaged.roads.flat(2).map(Math.abs))).toBeLessThan(20_000);
});

it("opens a block of many lines some times, not a thousand", () => {
  const S = Array.from({ length: 500 }, (_, i) => line(`${i % 50} 0, ${(i % 50) + 50} 9`));
  const { dxf: drawing } = readSurvey(
    dxf({ units: 6, blocks: { S }, entities: Array.from({ length: 1000 }, (_, i) => insert("S", `${i % 7} 0`)) }),
    "s.dxf",
  );
  expect(surveyEntities(drawing).length).toBeLessThan(25_000);
});
