/*
 * Checks the views generated for a house: four outside corners, one from above and one for each
 * chosen room, or four fixed views for a 3D plan. Most tests alter one thing in the fixture house,
 * such as a window, a fence or the ground, and look at how position, target or lens respond.
 * Outside and plan views are also projected back into the picture to measure how well they fill
 * it. Room views are picked by index 5, so these tests rely on the four corners and the aerial
 * view coming first.
 */
import { describe, expect, it } from "vitest";
import type { BimModel, Furniture, Point3, Space } from "../bim/model";
import { points } from "../fixtures/points";
import { pointInPolygon } from "../geometry/polygon";
import type { Point } from "../geometry/vector";
import { boxes, importedOf } from "../meshes/fixtures/meshHouse";
import { defaultCameras } from "./defaultCameras";
import { fence, house, opening, room, site, terrain, wall } from "./fixtures/house";
import { projectToCamera } from "./frameProjection";
import { PLAN_ASPECT } from "./planCameras";

const camera = (bim: BimModel, id: string) => defaultCameras(bim).find((one) => one.id === id)!;
/**
 * Keeps the ground storey alone, so room names come without a storey in brackets.
 */
const withRooms = (...spaces: Space[]): BimModel => ({ ...house(), storeys: [house().storeys[0]], spaces });

it("looks at the house from four corners, from above and into every room worth a picture", () => {
  expect(defaultCameras(house()).map((one) => `${one.id} ${one.name}`)).toEqual([
    "ext-0 Εξωτερική ΝΔ",
    "ext-1 Εξωτερική ΝΑ",
    "ext-2 Εξωτερική ΒΑ",
    "ext-3 Εξωτερική ΒΔ",
    "aerial Αεροφωτογραφία",
    "int-0 Εσωτερική: ΣΑΛΟΝΙ (Ισόγειο)",
    "int-1 Εσωτερική: Κουζίνα (Ισόγειο)",
    "int-2 Εσωτερική: Χωλ (Ισόγειο)",
    "int-3 Εσωτερική: Παιδικό (1ος όροφος)",
    "int-4 Εσωτερική: Μπάνιο (1ος όροφος)",
    "int-5 Εσωτερική: Master υπνοδωμάτιο (1ος όροφος)",
  ]);
});

describe("rooms", () => {
  // A room of 4 by 8 m with a window in the middle of its north wall. `parts` is spread last, so a
  // test can replace the window, the rooms or anything else.
  const viewOf = (parts: Partial<BimModel> = {}) => {
    const salon = room("S0-0", 0, "Σαλόνι", "0 0, 4 0, 4 8, 0 8");
    return defaultCameras({ ...withRooms(salon), openings: [opening("N0", "window", "2 8")], ...parts })[5];
  };

  it("are looked along from 60 cm before the wall", () => {
    const view = viewOf();
    expect(view).toMatchObject({ id: "int-0", name: "Εσωτερική: Σαλόνι", room: "Σαλόνι", fov: 70 });
    expect(view.position).toEqual([2, expect.closeTo(0.6, 9), 1.55]);
    expect(view.target).toEqual([2, 8, 1.3]);
  });

  it("are looked along towards their window, else towards their furniture", () => {
    // The sofa stands at the south end, opposite the north window, so the target's y tells which
    // of them decided: 0 for the south wall, 8 for the north.
    const sofa = { storey: 0, bbox: { minX: 1, minY: 0.2, maxX: 3, maxY: 1 } } as Furniture;
    const [south, north] = [opening("S0", "window", "2 0"), opening("N0", "window", "2 8")];
    expect(viewOf({ openings: [south] }).target[1]).toBe(0);
    expect(viewOf({ openings: [], furniture: [sofa] }).target[1]).toBe(0);
    expect(viewOf({ openings: [north], furniture: [sofa] }).target[1]).toBe(8);
    // A wall hides the window.
    const walls = [...house().walls, wall("W0-9", 0, "0 7, 4 7")];
    // The wall at y 7 lies between the room and the window at y 8, so the sofa decides again.
    expect(viewOf({ openings: [north], furniture: [sofa], walls }).target[1]).toBe(0);
  });

  it("are looked at from a corner where their window is in the long wall", () => {
    // The window is in the west wall, which is 6 m long against 4.5 m. The view therefore runs
    // diagonally, from the south-east corner to the north-west one at (0, 6).
    const spaces = [room("S0-0", 0, "Σαλόνι", "0 0, 4.5 0, 4.5 6, 0 6")];
    const { position, target } = viewOf({ spaces, openings: [opening("W0", "window", "0 2")] });
    expect(position[0]).toBeGreaterThan(3.5);
    expect(position[1]).toBeLessThan(1);
    expect(target).toEqual([expect.closeTo(0, 9), expect.closeTo(6, 9), 1.3]);
    // Nor does a bare room show one blank wall.
    expect(viewOf({ openings: [] }).target.slice(0, 2).map(Math.abs)).not.toContain(2);
  });

  it("are not looked at from behind a wardrobe", () => {
    // The wardrobe reaches to y 0.7, so the usual place at y 0.6 would be inside it.
    const bbox = { minX: 0.5, minY: 0, maxX: 3.5, maxY: 0.7 };
    const [, y] = viewOf({ furniture: [{ storey: 0, height: 2.2, bbox } as Furniture] }).position;
    expect(y).toBeGreaterThan(0.8);
  });

  it("are looked at past a column in their middle", () => {
    const column = {
      id: "C0",
      storey: 0,
      polygon: points("1.9 4.9, 2.1 4.9, 2.1 5.1, 1.9 5.1"),
      elevation: 0,
      height: 3,
    };
    // The column stands on the room's axis at x 2, where the camera would otherwise be.
    expect(Math.abs(viewOf({ columns: [column] }).position[0] - 2)).toBeGreaterThan(0.5);
  });

  it("of one name on a floor are numbered", () => {
    const [west, east] = ["0 0, 6 0, 6 4, 0 4", "6 0, 12 0, 12 4, 6 4"].map((outline, i) =>
      room(`S0-${i}`, 0, "Υπνοδωμάτιο", outline),
    );
    const names = defaultCameras(withRooms(east, west)).slice(5);
    // The eastern room comes first in the list yet gets the "(2)", so the numbers don't follow
    // list order. The `room` field below keeps the bare name, which is what a lookup compares.
    expect(names.map(({ name }) => name)).toEqual(["Εσωτερική: Υπνοδωμάτιο (2)", "Εσωτερική: Υπνοδωμάτιο"]);
    expect(names[0].room).toBe("Υπνοδωμάτιο");
  });

  it("are none where a balcony lies", () => {
    const bim = house();
    // This space lies wholly south of the house wall at y 0, so it must add no camera.
    const rooms = [...bim.spaces, room("S1-4", 1, "Χώρος 1", "4 -2, 8 -2, 8 0, 4 0")];
    expect(defaultCameras({ ...bim, spaces: rooms })).toHaveLength(defaultCameras(bim).length);
  });

  it("show all when a storey has nothing but corridors", () => {
    const bim = withRooms(
      room("S0-0", 0, "Διάδρομος", "0 0, 6 0, 6 1, 0 1"),
      room("S0-1", 0, "Κλιμακοστάσιο", "0 1, 3 1, 3 4, 0 4"),
    );
    // Corridors and stairwells are passed over where better rooms exist; here that would leave the
    // storey without a single view.
    expect(defaultCameras(bim).slice(5)).toHaveLength(2);
  });

  it.each([
    ["L", "0 0, 9 0, 9 2.5, 3 2.5, 3 8, 0 8"],
    ["U", "0 0, 2 0, 2 6, 6 6, 6 0, 8 0, 8 8, 0 8"],
    ["T", "0 0, 8 0, 8 2, 5 2, 5 6, 3 6, 3 2, 0 2"],
    ["turned", "2 0, 7 2, 5.5 5.5, 0.5 3.5"],
  ])("of %s shape hold their camera", (_, outline) => {
    // In these outlines a point taken from the bounding box can miss the room: for the L its
    // centre is (4.5, 4), outside both arms.
    const space = room("S0-0", 0, "Σαλόνι", outline);
    const [x, y] = defaultCameras(withRooms(space))[5].position;
    expect(pointInPolygon([x, y], space.polygon)).toBe(true);
  });
});

it("steps past a wall that ends in the room", () => {
  const bim = withRooms(room("S0-0", 0, "Σαλόνι", "0 0, 12 0, 12 6, 0 6"));
  // The view to the window at (12, 3) runs along y 3, and this wall at x 2 reaches up to y 4,
  // across it. The camera must move just beyond the wall, keeping to its line.
  const walls = [...bim.walls, wall("W0-9", 0, "2 0, 2 4")];
  const [x, y] = defaultCameras({ ...bim, walls, openings: [opening("E0", "window", "12 3")] })[5].position;
  expect(x).toBeGreaterThan(2.1);
  expect(x).toBeLessThan(3);
  expect(y).toBe(3);
});

it("looks past a stair that fills the middle of its room", () => {
  const bim = withRooms(room("S0-0", 0, "Σαλόνι", "0 0, 12 0, 12 6, 0 6"));
  // The steps at either side of y 3 are 1.6 and 2.4 m high, above the eye height of 1.55, so the
  // stair blocks the view along the room. The camera must stand east of x 7, where the stair ends.
  const steps = [0.8, 1.6, 2.4].map((height, i) => ({
    polygon: points(`5 ${1 + i}, 7 ${1 + i}, 7 ${2 + i}, 5 ${2 + i}`),
    elevation: 0,
    height,
  }));
  const stairs = [{ id: "ST0-0", storey: 0, steps } as BimModel["stairs"][number]];
  const [x] = defaultCameras({ ...bim, stairs, openings: [opening("E0", "window", "12 3")] })[5].position;
  expect(x).toBeGreaterThan(7);
  expect(x).toBeLessThan(11);
});

/** How much of the picture's width or height the building takes up, whichever is more. */
function fillOf(bim: BimModel, id: string): number {
  const { bbox, bbox3 } = bim;
  const corners = [bbox.minX, bbox.maxX].flatMap((x) => [bbox.minY, bbox.maxY].map((y): Point => [x, y]));
  // Projects the eight corners of the building's box. `u` and `v` are percentages of the picture,
  // so a span of 80 becomes 0.8.
  const seen = corners.flatMap((p) => [0, bbox3.max[2]].map((z) => projectToCamera(camera(bim, id), [...p, z])));
  const span = (values: number[]) => (Math.max(...values) - Math.min(...values)) / 100;
  return Math.max(span(seen.map(({ u }) => u)), span(seen.map(({ v }) => v)));
}

it.each([3, 6, 18, 60])("fills four fifths of each outside view with a house %i m high", (top) => {
  const bim = house();
  // Only the top of the box is changed; the walls stay, so the views must take the height from
  // `bbox3`.
  const tall = { ...bim, bbox3: { ...bim.bbox3, max: [12, 8, top] as Point3 } };
  for (const id of ["ext-0", "ext-1", "ext-2", "ext-3", "aerial"]) {
    expect(fillOf(tall, id)).toBeGreaterThan(0.7);
    expect(fillOf(tall, id)).toBeLessThanOrEqual(0.81);
  }
  // Even before a house 60 m high the camera stays at eye level, so the fit can't come from
  // raising it.
  expect(camera(tall, "ext-0").position[2]).toBe(1.7);
});

it.each<[string, (x: number, y: number) => Partial<BimModel>]>([
  ["a surveyed tree", (x, y) => ({ site: site({ trees: [{ position: [x, y], radius: 1.5 }] }) })],
  [
    "the tree of a model file",
    (x, y) => ({ imported: [{ ...importedOf("T", boxes(0, 6, [`${x - 1} ${y - 1}, ${x} ${y}`])), ifcType: "site" }] }),
  ],
])("steps aside from %s right before the lens, but stays on its side of the house", (_, treeAt) => {
  const [x, y] = camera(house(), "ext-0").position;
  // The tree is 3 m further along both axes, on the way from the south-west corner to the house.
  const view = camera({ ...house(), ...treeAt(x + 3, y + 3) }, "ext-0");
  expect(Math.hypot(view.position[0] - x, view.position[1] - y)).toBeGreaterThan(1);
  // Both coordinates below 0 mean that the camera is still south-west of the house, so the view's
  // name stays true.
  expect(Math.max(view.position[0], view.position[1])).toBeLessThan(0);
});

describe("on a fenced plot", () => {
  const fenced = (minX: number, minY: number, maxX: number, maxY: number): BimModel => {
    const bim = house();
    return { ...bim, walls: [...bim.walls, ...fence(minX, minY, maxX, maxY, 2)] };
  };

  it("stands inside the fence, with a wider angle for the lost distance", () => {
    const plot = fenced(-4, -6, 16, 14);
    const { position, fov } = camera(plot, "ext-0");
    // One metre inside the fence on both sides: −4 becomes −3 and −6 becomes −5.
    expect(position).toEqual([-3, -5, 1.7]);
    expect(fov).toBeGreaterThan(50);
    expect(fillOf(plot, "ext-0")).toBeGreaterThan(0.7);
  });

  it("looks over the fence from the street where the plot leaves no room", () => {
    const narrow = camera(fenced(-2, -2, 14, 10), "ext-0");
    // With the fence 2 m from the house there is no useful place inside. The camera goes outside
    // it, rises to 2.6 m to see over, and keeps the ordinary lens of 50°.
    expect(Math.max(narrow.position[0], narrow.position[1])).toBeLessThan(-3);
    expect([narrow.position[2], narrow.fov]).toEqual([2.6, 50]);
    // This plot is large, but its fence starts at the house's own south-west corner, so on that
    // side there is no room either.
    const [x, y] = camera(fenced(0, 0, 24, 20), "ext-0").position;
    expect(Math.min(x, y)).toBeLessThan(-5);
  });

  it("ignores a fence that hardly leaves the house", () => {
    // The fence runs 0.9 m from the house on the west and east, too close to count as a plot's
    // edge; the view is the one without it.
    expect(camera(fenced(-0.9, -6, 12.9, 14), "ext-0")).toEqual(camera(house(), "ext-0"));
  });
});

it("stands on rising ground, not under it", () => {
  const sloping = { ...house(), site: terrain((_, y) => y * 0.2) };
  const [, y, z] = camera(sloping, "ext-2").position;
  // Eye height is added to the ground under the camera: at y 20 that would be 4 + 1.7 = 5.7.
  expect(z).toBeCloseTo(y * 0.2 + 1.7, 6);
  // South of the house the ground falls below 0, but the camera doesn't sink with it.
  expect(camera(sloping, "ext-0").position[2]).toBe(1.7);
});

describe("a 3D plan", () => {
  const plan: BimModel = { ...house(), plan3d: { wallHeight: 1.1 } };

  it("fills the frame of each of its four views, and no more", () => {
    // The outline of the house and of the balcony that juts out 2 m to the south; the balcony must
    // fit too.
    const corners: Point[] = [
      [0, 0],
      [12, 0],
      [12, 8],
      [0, 8],
      [4, -2],
      [8, -2],
    ];
    const views = defaultCameras(plan);
    expect(views.map((view) => view.id)).toEqual(["plan-front", "plan-left", "plan-right", "plan-top"]);
    for (const view of views) {
      // Takes points at the floor and at 1.2 m, a little above the 1.1 m walls, in the plan's own
      // picture format.
      const seen = corners.flatMap(([x, y]) => [0, 1.2].map((z) => projectToCamera(view, [x, y, z], PLAN_ASPECT)));
      const margins = seen.flatMap(({ u, v }) => [u, 100 - u, v, 100 - v]);
      // The smallest distance to any edge, in percent: above 1 nothing is cropped, below 6 no
      // space is wasted.
      expect(Math.min(...margins)).toBeGreaterThan(1);
      expect(Math.min(...margins)).toBeLessThan(6);
    }
  });

  it("puts the front view before the plan and the side views before its corners", () => {
    const [front, left, right, top] = defaultCameras(plan).map((view) => view.position);
    expect(front[0]).toBeCloseTo(6, 9);
    // The front view must stand south of the balcony's edge at y −2, not merely of the house wall.
    expect(front[1]).toBeLessThan(-2);
    expect(left[0]).toBeLessThan(6);
    expect(right[0]).toBeGreaterThan(6);
    expect(top[2]).toBeGreaterThan(front[2]);
  });
});
