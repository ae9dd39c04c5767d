/*
 * Checks where points, walls and facades fall in a camera's picture, with numbers that can be
 * worked out by hand. Single points go through `projectToCamera` and then `frameWords`, so that
 * figures and wording are tested together; walls and facades are tested as stretches of the width
 * in percent. The cases at the edges matter most: the 2 % margin, points behind the lens and a
 * view straight down.
 */
import { describe, expect, it } from "vitest";
import type { Point3 } from "../bim/model";
import { house } from "./fixtures/house";
import { frameWords, projectToCamera } from "./frameProjection";
import { facadeRegion, wallRegion } from "./frameRegions";

/**
 * The angle is chosen so that the tangent of its half is 0.5, which makes the picture as high as
 * the distance. A point 6 m to the left at 10 m then lies at (-0.6 / 0.75 + 1) × 50 = 10 %.
 */
const ahead = {
  position: [0, 0, 1.5] as Point3,
  target: [0, 10, 1.5] as Point3,
  fov: 2 * Math.atan(0.5) * (180 / Math.PI),
};

describe("a point in the picture", () => {
  // The camera looks north; at 10 m the picture is 15 m wide and 10 m high.
  it.each<[Point3, number, number, string]>([
    [[0, 10, 1.5], 50, 50, "centre of the frame, middle height (50 % from left, 50 % from top)"],
    [[-6, 10, 5], 10, 15, "far left of the frame, upper part (10 % from left, 15 % from top)"],
    [[7.65, 10, 1.5], 101, 50, "far right of the frame, middle height (101 % from left, 50 % from top)"],
    [[7.95, 10, 1.5], 103, 50, "outside the RIGHT edge of the frame (3 % beyond it)"],
    [[-10.5, 10, 1.5], -20, 50, "outside the LEFT edge of the frame (20 % beyond it)"],
    [[0, 10, 8], 50, -15, "above the top edge of the frame"],
    [[0, 10, -5], 50, 115, "below the bottom edge of the frame"],
    [[0, 0.04, 1.5], Number.NaN, Number.NaN, "BEHIND the camera — not in the frame"],
  ])("at %j", (p, u, v, words) => {
    const seen = projectToCamera(ahead, p);
    expect(seen).toMatchObject({ u, v });
    expect(frameWords(seen)).toBe(words);
  });

  it("counts the margin before rounding", () => {
    // Lands at 102.04 %, which is outside, but `u` is rounded to 102. `frameWords` must therefore
    // treat exactly 102 as beyond the edge once `inFrame` is false.
    const seen = projectToCamera(ahead, [7.806, 10, 1.5]);
    expect(seen).toMatchObject({ u: 102, inFrame: false });
    expect(frameWords(seen)).toBe("outside the RIGHT edge of the frame (2 % beyond it)");
  });

  it("measures the distance also straight below", () => {
    // Looking straight down leaves no sideways direction: `right` and `up` become zero vectors, so
    // every point in front falls on 50, 50. The distance doesn't use them: 3 m aside and 4 m down
    // make 5.
    const down = { position: [0, 0, 9] as Point3, target: [0, 0, 0] as Point3, fov: 50 };
    expect(projectToCamera(down, [3, 0, 5])).toMatchObject({ u: 50, v: 50, distance: 5 });
  });
});

describe("the stretch of the picture that a wall fills", () => {
  // A room of 5 × 4 m, seen from its west end.
  const inRoom = { position: [0.6, 2, 1.55] as Point3, target: [5, 2, 1.55] as Point3, fov: 70 };

  it("includes the walls that begin beside the camera", () => {
    // This wall starts 0.6 m behind the camera, where a projection has no meaning, so it must run
    // to the picture's edge. Its far end is 2 m aside at 4.4 m ahead, which gives 72 %; the
    // opposite wall mirrors that at 28 %.
    expect(
      wallRegion(
        inRoom,
        [
          [0, 0],
          [5, 0],
        ],
        0,
        2.8,
      ),
    ).toMatchObject({ u0: 72, u1: 100 });
    expect(
      wallRegion(
        inRoom,
        [
          [5, 4],
          [0, 4],
        ],
        0,
        2.8,
      ),
    ).toMatchObject({ u0: 0, u1: 28 });
    expect(
      wallRegion(
        inRoom,
        [
          [5, 0],
          [5, 4],
        ],
        0,
        2.8,
      )?.words,
    ).toBe("the centre (28–72 % from the left)");
    // The wall at the camera's back lies behind it over its whole length.
    expect(
      wallRegion(
        inRoom,
        [
          [0, 0],
          [0, 4],
        ],
        0,
        2.8,
      ),
    ).toBeNull();
  });

  it("finds the facade that faces a direction, also in a turned drawing", () => {
    const fromSouth = { position: [6, -20, 1.7] as Point3, target: [6, 4, 1.7] as Point3, fov: ahead.fov };
    const south = facadeRegion(fromSouth, house(), "S", 0);
    // At 20 m the picture is 30 m wide, so these 40 % stand for a front of 12 m.
    expect(south).toMatchObject({ u0: 30, u1: 70 });
    // With the north angle at 90, west points along the drawing's +y, as north does at 0.
    expect(facadeRegion(fromSouth, house(), "W", 90)).toEqual(facadeRegion(fromSouth, house(), "N", 0));
    // The camera stays where it is but looks the other way, so the facade is behind it.
    expect(facadeRegion({ ...fromSouth, target: [6, -40, 1.7] }, house(), "S", 0)).toBeNull();
  });
});
