import { describe, expect, it } from "vitest";
import type { Point3 } from "../bim/model";
import type { Point } from "../geometry/vector";
import { house, opening, room, wall } from "./fixtures/house";
import { describePinPlacement } from "./pinPlacement";

const size = { w: 0.8, d: 0.6, h: 1 };
const pin = (position: Point, more = {}) => ({ storey: 0, position, z: 0, placeholder: false, size, ...more });

// A room of 4 × 6 m with a window in its north wall, seen from its south end.
const space = room("S0-0", 0, "Σαλόνι", "0 0, 4 0, 4 6, 0 6");
const bim = {
  ...house(),
  spaces: [space],
  walls: [wall("N", 0, "0 6.1, 4 6.1")],
  openings: [opening("N", "window", "2 6.2")],
};
const camera = { position: [2, 0.6, 1.55] as Point3, target: [2, 6, 1.3] as Point3, fov: 70 };
const words = (position: Point, more = {}, inSpace: typeof space | null = space) =>
  describePinPlacement(pin(position, more), inSpace, bim, camera, 0);

describe("the place of a note", () => {
  it("at a wall counts from that wall's left end as seen from inside", () => {
    const placed = words([1, 5.7]);
    expect(placed).toMatchObject({ wall: "N", along: 0.25, distanceToWall: 0.3 });
    expect(placed.text).toMatch(
      /^against the north wall \(the wall with the window\), 1 m from its left end as seen from inside facing that wall \(left part of a 4 m wall\); in THIS view: .* m from the camera$/,
    );
    expect(words([0.2, 5]).text).toContain("against the west wall, 5 m from its left end");
    expect(words([2, 5.5]).text).toContain("(middle of a 4 m wall), 0.5 m away from the wall face");
  });

  it.each<[string, Point]>([
    ["free-standing in the room, 1.4 m from the nearest (west) wall", [1.4, 3]],
    ["free-standing in the room, 2 m from the nearest (east) wall", [2, 3]],
  ])("%s", (text, position) => {
    expect(words(position).text).toContain(text);
  });

  it("outside a room is told from the building", () => {
    expect(words([6, -2], {}, null).text).toContain("outside, 2 m beyond the south side of the building");
    expect(words([12.1, 4], {}, null).text).toContain("at the east part of the building");
  });

  it("includes an object's size and height", () => {
    const lamp = { placeholder: true, z: 2, size: { w: 0.5, d: 0.5, h: 0.35 } };
    expect(words([2, 3], lamp).text).toContain("; footprint 0.5 × 0.5 m, 0.35 m high, 2 m above the floor; in THIS");
  });

  it("is looked for on the note's own storey, whatever height the camera has", () => {
    const aerial = { position: [6, -20, 26] as Point3, target: [6, 4, 0] as Point3, fov: 45 };
    const car = pin([6, -6], { placeholder: true, size: { w: 4.4, d: 1.8, h: 1.5 } });
    const onGround = describePinPlacement(car, null, house(), aerial, 0).projected;
    const upstairs = describePinPlacement({ ...car, storey: 1 }, null, house(), aerial, 0).projected;
    expect(upstairs.v).toBeLessThan(onGround.v);
    expect(onGround.distance).toBe(28.9);
  });
});
