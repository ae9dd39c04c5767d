import { expect, it } from "vitest";
import { insert, line } from "../../dxf/fixtures/drawing";
import { geometryOf, wallFaces } from "../fixtures/linework";
import { wallStrips } from "./wallStrips";

const lines = (count: number, step: number) =>
  Array.from({ length: count }, (_, i) => line(`0 ${i * step}, 1.2 ${i * step}`));
const inBlock = (size: number) =>
  [insert("B", "0 0"), ["B", [...wallFaces("0 0, 2 0", 0.2), line(`0 0, ${size} 0.01`)]]] as const;

it.each<[string, string[], number]>([
  ["a wall", wallFaces("0 0, 4 0", 0.25), 1],
  ["a slanted old wall", [line("0 0, 4 0"), line("0 0.5, 4 0.65")], 1],
  ["lines too close", wallFaces("0 0, 4 0", 0.04), 0],
  ["lines too far apart", wallFaces("0 0, 4 0", 0.76), 0],
  ["lines that cross", [line("0 0, 4 0"), line("0 -0.1, 4 0.05")], 0],
  ["lines of one wall's length that hardly face", [line("0 0, 4 0"), line("3.8 0.2, 8 0.2")], 0],
  ["the treads of a stair", lines(8, 0.28), 0],
])("pairs the faces of walls: %s", (_, drawn, count) => {
  expect(wallStrips(geometryOf(drawn)).strips).toHaveLength(count);
});

it("lays the strip between its faces, and sees what is drawn inside", () => {
  const [strip] = wallStrips(geometryOf(wallFaces("0 1, 4 1", 0.3))).strips;
  expect(strip).toMatchObject({ a: [0, expect.closeTo(0.15)], t: expect.closeTo(0.3), len: 4, solid: true });
  const full = geometryOf([...wallFaces("0 0, 4 0", 0.6), line("0 0, 2.1 0")]);
  expect(wallStrips(full).strips.find(({ t }) => t > 0.5)?.solid).toBe(false);
});

it("leaves furniture out, but not a plan that is one block", () => {
  const stripsIn = (size: number) => {
    const [entity, [name, members]] = inBlock(size);
    return wallStrips(geometryOf([entity], { [name]: [...members] })).strips.length;
  };
  expect(stripsIn(4.4)).toBe(0);
  expect(stripsIn(4.7)).toBeGreaterThan(0);
});
