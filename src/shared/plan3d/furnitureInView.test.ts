/*
 * Checks the text that describes a camera's view of the furniture, for a camera in a room, one on
 * the street and one from above. The helpers build a small model of two adjoining rooms, and each
 * test places pieces so that a known part of the text must name them.
 */
import { expect, it } from "vitest";
import type { BimModel, Furniture } from "../bim/model";
import { points } from "../fixtures/points";
import type { Point } from "../geometry/vector";
import type { Camera } from "../scene/camera";
import { house } from "../scene/fixtures/house";
import { furnitureInView } from "./furnitureInView";

/**
 * The box and the placement describe the same footprint of 1 m × 0.6 m, two metres high from the
 * floor.
 */
const piece = (kind: string, center: Point, fields: Partial<Furniture> = {}): Furniture => ({
  ...{ id: kind, storey: 0, name: kind, kind, rotation: 0, elevation: 0, height: 2 },
  bbox: { minX: center[0] - 0.5, minY: center[1] - 0.3, maxX: center[0] + 0.5, maxY: center[1] + 0.3 },
  placed: { center, size: [1, 0.6], angle: 0 },
  ...fields,
});
/**
 * The area is a fixed 24 whatever the ring, since the text only quotes it; the centroid is a
 * filler that a test replaces where it matters.
 */
const room = (id: string, ring: string): BimModel["spaces"][number] => ({
  ...{ id, storey: 0, name: id, polygon: points(ring), boundary: points(ring), area: 24 },
  ...{ centroid: [0, 0], elevation: 0, height: 3 },
});
/**
 * The two rooms share the edge at x = 6, so a piece's x alone decides its room.
 */
const model = (furniture: Furniture[], fields: Partial<BimModel> = {}): BimModel => ({
  ...house(),
  spaces: [room("ΣΑΛΟΝΙ", "0 0, 6 0, 6 4, 0 4"), room("ΧΩΛ", "6 0, 9 0, 9 4, 6 4")],
  furniture,
  ...fields,
});
/** In the living room, looking along x. */
const camera: Camera = { id: "c", name: "c", type: "interior", position: [1, 2, 1.5], target: [6, 2, 1.5], fov: 60 };

it("says what the picture shows, and where everything else is", () => {
  // Seen from x = 1: the wardrobe's near side is at 4.5, hence 3.5 m. The coffee table reaches
  // from 0.8 to 1.8 and lies partly behind the camera, the bed ends at 0.8 and lies wholly behind,
  // and the sofa stands in the hall.
  const furniture = [
    piece("wardrobe", [5, 2]),
    piece("coffee_table", [1.3, 2], { look: "plain" }),
    piece("bed", [0.3, 1]),
    piece("sofa", [7, 2], { label: "καναπές «της γιαγιάς»" }),
  ];
  const text = furnitureInView(model(furniture), null, camera);
  expect(text.split("\n")).toEqual([
    "The camera stands in «ΣΑΛΟΝΙ» (24 m²).",
    "IN THE FRAME (2):",
    expect.stringMatching(
      /^- wardrobe, 1\.00 × 0\.60 m, 2\.00 m high — drawn as furniture — centre, middle distance: .*, 3\.5 m from/,
    ),
    expect.stringMatching(
      /^- coffee table, .*–100 % of the height \(from the top\), cut by the lower edge of the frame/,
    ),
    "NOT IN THE FRAME (do not invent them elsewhere): bed (behind the camera)",
    "IN OTHER ROOMS (not part of this view): «καναπές της γιαγιάς» (the user's own words for this piece) (ΧΩΛ)",
  ]);
});

it("looks through no wall from outside, only onto balconies", () => {
  // Lies exactly over the second room, which makes that room a balcony.
  const balcony = { ...house().slabs[0], kind: "balcony" as const, storey: 0, polygon: [points("6 0, 9 0, 9 4, 6 4")] };
  const slabs = [{ ...balcony, kind: "floor" as const, polygon: [points("0 0, 6 0, 6 4, 0 4")] }, balcony];
  // Gives each room its true middle, [3, 2] and [7.5, 2], in place of the filler.
  const spaces = model([]).spaces.map((space, i) => ({ ...space, centroid: [3 + 4.5 * i, 2] satisfies Point }));
  const furniture = [piece("sofa", [5, 2]), piece("table", [7, 2])];
  const street: Camera = { ...camera, type: "exterior", position: [20, 2, 1.5], target: [6, 2, 1.5] };
  const text = furnitureInView(model(furniture, { slabs, spaces }), null, street);
  // The sofa must be missing from the whole text, not merely from the frame: from outside, hidden
  // pieces aren't listed.
  expect(text.match(/sofa|table|IN THE FRAME.*/g)).toEqual(["IN THE FRAME (1):", "table"]);
});

it("tells placeholders, and what a cut leaves of tall pieces", () => {
  // The walls are cut at 0.6 m, but the wardrobe of 2 m is still shown up to 0.9 m.
  const plan = model([piece("wardrobe", [5, 2])], { plan3d: { wallHeight: 0.6 } });
  const text = furnitureInView(plan, { furnitureVolumes: true } as never, { ...camera, type: "aerial" });
  expect(text).toMatch(/0\.90 m high — PLAIN GREY BOX .* — in «ΣΑΛΟΝΙ», centre: its box covers \d+–\d+ %/);
  // From above, the distance says nothing of depth in the picture and is left out.
  expect(text).not.toMatch(/ from the camera/);
  expect(furnitureInView(model([]), null, camera)).toBe("");
});
