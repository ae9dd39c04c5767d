import { describe, expect, it } from "vitest";
import { points } from "../fixtures/points";
import { facadeSheetText, placeSheetItem, roomSheetText } from "./sheets";

const rectangle = points("0 0, 4 0, 4 3, 0 3");

describe("an item of a room sheet", () => {
  it.each([
    ["N" as const, { along: 0.25, offset: 0.1, depth: 0.5 }, { position: [1, 2.63], rotationDeg: 0, wallLength: 4 }],
    ["S" as const, { along: 0, depth: 0.56 }, { position: [4, 0.3], rotationDeg: 180, wallLength: 4 }],
    ["NE" as const, {}, { position: [2, 2.68], rotationDeg: 0, wallLength: 4 }],
    [undefined, {}, { position: [2, 1.5], rotationDeg: 0, wallLength: 0 }],
  ])("at the wall %s %j", (wall, item, expected) => {
    expect(placeSheetItem(rectangle, 0, { wall, ...item })).toEqual(expected);
  });

  it("has no place in a room without walls", () => {
    expect(placeSheetItem(points("0 0, 4 0"), 0, {})).toBeNull();
  });
});

it("writes what is known of a room", () => {
  const sheet = { room: "Σαλόνι", fromImageIds: ["a", "b"], items: [] };
  const title = "ROOM SHEET — Σαλόνι (established by 2 previous image(s); reproduce exactly):";
  expect(roomSheetText(sheet)).toBe(title);
  const items = [
    { name: "sofa", placement: "under the window", material: "grey linen" },
    { name: "rug", placement: "before the sofa" },
  ];
  expect(roomSheetText({ ...sheet, palette: "warm greys", items }).split("\n")).toEqual([
    title,
    "Palette: warm greys",
    "Furniture & fixtures (each exists ONCE, at the stated place):",
    "  - sofa: under the window — grey linen",
    "  - rug: before the sofa",
  ]);
});

it("writes the facades that a view shows, and only those", () => {
  const view = {
    facades: [
      { facade: "S" as const, weight: 0.8 },
      { facade: "E" as const, weight: 0.5 },
    ],
  };
  const text = facadeSheetText({ E: "stone base", N: "blank" }, view);
  expect(text.split("\n").slice(1)).toEqual(["  - east facade: stone base"]);
  expect(facadeSheetText({ N: "blank" }, view)).toBe("");
});
