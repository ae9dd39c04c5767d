import { Vector3 } from "three";
import { expect, it } from "vitest";
import { makeSkyTexture } from "./skyTexture";

it("prints", () => {
  const t0 = performance.now();
  const sky = makeSkyTexture(new Vector3(1, 0.8, 0.2), 3, 1);
  console.log(performance.now() - t0);
  const t1 = performance.now();
  makeSkyTexture(new Vector3(1, 0.1, 0.2), 3, 1);
  console.log(performance.now() - t1);
  const d = sky.image.data as Float32Array;
  for (const row of [0, 60, 120, 127, 128, 135, 150, 180, 200, 230, 255])
    console.log(
      row,
      [0, 128, 256, 384]
        .map((c) => [...d.slice(4 * (row * 512 + c), 4 * (row * 512 + c) + 3)].map((v) => v.toFixed(3)).join(","))
        .join("  "),
    );
  expect(1).toBe(1);
});
