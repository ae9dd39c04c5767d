import { expect, test } from "vitest";
import { bimOf, openingOf, wallOf } from "../../shared/bim/fixtures/bimOf";
import { describePick } from "./describePick";
import { bodyOf, elementAt } from "./elements";
import { openingNamed, openingNear, storeyAtZ } from "./openings";

const storeys = [0, 1].map((index) => ({ index, name: "", elevation: index * 3, height: 3 }));
const model = bimOf({
  storeys,
  walls: [wallOf("0 0, 10 0"), wallOf("0 0, 10 0", { id: "W1-0", storey: 1, elevation: 3 })],
  openings: [
    { ...openingOf("window", 0.6, 1, "O0-0"), offset: 1.7, center: [2, 0] },
    { ...openingOf("window", 1.2, 1, "O0-1"), offset: 5.4, center: [6, 0] },
    { ...openingOf("door", 1.2, 2, "OF1-0"), wallId: "W1-0", offset: 1.4, center: [2, 0] },
  ],
});

test("a click means the opening whose stretch of its wall is nearest", () => {
  const near = (x: number, storey?: number) => openingNear(model, [x, 0], storey)?.id;
  expect([2.85, 2.95, 7.15, 7.25].map((x) => near(x, 0))).toEqual(["O0-0", undefined, "O0-1", undefined]);
  expect([near(2), near(2, 1)]).toEqual(["O0-0", "OF1-0"]);
});

test("a click on a wide door means it, though another door swings nearer", () => {
  const walls = [wallOf("0 0, 6 0"), wallOf("6 0, 6 4", { id: "W0-1" })];
  const wide = { ...openingOf("door", 1.8, 2.1, "wide"), offset: 4, center: [4.9, 0.9] as [number, number] };
  const beside = { ...openingOf("door", 0.8, 2.1, "beside"), wallId: "W0-1", offset: 0.2 };
  const bim = bimOf({ walls, openings: [wide, { ...beside, center: [5.6, 0.6] }] });
  const near = (x: number, y: number) => openingNear(bim, [x, y])?.id;
  expect([near(5.6, 0.05), near(4.1, 0), near(5.6, 0.6), near(5.95, 0.7)]).toEqual([
    "wide",
    "wide",
    "beside",
    "beside",
  ]);
});

test("heights belong to the storey whose floor they are on, or a little below", () => {
  expect([-5, 2.6, 2.8, 9].map((z) => storeyAtZ(model, z))).toEqual([0, 0, 1, 1]);
});

test("every part of an opening stands for it", () => {
  const names = ["opening:OF1-0:door", "shutter:O0-1", "lintel:O0-0", "wall:W0-0:ext", "floor-S0-0", ""];
  expect(names.map((name) => openingNamed(model, name)?.id)).toEqual([
    "OF1-0",
    "O0-1",
    "O0-0",
    undefined,
    undefined,
    undefined,
  ]);
});

test("an opening lies in its wall, and over it on the plan", () => {
  expect(bodyOf(model, "OF1-0")).toMatchObject({ storey: 1, bottom: 3, top: 5 });
  expect(elementAt(model, 0, [6.5, 0.05])?.id).toBe("O0-1");
  expect(elementAt(model, 0, [8, 0.05])?.id).toBe("W0-0");
  expect(elementAt(model, 0, [8, 5])).toBeNull();
});

test.each([
  ["wall:W0-1:partition", "Τοίχος W0-1 (χώρισμα)"],
  ["wall:W0-1:int", "Τοίχος W0-1 (εσωτερικός)"],
  ["frame:O0-1", "Κούφωμα O0-1"],
  ["slab:balcony:BL0", "Πλάκα (εξώστης)"],
  ["imported:IfcDoor:", "IfcDoor"],
  ["floor-S0-1", "Δάπεδο χώρου"],
  ["ST0-1-step", "Σκάλα ST0-1"],
  ["beam:B0-2", "Δοκάρι B0-2"],
  ["constructor", "constructor"],
  ["", "στοιχείο"],
])("«%s» is called «%s»", (name, label) => {
  expect(describePick(name)).toBe(label);
});
