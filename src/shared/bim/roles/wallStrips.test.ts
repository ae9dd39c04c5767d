import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { wallStrips } from "./wallStrips";

it.each(["0 0.1, 4 0.13", "4 0.13, 0 0.1", "0 0.1, 4 0.06", "0 0.51, 4 0.51"])(
  "finds a wall whose other face %s runs a little askew, or two bricks away",
  (other) => {
    const lines = ["0 0, 4 0", other].map((ends) => {
      const [a, b] = points(ends);
      return { a, b };
    });
    expect(wallStrips(lines)).toHaveLength(1);
  },
);
