import { expect, it } from "vitest";
import { bimOf, wallOf } from "../../../shared/bim/fixtures/bimOf";
import type { Furniture } from "../../../shared/bim/model";
import { turnedFurniture } from "./facing";

const piece = (kind: string, minX: number, minY: number, maxX: number, maxY: number): Furniture => ({
  ...{ id: kind, storey: 0, name: "", kind, rotation: 0, elevation: 0, height: 0.8 },
  bbox: { minX, minY, maxX, maxY },
});

/** In quarters of a turn. */
const turnOf = ({ placed }: Furniture) => placed && Math.round((2 * placed.angle) / Math.PI);

it("puts backs to the wall and chairs to their table, and leaves pieces alone that have a place", () => {
  const walls = ["0 0, 6 0", "6 0, 6 5", "6 5, 0 5", "0 5, 0 0"].map((axis, i) => wallOf(axis, { id: `W${i}` }));
  const placed = { center: [3, 3] as [number, number], size: [2, 1] as [number, number], angle: 0.3 };
  const furniture = [
    // Headboards are at the left end, backs of sofas at the upper side.
    piece("bed", 3.9, 2, 5.9, 3.6),
    piece("sofa", 1, 0.1, 3, 1),
    piece("table", 2, 2.5, 3, 3.5),
    piece("chair", 2.3, 3.5, 2.8, 4),
    piece("chair", 1.5, 2.8, 2, 3.3),
    { ...piece("bed", 1, 1, 2, 2), placed },
  ];
  expect(turnedFurniture(bimOf({ walls, furniture })).map(turnOf)).toEqual([2, 2, undefined, 3, 0, 0]);
});
