/*
 * Feeds short OBJ texts to parseObj and checks the parts, bounds and volume that come back, or
 * that there are no parts at all.
 */
import { expect, it } from "vitest";
import { meshBounds, ownVolume } from "../geometry/triMesh";
import { parseObj } from "./parseObj";

it("reads each object in each of its materials, in the national grid too", () => {
  const parts = parseObj(
    [
      "# metres",
      "v 476000.125 4205000.25 1",
      "v 476001.125 4205000.25 1",
      "v 476001.125 4205001.25 1 \\",
      " 0.5",
      "v 476000.125 4205001.25 1",
      "o House",
      "usemtl Λευκό χρώμα ",
      "f 1/1/1 2//2 3",
      "usemtl red",
      "f -4 -2 \\",
      "-1",
      "f 1 2 9",
      "usemtl Λευκό χρώμα",
      "f 1 3 4",
      "l 1 2",
      "g Garden",
      "f 4 3 2 1",
    ].join("\r\n"),
  );
  // The white material stays one part though red comes between, and Garden keeps the material set
  // before it. The face that names vertex 9 is dropped, as only four exist.
  expect(parts.map(({ name, material, mesh }) => [name, material, mesh.indices.length / 3])).toEqual([
    ["House", "Λευκό χρώμα", 2],
    ["House", "red", 1],
    ["Garden", "Λευκό χρώμα", 2],
  ]);
  // Single precision has steps of 0.5 near 4205000 and would lose the .25.
  expect(meshBounds(parts[0].mesh)).toEqual({ min: [476000.125, 4205000.25, 1], max: [476001.125, 4205001.25, 1] });
});

it("fills an L-shaped floor no further than its outline", () => {
  const ring = ["0 0", "4 0", "4 1", "1 1", "1 4", "0 4"];
  const corners = [0, 1].flatMap((z) => ring.map((p) => `v ${p} ${z}`));
  const sides = ring.map((_, i) => `f ${i + 1} ${((i + 1) % 6) + 1} ${((i + 1) % 6) + 7} ${i + 7}`);
  const [{ mesh }] = parseObj([...corners, "f 6 5 4 3 2 1", "f 7 8 9 10 11 12", ...sides].join("\n"));
  // The L covers 4 × 1 + 1 × 3 = 7 and is 1 high; its full square would give 16.
  expect(ownVolume(mesh)).toBeCloseTo(7);
});

it.each(["", "f 1 2 3", "v 1 2\nf 1 1 1", "v\\", "PK\u0003\u0004 f"])("finds nothing in %j", (text) => {
  expect(parseObj(text)).toEqual([]);
});
