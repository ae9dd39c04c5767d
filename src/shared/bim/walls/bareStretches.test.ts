import { expect, it } from "vitest";
import type { PlanSegment } from "../plan/types";
import { bareStretches } from "./bareStretches";

it("finds where a face runs on without the other one", () => {
  const line = (y: number, from: number, to: number): PlanSegment => ({ a: [from, y], b: [to, y], ids: [], layer: "" });
  const found = bareStretches([line(0, 0, 12), line(0.2, 0, 2), line(0.2, 6, 9)], 3);
  expect(found.map(({ a, b }) => [a[0], b[0]])).toEqual([[2, 6]]);
});
