import { expect, it } from "vitest";
import { arc, line, polyline } from "../dxf/fixtures/drawing";
import type { UnitGuess } from "../interpretation/record";
import { buildBimFromPlans } from "./assembly/buildBim";
import { impossibleSize, unitEvidence } from "./doubts";
import { planOf } from "./fixtures/planOf";
import { defaultParams } from "./params";

const HOUSE = [
  polyline("0 0, 8 0, 8 6, 0 6", "wall", { closed: true }),
  polyline("0.25 0.25, 7.75 0.25, 7.75 5.75, 0.25 5.75", "wall", { closed: true }),
];
const DOOR = [line("3 0, 3 0.9", "door"), arc("3 0", 0.9, 0, 90, "door")];

/** A plan in metres, read in another unit. */
const readAs = (toMeters: number, entities: string[], source: UnitGuess["source"] = "header") =>
  planOf(entities, { units: { unit: "m", toMeters, source } });

it("says what a unit makes of the doors, or else of the walls", () => {
  const evidence = (toMeters: number, entities: string[]) => {
    const { dxf, interp } = readAs(toMeters, entities);
    return unitEvidence(dxf, interp.units);
  };
  expect(evidence(1, [...HOUSE, ...DOOR])).toEqual({ words: "οι πόρτες έχουν πλάτος 90 cm", isPossible: true });
  expect(evidence(0.4, [...HOUSE, ...DOOR])).toEqual({ words: "οι πόρτες έχουν πλάτος 36 cm", isPossible: false });
  const cupboards = [4, 5, 6].flatMap((x) => [line(`${x} 1, ${x} 1.2`), arc(`${x} 1`, 0.2, 0, 90)]);
  expect(evidence(1, [...HOUSE, ...DOOR, ...cupboards])).toEqual({
    words: "οι τοίχοι έχουν πάχος 25 cm",
    isPossible: true,
  });
  expect(evidence(10, HOUSE)).toEqual({ words: "οι τοίχοι έχουν πάχος 2.5 m", isPossible: false });
});

it("asks for the unit where the walls make no building, until the user has chosen one", () => {
  const stray = line("900000 0, 900001 0", "wall");
  expect(impossibleSize(readAs(1, [...HOUSE, stray]))).toBeNull();
  expect(impossibleSize(readAs(0.001, [...HOUSE, stray]))).toMatch(/^Το σχέδιο θα είχε πλάτος 1 cm: διάλεξε/);
  expect(impossibleSize(readAs(1000, HOUSE))).toMatch(/8 km/);
  expect(impossibleSize(readAs(0.001, HOUSE, "user"))).toBeNull();
});

it("begins with what can't be a building", () => {
  const warnings = (entities: string[], toMeters: number) =>
    buildBimFromPlans([readAs(toMeters, entities)], defaultParams()).warnings[0] ?? "";
  expect(warnings([...HOUSE, ...DOOR], 0.4)).toMatch(/πόρτες έχουν πλάτος 36 cm/);
  expect(
    warnings(
      ["0 0, 8 0", "3 1, 3 5"].map((axis) => line(axis, "wall")),
      1,
    ),
  ).toMatch(/κλειστοί χώροι/);
  const rooms = [2, 4, 6].map((x) =>
    polyline(`${x} 0.25, ${x + 0.25} 0.25, ${x + 0.25} 5.75, ${x} 5.75`, "wall", { closed: true }),
  );
  expect(warnings([...HOUSE, ...rooms], 0.7)).toMatch(/^4 χώροι σε μόλις 18 m²/);
});
