/*
 * Drags one turned sofa by its different grips and compares the whole resulting box. Each case
 * lists only the fields that change; the rest must equal the box at the press.
 */
import { expect, it } from "vitest";
import type { Point } from "../../../shared/geometry/vector";
import { degreesOf, draggedPiece, type PieceBox } from "./pieceBox";

/** Its length runs up the plan, and its back looks to the left. */
const sofa: PieceBox = { center: [3, 2], size: [2, 0.9], angle: Math.PI / 2 };

// The sofa's length runs from y = 1 to y = 3. Pulling "w+" to 3.52 makes it 2.52 long, stepped to
// 2.5, and the end at 1 stays, so the middle moves to 2.25. With "d+" the side at x = 3.45 stays:
// pulled past it, the depth stops at 0.15 and the middle lands on 3.375, rounded to 3.38.
it.each<[string, ...Parameters<typeof draggedPiece>, Partial<PieceBox>]>([
  ["moves in centimetres", sofa, "move", [3, 2], [3.456, 1.204], false, { center: [3.46, 1.2] }],
  [
    "grows in steps from the side across",
    sofa,
    "w+",
    [3, 3],
    [3.3, 3.52],
    false,
    { center: [3, 2.25], size: [2.5, 0.9] },
  ],
  ["grows freely", sofa, "w+", [3, 3], [3, 3.523], true, { center: [3, 2.26], size: [2.52, 0.9] }],
  ["stays where its fixed side is", sofa, "d+", [2.55, 2], [5, 2], true, { center: [3.38, 2], size: [2, 0.15] }],
  ["turns in steps", sofa, "turn", [2.4, 2], [3.1, 4], false, { angle: 0 }],
  ["turns freely, also backwards", sofa, "turn", [2.4, 2], [4, 2], true, { angle: -1.5708 }],
])("a piece that is dragged %s", (_, box, grip, start: Point, to: Point, free, changed) => {
  expect(draggedPiece(box, grip, start, to, free)).toEqual({ ...box, ...changed });
});

it("tells angles in whole degrees of one turn", () => {
  // 7 radians are about 401 degrees, which leaves 41 after one turn; -0.001 rounds to zero and
  // must not become 360.
  expect([-Math.PI / 2, 2 * Math.PI, -0.001, 7].map(degreesOf)).toEqual([270, 0, 0, 41]);
});
