import { expect, it } from "vitest";
import type { FurnitureCandidate } from "../reading/furniture/candidates";
import { sheetOf } from "./fixtures/sheetOf";
import { pieceName } from "./pieceWords";
import { editOpening, namedRoom, renamedRooms, withPieceKind, withPieceReset } from "./sheetEdits";
import { wallIsOn } from "./sheetReview";

const window = { kind: "window" as const, position: [2, 0] as [number, number], width: 1.2 };
const review = { wrong: [1], accept: [7], missing: [], verdicts: [], notes: "", model: "" };

it("changes an opening where it stands, however often", () => {
  const once = editOpening(undefined, window, { width: 8 });
  expect(once).toEqual({ remove: [[2, 0]], add: [{ ...window, width: 6 }] });
  const twice = editOpening(once, once.add[0], { kind: "door", width: 0.2 });
  expect(twice).toEqual({ remove: [[2, 0]], add: [{ kind: "door", position: [2, 0], width: 0.4 }] });
  expect(editOpening(twice, twice.add[0], "remove")).toEqual({ remove: [[2, 0]], add: [] });
});

it.each([
  [{}, { n: 1 }, false, false],
  [{ 1: true }, { n: 1 }, false, true],
  [{}, { n: 7, sure: false }, true, true],
  [{}, { n: 8, sure: true }, true, false],
  [{ 8: true }, { n: 8 }, true, true],
])("lets the user's word on a wall come before the review's: %j on %j", (wallChoice, run, proposal, isOn) => {
  expect(wallIsOn({ wallChoice, review }, run, proposal)).toBe(isOn);
  expect(wallIsOn({ wallChoice: {}, review: undefined }, { n: 8, sure: true }, true)).toBe(true);
});

it("names rooms again without bringing the drawing's names back", () => {
  const drawn = [
    { name: "ΣΑΛΟΝΙ", position: [2, 3] as [number, number] },
    { name: "ΧΩΛ", position: [6, 3] as [number, number] },
  ];
  const named = namedRoom(namedRoom(undefined, [2, 3.5], "Γραφείο", [[2, 3]]), [2.02, 3.5], "", []);
  expect(named).toEqual([{ at: [2.02, 3.5], name: "", replaces: [[2, 3]] }]);
  expect(
    renamedRooms(
      drawn,
      named,
      (p) => p,
      (p) => p,
    ),
  ).toEqual([drawn[1]]);
});

it("keeps the user's words when a piece goes back to what is drawn, or changes its kind", () => {
  const sheet = sheetOf({
    cands: [{ n: 7 } as FurnitureCandidate],
    pieces: { 7: { label: "νησίδα", center: [1, 1] } },
  });
  expect(withPieceReset(sheet, 7).pieces).toEqual({ 7: { label: "νησίδα" } });
  const other = withPieceKind(sheet, "c7", "other");
  expect(other).toMatchObject({ labels: { 7: "other" }, pieces: { 7: { label: "νησίδα", height: 0.9 } } });
  expect(withPieceKind(withPieceReset(other, 7), "c7", "other").pieces).toEqual({
    7: { label: "νησίδα", height: 0.9 },
  });
});

it("tells an image model the user's own words as theirs", () => {
  expect(pieceName({ kind: "generic", label: " «νησίδα»\nμε νεροχύτη " })).toBe(
    "«νησίδα με νεροχύτη» (the user's own words for this piece)",
  );
  expect([pieceName({ kind: "generic" }), pieceName({ kind: "coffee_table" })]).toEqual([
    "object (not named)",
    "coffee table",
  ]);
});
