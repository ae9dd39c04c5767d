import { expect, it } from "vitest";
import { pointInPolygon } from "../geometry/polygon";
import { add, dist, type Point, rotate } from "../geometry/vector";
import { type RoomToFurnish, usualFurniture } from "./usualFurniture";

const room = (name: string, [w, d]: Point, door: Point, windows: Point[] = []): RoomToFurnish => ({
  id: name,
  name,
  areaM2: w * d,
  polygon: [
    [0, 0],
    [w, 0],
    [w, d],
    [0, d],
  ],
  doors: [door],
  windows,
});

const kindsIn = (one: RoomToFurnish): string =>
  usualFurniture([one])
    .map(({ kind }) => kind)
    .join(" ");

it.each([
  [room("ΥΠΝΟΔΩΜΑΤΙΟ", [3.6, 3.4], [0.5, 0], [[1.8, 3.4]]), /^bed nightstand nightstand wardrobe$/],
  [room("ΚΑΘΙΣΤΙΚΟ", [5.4, 4.2], [0, 1], [[2.7, 4.2]]), /^sofa coffee_table tv_unit table( chair){4} plant$/],
  [room("ΚΟΥΖΙΝΑ", [3, 2.6], [0, 0.5]), /^kitchen fridge$/],
  [room("ΛΟΥΤΡΟ", [1.7, 2.3], [0.5, 0]), /^shower wc basin$/],
  [room("WC", [1.1, 1.7], [0.5, 0]), /^wc basin$/],
  [room("ΔΙΑΔΡΟΜΟΣ", [1.2, 8], [0, 1]), /^$/],
])("gives $name what such a room has, inside it and clear of its door", (one, kinds) => {
  expect(kindsIn(one)).toMatch(kinds);
  for (const { center, size, angleDeg } of usualFurniture([one])) {
    const corners = [1, -1].flatMap((x) => [1, -1].map((y): Point => [(x * size[0]) / 2, (y * size[1]) / 2]));
    for (const corner of corners) {
      const p = add(center, rotate(corner, (angleDeg * Math.PI) / 180));
      expect(pointInPolygon(p, one.polygon)).toBe(true);
      expect(dist(p, one.doors[0])).toBeGreaterThan(0.6);
    }
  }
});

it("takes the largest room without a telling name for the living room, where no other is one", () => {
  const rooms = [room("Χώρος 1", [3, 4], [0, 1]), room("Χώρος 2", [5, 4], [0, 1]), room("Χώρος 3", [1.5, 2], [0, 1])];
  const sofas = (all: RoomToFurnish[]) =>
    usualFurniture(all)
      .filter(({ kind }) => kind === "sofa")
      .map((one) => one.room);
  expect(sofas(rooms)).toEqual(["Χώρος 2"]);
  expect(sofas([...rooms, room("Σαλόνι", [4, 4], [0, 1])])).toEqual(["Σαλόνι"]);
});

it("puts a bed where one is drawn, and makes no bedroom of the rooms beside it", () => {
  const rooms = [room("QUARTO", [3, 4], [0, 0.5]), room("SALA", [3.5, 4], [0, 0.5]), room("COZINHA", [3, 3], [0, 0.5])];
  // Only the first room holds it: the others begin at the same corner, but hold nothing there.
  const apart = rooms.map((one, i) => ({ ...one, polygon: one.polygon.map(([x, y]): Point => [x + 10 * i, y]) }));
  const bed = { center: [2, 3] as Point, size: [1.95, 1.5] as Point, angle: Math.PI / 2, corners: [] };
  const pieces = usualFurniture(apart, { drawn: [bed] });
  expect(pieces.filter(({ kind }) => kind === "bed")).toMatchObject([{ room: "QUARTO", center: [2, 3] }]);
  expect(pieces.find(({ kind }) => kind === "sofa")?.room).toBe("SALA");
});
