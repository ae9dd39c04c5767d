import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { BoxIndex, boxOfLine, findByPlace } from "./boxIndex";

const box = (line: string) => {
  const [a, b] = points(line);
  return boxOfLine(a, b);
};

describe("an index of boxes", () => {
  const places = () => new BoxIndex([box("0 0, 1 0"), box("20 0, 21 0"), box("1.5 -9, 1.5 9"), box("3 0, 4 0")], 0.5);

  it("finds what comes within reach, in order", () => {
    expect(places().near(box("1 0, 1.2 0"))).toEqual([0, 2]);
    expect(places().near(box("1 0, 1.2 0"), 2)).toEqual([0, 2, 3]);
    expect(places().near(box("-1e6 -1e6, 1e6 1e6"))).toEqual([0, 1, 2, 3]);
  });

  it("finds moved and added boxes where they are now", () => {
    const index = places();
    index.put(0, box("20 1, 21 1"));
    index.put(4, box("1 0, 80000 60000"));
    expect(index.near(box("1 0, 1.2 0"))).toEqual([2, 4]);
    expect(index.near(box("20 0, 21 1"))).toEqual([0, 1, 4]);
  });

  it("comes to an end with boxes further out than its cells can be counted", () => {
    const index = new BoxIndex([box("0 0, 1 0"), box("1 1, 1e17 1"), box("-1e300 0, -1e300 1")], 0.5);
    expect(index.near(box("0 0, 1 1"))).toEqual([0, 1]);
    expect(index.near(box("1e17 0, 1e17 2"))).toEqual([1]);
  });
});

it("finds things by their boxes, but none without", () => {
  const find = findByPlace(["near", "", "far"], (name) =>
    name ? box(name === "near" ? "0 0, 1 1" : "9 9, 9 9") : null,
  );
  expect(find(box("1 1, 2 2"))).toEqual(["near"]);
  expect(find(box("1 1, 2 2"), 7)).toEqual(["near", "far"]);
  expect(find(null)).toEqual([]);
});
