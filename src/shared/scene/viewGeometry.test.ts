/*
 * Pins down how a camera is read against the building model. Views from outside are checked for
 * bearing, frame edges and visible facades, views from a room for its storey, its walls and what
 * lies beyond them. The geometry under these results, rays and the outside of a wall, is then
 * tested directly, and at the end two analysed views are compared for what they share. Most cases
 * vary the one fixture house, which covers 0..12 × 0..8.
 */
import { describe, expect, it } from "vitest";
import type { BimModel, Point3 } from "../bim/model";
import { points } from "../fixtures/points";
import type { Camera } from "./camera";
import { house, opening, room, wall } from "./fixtures/house";
import { isUpperStorey, outsideOfWall, rayToPolygon } from "./outsideOfWall";
import { analyseView } from "./viewGeometry";
import { viewOverlap } from "./viewOverlap";

const north = { northAngleDeg: 0 };
const camera = (position: Point3, target: Point3, type: Camera["type"] = "exterior", fov = 50): Camera => ({
  id: "cam-1",
  name: "Όψη",
  type,
  position,
  target,
  fov,
});

describe("a view from outside", () => {
  it("from the south shows the south side before the north", () => {
    expect(analyseView(camera([6, -20, 1.7], [6, 4, 2]), house(), north)).toEqual({
      cameraId: "cam-1",
      cameraType: "exterior",
      bearing: 0,
      background: ["N", "NE", "NW"],
      left: "W",
      right: "E",
      behind: "S",
      facades: [{ facade: "S", weight: 1 }],
      walls: [],
    });
  });

  it("from a corner shows two sides, turned with the drawing's north", () => {
    const fromSouthEast = camera([26, -16, 1.7], [6, 4, 2]);
    // The camera looks along (-20, 20), at 45° to both sides, so each weighs cos 45° = 0.71.
    expect(analyseView(fromSouthEast, house(), north).facades).toEqual([
      { facade: "E", weight: 0.71 },
      { facade: "S", weight: 0.71 },
    ]);
    // The drawing direction of 315° less the north angle of 45° gives a bearing of 270. East then
    // counts in full, although the house's walls still stand at 45° to the view.
    const turned = analyseView(fromSouthEast, house(), { northAngleDeg: 45 });
    expect(turned).toMatchObject({ bearing: 270, facades: [{ facade: "E", weight: 1 }] });
  });

  it("from straight above shows none", () => {
    // Looking straight down leaves no horizontal direction from which a facade could be weighed.
    const above = analyseView(camera([6, 4, 40], [6, 4, 0], "aerial"), house(), north);
    expect(above).toMatchObject({ cameraType: "aerial", facades: [] });
  });
});

describe("a view of a room", () => {
  it("tells the storey, the room and the walls in the picture with what lies outside them", () => {
    // The master bedroom from its west end; its balcony door is in the south wall.
    const view = analyseView(camera([0.6, 1.9, 4.55], [12, 1.9, 4.3], "interior", 70), house(), north);
    expect(view).toMatchObject({
      cameraType: "interior",
      storey: 1,
      storeyName: "1ος όροφος",
      floorLevel: 3,
      upperFloor: true,
      storeysTotal: 2,
      storeysAbove: 0,
      room: "Master υπνοδωμάτιο",
      roomFunction: "master bedroom",
      roomHow: "position",
      roomArea: 45.6,
      facades: [],
    });
    // The west wall is behind the camera and doesn't appear. The north wall does, but without
    // openings it has no `outside`.
    expect(view.walls.map(({ orientation, openings, outside }) => [orientation, openings, outside?.kind])).toEqual([
      ["E", ["window"], "drop"],
      ["S", ["door"], "balcony"],
      ["N", [], undefined],
    ]);
  });

  it("knows the outside of an L's inner walls", () => {
    // The wall at x = 2 bounds the L's upright arm from the inner corner. The middle of the L's
    // bounding box, (4, 4), lies on the far side of it, so judging outwards from there would give
    // west instead of east.
    const l = room("S0-0", 0, "Σαλόνι", "0 0, 8 0, 8 2, 2 2, 2 8, 0 8");
    const bim: BimModel = {
      ...house(),
      spaces: [l],
      slabs: [],
      walls: [wall("W", 0, "2 2, 2 8")],
      openings: [opening("W", "window", "2 5")],
    };
    const view = analyseView(camera([0.5, 1, 1.6], [2, 6, 1.4], "interior", 70), bim, north);
    const inner = view.walls.find((one) => one.openings.length > 0);
    expect(inner).toMatchObject({ orientation: "E", outside: { kind: "ground" } });
  });

  it("keeps its storey when the room isn't known", () => {
    const bim = { ...house(), spaces: [] };
    // With no spaces the height alone must tell the storey: 4.6 is above the upper floor's level
    // of 3.
    const view = analyseView(camera([6, 4, 4.6], [9, 4, 4.6], "interior"), bim, north);
    expect(view).toMatchObject({ storeyName: "1ος όροφος", floorLevel: 3, walls: [] });
    expect(view).not.toHaveProperty("room");
  });
});

describe("outside of a wall", () => {
  // The widened slab is given to both storeys, so the same outline serves as the veranda below,
  // without a railing, and as the terrace above, with one.
  const veranda: BimModel = {
    ...house(),
    slabs: house().slabs.map((slab) => ({ ...slab, kind: "floor", polygon: [points("0 -3, 12 -3, 12 8, 0 8")] })),
  };
  const lower = { ...house(), slabs: house().slabs.filter((slab) => slab.storey === 0) };
  it.each<[string, BimModel, number, [number, number], [number, number], object]>([
    ["another room", house(), 0, [7, 6], [1, 0], { kind: "interior" }],
    ["a balcony, as deep as its outline", house(), 1, [6, 0], [0, -1], { kind: "balcony", depth: 2, railing: true }],
    ["a veranda", veranda, 0, [6, 0], [0, -1], { kind: "balcony", depth: 2.5, railing: false }],
    ["a terrace upstairs", veranda, 1, [6, 0], [0, -1], { kind: "balcony", depth: 2.5, railing: true }],
    ["a roof below", { ...lower, spaces: [] }, 1, [6, 4], [0, 1], { kind: "roof-below", depth: 3 }],
    ["the air", house(), 1, [12, 2], [1, 0], { kind: "drop", depth: 3 }],
    ["the ground", house(), 0, [12, 2], [1, 0], { kind: "ground", depth: 0 }],
  ])("lies %s", (_, bim, storey, midpoint, outwards, expected) => {
    // `storey * 3` is the floor level, as the fixture's storeys are 3 m apart. The loose match
    // leaves the wording of `text` free.
    expect(outsideOfWall(bim, storey, storey * 3, midpoint, outwards, ["door"])).toMatchObject(expected);
  });

  it("counts basements as ground", () => {
    // Storey 1 lies at elevation 0 here, so its index says nothing about being upstairs; only the
    // storey at 3 m counts.
    const storeys = [-3, 0, 3].map((elevation, index) => ({ index, name: "", elevation, height: 3 }));
    expect([0, 1, 2].map((storey) => isUpperStorey({ ...house(), storeys }, storey))).toEqual([false, false, true]);
  });

  it("measures to the near and the far side of a ring", () => {
    const ring = house().spaces[0].polygon;
    // From x = -1 the ring begins after 1 m and ends after 8 m, at x = 7. A ray that points away
    // from it gives null, not a negative distance.
    expect(rayToPolygon([-1, 4], [1, 0], ring)).toBe(1);
    expect(rayToPolygon([-1, 4], [1, 0], ring, "far")).toBe(8);
    expect(rayToPolygon([-1, 4], [-1, 0], ring)).toBeNull();
  });
});

describe("what two views share", () => {
  // Declared exterior for all cameras, also those in a room: the shared room and walls below show
  // that the position decides.
  const view = (position: Point3, target: Point3) =>
    analyseView(camera(position, target, "exterior", 70), house(), north);
  const living = view([3.5, 0.6, 1.6], [3.5, 8, 1.4]);

  it("are the walls of one room", () => {
    const back = view([3.5, 7.4, 1.6], [3.5, 0, 1.4]);
    // The two cameras face each other, so the end wall of one is behind the other and only the
    // side walls are common.
    const overlap = viewOverlap(living, back);
    expect(overlap.shared).toEqual(["same room (ΣΑΛΟΝΙ)", "east wall", "west wall"]);
    expect(overlap.score).toBeGreaterThan(0.3);
    expect(viewOverlap(living, living).shared).toContain("north wall (window)");
  });

  it("are none between different rooms, also of one name", () => {
    expect(viewOverlap(living, view([9, 6, 1.6], [12, 6, 1.4]))).toEqual({ score: 0, shared: [] });
    // The name is still the same here; the differing id alone must bring the score to 0.
    expect(viewOverlap(living, { ...living, roomId: "S1-0" }).score).toBe(0);
  });

  it("are facades and background outside", () => {
    const overlap = viewOverlap(view([6, -20, 1.7], [6, 4, 2]), view([26, -16, 1.7], [6, 4, 2]));
    expect(overlap.shared).toEqual(["south facade", "background towards north/north-west"]);
    // The south facade weighs 1 in one view and 0.71 in the other and adds half of 0.71; the two
    // shared background directions add 0.16.
    expect(overlap.score).toBeCloseTo(0.71 / 2 + 0.16, 9);
  });
});
