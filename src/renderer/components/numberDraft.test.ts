import { expect, it } from "vitest";
import { draftNumber, stepped } from "./numberDraft";

it.each([
  ["0.25", 0.25],
  ["0,25", 0.25],
  [" -.5 ", -0.5],
  ["3.", 3],
  ["−2", -2],
  ["", null],
  ["-", null],
  [".", null],
  ["1,2,3", null],
  ["12 m", null],
])("reads %j as %s", (text, number) => expect(draftNumber(text)).toBe(number));

it("steps within its bounds without fraction noise", () => {
  expect(stepped(0.1, 0.2)).toBe(0.3);
  expect([stepped(0.58, 0.05, 0.1, 0.6), stepped(0.1, -0.05, 0.1, 0.6)]).toEqual([0.6, 0.1]);
});
