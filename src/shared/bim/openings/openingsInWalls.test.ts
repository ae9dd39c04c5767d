import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { axisOf } from "../fixtures/analysisOf";
import type { PlanSegment } from "../plan/types";
import { openingsInWalls } from "./openingsInWalls";

const lines = (texts: string[]): PlanSegment[] =>
  texts.map((text, i) => {
    const [a, b] = points(text);
    return { a, b, ids: [i], layer: "wall" };
  });

const window = ["1 -0.1, 1 0.1", "2 -0.1, 2 0.1", "1 0, 2 0"];

it("finds the window of a thin wall in a house with others that are single lines", () => {
  const faces = ["0 0.05, 4 0.05", "0 -0.05, 4 -0.05"];
  const single = ["0 3, 4 3", "0 6, 4 6"];
  const walls = ["0 0, 4 0", ...single].map((axis) => axisOf(axis, { thickness: 0.1 }));
  const drawn = { loose: [], walls: lines([...faces, ...single, ...window]), hasOwnPanes: true, hasOwnLeaves: true };
  expect(openingsInWalls(walls, drawn, new Set(), () => false)).toMatchObject([{ kind: "window", segLengths: [1] }]);
});

it("tells a pane from the lining of the walls, which lies as deep on the other side", () => {
  const walls = ["0 0, 6 0", "0 5, 6 5"].map((axis) => axisOf(axis, { thickness: 0.3 }));
  const lining = [0, 5].flatMap((y) => [-0.15, -0.05, 0.15].map((aside) => `0 ${y + aside}, 6 ${y + aside}`));
  const lift = ["1 -0.05, 1 0.15", "2 -0.05, 2 0.15", "1 0.05, 2 0.05"];
  const drawn = { loose: [], walls: lines([...lining, ...lift]), hasOwnPanes: true, hasOwnLeaves: true };
  expect(openingsInWalls(walls, drawn, new Set(), () => false)).toMatchObject([{ segLengths: [1] }]);
});

it("takes two leaves that slide past each other for one opening, also where windows are named", () => {
  const faces = ["0 0.1, 6 0.1", "0 -0.1, 6 -0.1"];
  const leaves = ["1 0.04, 2 0.04", "2 -0.04, 3 -0.04"];
  const jambs = [1, 2, 3].map((x) => `${x} -0.1, ${x} 0.1`);
  const drawn = { loose: lines([...leaves, ...jambs]), walls: lines(faces), hasOwnPanes: false, hasOwnLeaves: false };
  expect(openingsInWalls([axisOf("0 0, 6 0")], drawn, new Set(), () => false)).toMatchObject([{ segLengths: [2] }]);
});
