/*
 * Plans with labelled rooms are built in several units, parsed, and checked for the unit that
 * their labels imply, or for null where the labels settle none.
 */
import { expect, it } from "vitest";
import { dxf, polyline, text } from "../fixtures/drawing";
import { parseDxf } from "../parse";
import { hasSizedRooms, unitOfRoomSizes } from "./roomSizes";

/** Rooms of 4 x 3 m side by side, each with its label. */
const rooms = (toMeters: number, labels: readonly string[]) =>
  parseDxf(
    dxf({
      entities: labels.flatMap((label, i) => {
        // At 0.01 metres per unit a room is 400 wide and 300 high, with 20 between neighbours.
        const [left, right, top] = [4.2 * i, 4.2 * i + 4, 3].map((metres) => metres / toMeters);
        const outline = `${left} 0, ${right} 0, ${right} ${top}, ${left} ${top}`;
        return [polyline(outline, "0", { closed: true }), text(label, `${left + top / 4} ${top / 2}`)];
      }),
    }),
  );

it.each([
  [0.3048, `BED ROOM 13'-0" X 10'-0"`, "ft"],
  [0.0254, "13.1' x 9.8'", "in"],
  [1, "KITCHEN 4.00 x 3.00", "m"],
  [0.01, "4m x 3m", "cm"],
  [0.001, "STORE 3000 X 4000", "mm"],
  [1, "W 450 x 600", null],
])("takes the unit, %d m, in which rooms are as large as is written in them: %s", (toMeters, label, unit) => {
  // Three labels are the fewest that settle a unit. Bare whole numbers below 1000, as in the last
  // case, give no sides.
  expect(unitOfRoomSizes(rooms(toMeters, [label, label, label]))).toBe(unit);
});

it("believes few of many sizes only that there are rooms", () => {
  // Three of seven labels fit metres: enough for rooms, but less than the half that a unit needs.
  const plan = rooms(1, [...Array(3).fill("4.00 x 3.00"), ...Array(4).fill("5.20 x 6.10")]);
  expect([hasSizedRooms(plan), unitOfRoomSizes(plan)]).toEqual([true, null]);
});
