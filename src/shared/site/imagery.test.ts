import { expect, it } from "vitest";
import { angDiff, bearingOf } from "../scene/compass";
import { northBySurvey, projectLatLon, siteContextSummary } from "./imagery";
import { siteToBuilding } from "./placement";
import { satelliteFromFile, satelliteFromStaticMap } from "./satellite";

it("knows where the building stands from the user, else from a survey in the Greek Grid", () => {
  const params = (lat: number, lon: number) => ({ location: { lat, lon, name: "" } });
  const bim = { bbox: { minX: -10, minY: -10, maxX: 10, maxY: 10 } };
  const survey = { anchor: [476543, 4203210] as [number, number], rotationDeg: 30 };
  expect(projectLatLon(params(37.1, 25.4), survey, bim)).toEqual({ lat: 37.1, lon: 25.4, source: "params" });
  expect(projectLatLon(params(37.98, 23.73), survey, bim)).toMatchObject({ source: "egsa87" });
  expect(projectLatLon(params(37.98, 23.73), null, bim)).toMatchObject({ source: "params" });
  const found = projectLatLon(params(0, 0), survey, bim);
  expect(found).toMatchObject({ source: "egsa87" });
  expect([found?.lat.toFixed(2), found?.lon.toFixed(2)]).toEqual(["37.98", "23.73"]);
  expect(projectLatLon(params(0, 0), { anchor: [0, 0], rotationDeg: 0 }, bim)).toBeNull();
});

it.each([-23, 30, 180])("tells the north of a plan that was turned onto its plot by %d°", (rotationDeg) => {
  const survey = { anchor: [476543, 4203210] as [number, number], rotationDeg };
  const [dx, dy] = siteToBuilding([476543, 4203220], survey);
  expect(angDiff(bearingOf(dx, dy, northBySurvey(survey)!), 0)).toBeLessThan(0.01);
  expect(northBySurvey({ ...survey, anchor: [12, 40] })).toBeNull();
});

it("says in one line what pictures there are", () => {
  const map = { dataUrl: "", width: 1280, height: 1280, lat: 38, lon: 23, zoom: 19, scale: 2 };
  const photo = { id: "", dataUrl: "", direction: "N", kind: "outward", label: "" } as const;
  expect(siteContextSummary({ photos: [] })).toBe("χωρίς δορυφορική / φωτογραφίες");
  expect(siteContextSummary({ satellite: satelliteFromFile("", 9, 9, [0, 0]), photos: [photo, photo] })).toBe(
    "δορυφορική από αρχείο · 0.30 m/px · 2 φωτογραφίες",
  );
  expect(
    siteContextSummary({ satellite: satelliteFromStaticMap({ ...map, buildingCentre: [0, 0] }), photos: [] }),
  ).toBe("δορυφορική Google (zoom 19) · 0.12 m/px");
});
