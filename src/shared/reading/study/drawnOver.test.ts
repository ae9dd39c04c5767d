import { expect, it } from "vitest";
import { dxf, line } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { copiedBy, marksOf } from "./drawnOver";

/** Lines of different lengths. */
const things = (count: number, x: number, y: number) =>
  Array.from({ length: count }, (_, i) => line(`${x} ${y}, ${x + 1 + count + i / 10} ${y}`));
const marks = (...drawn: string[][]) => marksOf(parseDxf(dxf({ entities: drawn.flat() })), 1);

it("lays a storey over the copied one by what repeats in both, and not by a chair that was moved", () => {
  const terrace = (x: number) => [0, 6, 12].flatMap((house) => things(15, x + house, 0));
  const storeys = [marks(terrace(0), things(6, 1, 3)), marks(terrace(40), things(6, 44, 7))] as const;
  expect(copiedBy(...storeys)).toEqual([-40, 0]);
  expect(copiedBy(marks(terrace(0)), marks(things(15, 40, 0)))).toBeNull();
});
