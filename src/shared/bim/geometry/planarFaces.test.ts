/*
 * Runs small wall plans through polygonize and checks the rooms, the outline and which walls bound
 * each. Most plans add walls to one 4 by 4 square, so a room of 16 is the base case. Together they
 * cover splitting at crossings, joining within the tolerance, dropping loose ends and choosing the
 * outline.
 */
import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { polygonArea } from "../../geometry/polygon";
import { polygonize } from "./planarFaces";

/** Walls as "name: ax ay, bx by". */
const walls = (...lines: string[]) =>
  lines.map((line) => {
    const [ref, ends] = line.split(":");
    const [a, b] = points(ends);
    return { a, b, ref };
  });

const SQUARE = walls("s: 0 0, 4 0", "e: 4 0, 4 4", "n: 4 4, 0 4", "w: 0 4, 0 0");

describe("polygonize", () => {
  it("finds a room and the outline round it", () => {
    const { faces, outer, outerRefs } = polygonize(SQUARE);
    expect(faces).toHaveLength(1);
    expect(faces[0].area).toBeCloseTo(16, 9);
    // Refs come in the order the face is walked, which depends on the half-edge it starts from, so
    // they are sorted before comparing.
    expect(faces[0].refs.sort()).toEqual(["e", "n", "s", "w"]);
    // The outside is walked clockwise with area -16, then reversed, hence the positive area here.
    expect(polygonArea(outer ?? [])).toBeCloseTo(16, 9);
    expect(outerRefs.size).toBe(4);
  });

  it("gives a wall between two rooms to both, and not to the outline", () => {
    const { faces, outerRefs } = polygonize([...SQUARE, ...walls("middle: 2 0, 2 4")]);
    expect(faces.map((f) => f.area)).toEqual([8, 8]);
    expect(faces.every((f) => f.refs.includes("middle"))).toBe(true);
    expect(outerRefs.has("middle")).toBe(false);
  });

  it.each([
    [0.02, 2],
    [0.05, 1],
  ])("with a partition that stops %d m short there are %d rooms", (gap, rooms) => {
    // The default tolerance is 0.03. A gap of 0.02 puts the partition's end on the same node as
    // the cut in the south wall; at 0.05 the end stays free and the whole partition is dropped,
    // leaving one room.
    const partition = { a: [2, gap] as [number, number], b: [2, 4] as [number, number], ref: "p" };
    const { faces } = polygonize([...SQUARE, partition]);
    expect(faces).toHaveLength(rooms);
    expect(faces.some((f) => f.refs.includes("p"))).toBe(rooms === 2);
  });

  it("has nothing to say about walls without a loop", () => {
    expect(polygonize(walls("a: 0 0, 5 0", "b: 5 0, 5 5", "point: 1 1, 1 1"))).toMatchObject({
      faces: [],
      outer: null,
    });
  });

  it("keeps the outline of the largest part, and the room round a shaft whole", () => {
    const shaft = walls("x: 1 1, 2 1", "x: 2 1, 2 2", "x: 2 2, 1 2", "x: 1 2, 1 1");
    const { faces, outer } = polygonize([...shaft, ...SQUARE]);
    // The shaft comes first because its segments do. The room stays 16, not 15: a loose part
    // inside a face is not subtracted. The outline passes from the shaft to the square, as -16 is
    // below -1.
    expect(faces.map((f) => f.area)).toEqual([1, 16]);
    expect(polygonArea(outer ?? [])).toBeCloseTo(16, 9);
  });

  it("lets walls drawn over each other share their stretch", () => {
    // Parallel walls have no crossing, so the ends of the second cut the south wall at 0.25 and
    // 0.75. The middle piece is then one edge with both refs.
    const { faces } = polygonize([...SQUARE, ...walls("again: 1 0, 3 0")]);
    expect(faces).toHaveLength(1);
    expect(faces[0].refs).toContain("again");
    expect(faces[0].refs).toContain("s");
  });

  it("works in national grid coordinates", () => {
    const far = SQUARE.map(({ a, b, ref }) => ({
      a: [a[0] + 475123.4, a[1] + 4205322.7] as [number, number],
      b: [b[0] + 475123.4, b[1] + 4205322.7] as [number, number],
      ref,
    }));
    // Products of such coordinates are near 2e12, where doubles lie about 0.00024 apart, so an
    // area summed from raw products could miss these six decimals.
    expect(polygonize(far).faces[0].area).toBeCloseTo(16, 6);
  });
});
