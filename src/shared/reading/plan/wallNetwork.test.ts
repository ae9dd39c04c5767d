import { expect, it } from "vitest";
import { line } from "../../dxf/fixtures/drawing";
import { geometryOf, readWall, wallFaces } from "../fixtures/linework";
import { finishNetwork, wallNetwork } from "./wallNetwork";

/** A box of 8 x 6 m with walls 0.25 m thick; its lower-left corner of linework is the origin. */
const OUTER = ["0.125 0, 0.125 6", "7.875 0, 7.875 6", "0 0.125, 8 0.125", "0 5.875, 8 5.875"];
const house = OUTER.flatMap((axis) => wallFaces(axis, 0.25));
const read = OUTER.map((axis) => readWall(axis, 0.3, true));

it("moves what was read a few decimetres off onto the drawn wall", () => {
  const { runs, stats } = wallNetwork(geometryOf(house), {
    walls: [...read.slice(1), readWall("0.42 0, 0.42 6", 0.3, true)],
  });
  const left = runs.find(({ a, b }) => a[0] === b[0] && a[0] < 1);
  expect(left).toMatchObject({ a: [0.125, 0], b: [0.125, 6], thickness: 0.25, source: "seen", envelope: true });
  expect(stats).toMatchObject({ readPairs: 4, pairShare: 1, thicknesses: [0.25] });
});

it("proposes what stands on the walls and wasn't read, numbered after them", () => {
  const geo = geometryOf([...house, ...wallFaces("4 0.25, 4 5.75", 0.25), ...wallFaces("2 2, 2 3", 0.25)]);
  const net = wallNetwork(geo, { walls: read });
  // From the top down, left to right.
  expect(net.runs.map(({ n, a }) => [n, ...a])).toEqual([
    [1, 0.125, 0],
    [2, 7.875, 0],
    [3, 0, 5.875],
    [4, 0, 0.125],
  ]);
  expect(net.proposals).toMatchObject([{ n: 5, source: "joined", sure: true, a: [4, 0.25] }]);

  const review = { wrong: [1], accept: [], missing: [], verdicts: [], notes: "", model: "" };
  expect(finishNetwork(net, null).runs.map(({ n }) => n)).toEqual([1, 2, 3, 4, 5]);
  expect(finishNetwork(net, review).runs.map(({ n }) => n)).toEqual([2, 3, 4]);
});

it.each<[string, string[], string[]]>([
  ["a door and a window", ["0 0, 3 0", "5.5 0, 8 0"], ["seen"]],
  ["a long stretch without lines", ["0 0, 2 0", "5.5 0, 8 0"], ["as-read", "seen"]],
  ["an end without lines", ["0 0, 7.2 0"], ["as-read", "seen"]],
])("fills a read wall only where it is no opening: %s", (_, drawn, sources) => {
  const geo = geometryOf(drawn.flatMap((axis) => wallFaces(axis, 0.2)));
  const { runs } = wallNetwork(geo, { walls: [readWall("0 0.1, 8 0.1", 0.2, true)] });
  expect([...new Set(runs.flatMap(({ pieces }) => pieces.map(({ source }) => source)))].sort()).toEqual(sources);
});

it("keeps walls of one line or none only where they can be believed", () => {
  const geo = geometryOf([...house, line("0.25 3, 7.75 3")]);
  const inner = [readWall("0 3.2, 8 3.2", 0.1), readWall("0 1.5, 8 1.5", 0.1)];
  const { stats, runs } = wallNetwork(geo, { walls: [...read, ...inner, readWall("10 0, 10 6", 0.3, true)] });
  expect(stats).toMatchObject({ readLines: 1, readDropped: 1, readKept: 1 });
  expect(runs.find(({ source }) => source === "line")).toMatchObject({ a: [0.25, 3], b: [7.75, 3] });
});
