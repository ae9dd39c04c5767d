/*
 * Checks the solar formulas against almanac values for Athens, then the layer above them that
 * turns a setup's zoneless date into a sun over the project's place, and last the vector in
 * drawing space. The almanac rows use UTC instants, so they hold on any machine; the setup rows
 * depend on the local clock and are written to pass in whatever zone they run.
 */
import { describe, expect, it } from "vitest";
import { defaultSceneSetup } from "./defaultSetup";
import { house, params } from "./fixtures/house";
import { recomputeSun, sunPosition, sunVectorDrawing } from "./sun";

const ATHENS = [37.9838, 23.7275] as const;

describe("the sun over Athens", () => {
  // Culmination of the almanac: 90° less the latitude, plus the sun's declination.
  it.each([
    ["2026-06-21T10:27:00Z", 180, 75.45],
    ["2026-12-21T10:23:00Z", 180, 28.58],
    ["2026-03-20T10:33:00Z", 180, 51.95],
    ["2026-09-23T10:17:00Z", 180, 51.9],
  ])("stands in the south at noon of %s", (at, azimuth, elevation) => {
    const sun = sunPosition(new Date(at), ...ATHENS);
    expect(Math.abs(sun.azimuthDeg - azimuth)).toBeLessThan(0.5);
    expect(Math.abs(sun.elevationDeg - elevation)).toBeLessThan(0.1);
  });

  // The almanac's sunrise and sunset are when the true sun is 0.83° under the horizon.
  it.each([
    ["2026-06-21T03:03:00Z", 59],
    ["2026-06-21T17:51:00Z", 301],
    ["2026-12-21T05:37:00Z", 120],
    ["2026-12-21T15:09:00Z", 240],
    ["2026-03-20T04:29:00Z", 90],
  ])("is on the horizon at %s", (at, azimuth) => {
    const sun = sunPosition(new Date(at), ...ATHENS);
    expect(Math.abs(sun.elevationDeg + 0.83)).toBeLessThan(0.3);
    expect(Math.abs(sun.azimuthDeg - azimuth)).toBeLessThan(1);
  });
});

it("reads the setup's time as local time and keeps the rest of the sun", () => {
  const setup = defaultSceneSetup(house(), params);
  const winter = { ...setup, sun: { ...setup.sun, dateTime: "2026-12-21T12:00", turbidity: 5 } };
  // Where this machine's clock may hang.
  const [lat, lon] = [38, new Date(2026, 11, 21).getTimezoneOffset() / -4];
  // The longitude is 15° for each hour of the machine's offset: at UTC+2 the offset is -120
  // minutes, which gives 30°. Place and clock then agree, no hours are shifted, and the expected
  // instant can be built from local parts.
  expect(recomputeSun(winter, { location: { lat, lon, name: "" } }).sun).toEqual({
    ...winter.sun,
    ...sunPosition(new Date(2026, 11, 21, 12), lat, lon),
  });
});

it("leaves the sun where it was while the date field is empty", () => {
  const setup = defaultSceneSetup(house(), params);
  const cleared = { ...setup, sun: { ...setup.sun, dateTime: "" } };
  expect(recomputeSun(cleared, params).sun).toEqual(cleared.sun);
});

it.each([
  [90, 0, 0, [1, 0, 0]],
  [0, 0, 90, [1, 0, 0]],
  [180, 30, 0, [0, -Math.cos(Math.PI / 6), 0.5]],
  [77, 90, 33, [0, 0, 1]],
])("points to a sun at azimuth %d°, %d° high, with north at %d°", (azimuth, elevation, north, expected) => {
  // The cosine of 90° comes out near 6e-17 instead of 0, so exact equality would fail.
  const near = expected.map((value) => expect.closeTo(value, 12));
  expect(sunVectorDrawing(azimuth, elevation, north)).toEqual(near);
});

it.each([
  ["Athens", 37.98, 23.73],
  ["Chicago", 41.87, -87.64],
  ["Perth", -31.95, 115.86],
])("stands in the west of %s in the afternoon", (_, lat, lon) => {
  const setup = defaultSceneSetup(house(), params);
  const sun = { ...setup.sun, dateTime: "2026-06-21T15:30" };
  const { azimuthDeg, elevationDeg } = recomputeSun({ ...setup, sun }, { location: { lat, lon, name: "" } }).sun;
  // Chicago's longitude rounds to -6 hours and Perth's to 8, so 15:30 stays an afternoon in both,
  // wherever the test runs.
  expect([azimuthDeg > 180 && azimuthDeg < 340, elevationDeg > 10]).toEqual([true, true]);
});
