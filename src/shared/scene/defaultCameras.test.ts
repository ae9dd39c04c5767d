import { describe, expect, it } from "vitest";
import type { BimModel, Space } from "../bim/model";
import { points } from "../fixtures/points";
import { pointInPolygon } from "../geometry/polygon";
import type { Point } from "../geometry/vector";
import { defaultCameras } from "./defaultCameras";
import { fence, house, room, terrain, wall } from "./fixtures/house";
import { projectToCamera } from "./frameProjection";
import { PLAN_ASPECT } from "./planCameras";

const camera = (bim: BimModel, id: string) => defaultCameras(bim).find((one) => one.id === id)!;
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
  it("are looked along from 60 cm before the wall", () => {
    const [view] = defaultCameras(withRooms(room("S0-0", 0, "Σαλόνι", "0 0, 4 0, 4 7, 0 7"))).slice(5);
    expect(view).toMatchObject({ id: "int-0", name: "Εσωτερική: Σαλόνι", room: "Σαλόνι", fov: 70 });
    expect(view.position).toEqual([2, expect.closeTo(0.6, 9), 1.55]);
    expect(view.target).toEqual([2, 7, 1.3]);
  });

  it("show all when a storey has nothing but corridors", () => {
    const bim = withRooms(
      room("S0-0", 0, "Διάδρομος", "0 0, 6 0, 6 1, 0 1"),
      room("S0-1", 0, "Κλιμακοστάσιο", "0 1, 3 1, 3 4, 0 4"),
    );
    expect(defaultCameras(bim).slice(5)).toHaveLength(2);
  });

  it.each([
    ["L", "0 0, 9 0, 9 2.5, 3 2.5, 3 8, 0 8"],
    ["U", "0 0, 2 0, 2 6, 6 6, 6 0, 8 0, 8 8, 0 8"],
    ["T", "0 0, 8 0, 8 2, 5 2, 5 6, 3 6, 3 2, 0 2"],
    ["turned", "2 0, 7 2, 5.5 5.5, 0.5 3.5"],
  ])("of %s shape hold their camera", (_, outline) => {
    const space = room("S0-0", 0, "Σαλόνι", outline);
    const [x, y] = defaultCameras(withRooms(space))[5].position;
    expect(pointInPolygon([x, y], space.polygon)).toBe(true);
  });
});

it("steps past a wall that ends in the room", () => {
  const bim = withRooms(room("S0-0", 0, "Σαλόνι", "0 0, 12 0, 12 6, 0 6"));
  const walls = [...bim.walls, wall("W0-9", 0, "2 0, 2 4")];
  const [x, y] = defaultCameras({ ...bim, walls })[5].position;
  expect(x).toBeGreaterThan(2.1);
  expect(x).toBeLessThan(3);
  expect(y).toBe(3);
});

it("looks past a stair that fills the middle of its room", () => {
  const bim = withRooms(room("S0-0", 0, "Σαλόνι", "0 0, 12 0, 12 6, 0 6"));
  const steps = [0.8, 1.6, 2.4].map((height, i) => ({
    polygon: points(`5 ${1 + i}, 7 ${1 + i}, 7 ${2 + i}, 5 ${2 + i}`),
    elevation: 0,
    height,
  }));
  const stairs = [{ id: "ST0-0", storey: 0, steps } as BimModel["stairs"][number]];
  const [x, y] = defaultCameras({ ...bim, stairs })[5].position;
  expect(x).toBeGreaterThan(7);
  expect(x).toBeLessThan(11);
  expect(y).toBe(3);
});

describe("on a fenced plot", () => {
  const fenced = (minX: number, minY: number, maxX: number, maxY: number): BimModel => {
    const bim = house();
    return { ...bim, walls: [...bim.walls, ...fence(minX, minY, maxX, maxY, 2)] };
  };

  it("stands inside the fence, with a wider angle for the lost distance", () => {
    const view = camera(fenced(-6, -6, 18, 14), "ext-0");
    expect(view.position).toEqual([-5, -5, 1.7]);
    expect(view.fov).toBe(57);
  });

  it("looks over the fence when it is near", () => {
    const view = camera(fenced(-2, -2, 14, 10), "ext-0");
    expect(view.position).toEqual([-1, -1, 2.6]);
    expect(view.fov).toBe(74);
  });

  it("stays out of a house that stands on the plot's edge", () => {
    const bim = fenced(0, 0, 24, 20);
    const [x, y] = camera(bim, "ext-0").position;
    expect(Math.min(x, y)).toBeLessThan(-5);
    expect(camera(bim, "ext-1").position[1]).toBe(1);
  });

  it("ignores a fence that hardly leaves the house", () => {
    expect(camera(fenced(-0.9, -6, 12.9, 14), "ext-0")).toEqual(camera(house(), "ext-0"));
  });
});

it("stands on rising ground, not under it", () => {
  const sloping = { ...house(), site: terrain((_, y) => y * 0.2) };
  const [, y, z] = camera(sloping, "ext-2").position;
  expect(z).toBeCloseTo(y * 0.2 + 1.7, 6);
  expect(camera(sloping, "ext-0").position[2]).toBe(1.7);
});

describe("a 3D plan", () => {
  const plan: BimModel = { ...house(), plan3d: { wallHeight: 1.1 } };

  it("fills the frame of each of its four views, and no more", () => {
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
      const seen = corners.flatMap(([x, y]) => [0, 1.2].map((z) => projectToCamera(view, [x, y, z], PLAN_ASPECT)));
      const margins = seen.flatMap(({ u, v }) => [u, 100 - u, v, 100 - v]);
      expect(Math.min(...margins)).toBeGreaterThan(1);
      expect(Math.min(...margins)).toBeLessThan(6);
    }
  });

  it("puts the front view before the plan and the side views before its corners", () => {
    const [front, left, right, top] = defaultCameras(plan).map((view) => view.position);
    expect(front[0]).toBeCloseTo(6, 9);
    expect(front[1]).toBeLessThan(-2);
    expect(left[0]).toBeLessThan(6);
    expect(right[0]).toBeGreaterThan(6);
    expect(top[2]).toBeGreaterThan(front[2]);
  });
});
