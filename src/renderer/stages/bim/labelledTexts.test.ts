/*
 * Checks which texts of a drawing give way to the model's room labels, using two adjoining rooms
 * and a drawing in hundredths of a model unit.
 */
import { expect, it } from "vitest";
import { spaceOf } from "../../../shared/bim/fixtures/bimOf";
import type { TextEntity } from "../../../shared/dxf/model";
import type { Point } from "../../../shared/geometry/vector";
import { emptyOverrides } from "../../../shared/interpretation/record";
import { labelledTexts } from "./labelledTexts";

it("hides the drawing's name of a room where the model's label stands, and no other text", () => {
  const rooms = [spaceOf("ΣΑΛΟΝΙ", "0 0, 5 0, 5 4, 0 4"), spaceOf("Βιβλιοθήκη", "5 0, 9 0, 9 4, 5 4")];
  const named = ["ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", "ΤΡΑΠΕΖΑΡΙΑ"].map((name) => ({ name, position: [0, 0] as Point }));
  // The point lies in the second room, whose name thus counts as given by the user.
  const overrides = { ...emptyOverrides(), roomNames: [{ x: 7, y: 2, name: "Βιβλιοθήκη" }] };
  const hides = labelledTexts(rooms, { rooms: named, overrides } as Parameters<typeof labelledTexts>[1], ([x, y]) => [
    x / 100,
    y / 100,
  ]);
  // [700, 200] maps to (7, 2) in that room, so the old "ΚΟΥΖΙΝΑ" goes; [2000, 200] maps to (20,
  // 2), outside both.
  const isHidden = (text: string, position: Point) => hides({ text, position } as TextEntity);
  expect(isHidden("ΣΑΛΟΝΙ 20.5 m²", [200, 200])).toBe(true);
  expect(isHidden("ΚΟΥΖΙΝΑ", [700, 200])).toBe(true);
  expect(isHidden("ΤΡΑΠΕΖΑΡΙΑ", [200, 200])).toBe(false);
  expect(isHidden("ΣΑΛΟΝΙ", [2000, 200])).toBe(false);
  expect(isHidden("90/210", [700, 200])).toBe(false);
});
