import { expect, it } from "vitest";
import { PATTERNS } from "../../../shared/scene/material";
import { hash } from "./noise";
import { type Pixels, paintColor, perPixel } from "./patterns";
import { reliefOf } from "./relief";

it.each([
  [0, 0, 0, 0],
  [1, 0, 0, 2112582100],
  [3, 7, 11, 712066958],
  [-1, 5, 12, 1060411339],
])("hashes %i, %i with seed %i as painted images expect it", (x, y, seed, bits) => {
  expect(hash(x, y, seed)).toBe(bits / 4294967295);
});

it.each(PATTERNS.filter((pattern) => pattern !== "none"))("repeats %s without a seam", (pattern) => {
  const image = paintColor(pattern, [180, 150, 120], [90, 80, 70]);
  const difference = (a: number, b: number) => {
    let sum = 0;
    for (let i = 0; i < image.size; i++) sum += Math.abs(red(image, a, i) - red(image, b, i));
    return sum / image.size;
  };
  const last = image.size - 1;
  const steps = Array.from({ length: last }, (_, x) => difference(x, x + 1));
  expect(difference(last, 0)).toBeLessThanOrEqual(1.2 * Math.max(...steps));
});

it("paints a pattern that no one knows in one colour", () => {
  const { size, data } = paintColor("constructor", [10, 20, 30], [0, 0, 0]);
  expect([size, ...data.slice(0, 4)]).toEqual([64, 10, 20, 30, 255]);
});

it("lets dark joints lie deeper, seen from every side", () => {
  const joint = (t: number) => t >= 0.5 && t < 0.75;
  const image = perPixel(16, (u, v) => (joint(u) || joint(v) ? [0, 0, 0] : [255, 255, 255]));
  const relief = reliefOf(image, 1);
  const normalAt = (x: number, y: number) => {
    const [r, g] = relief.data.slice((y * 16 + x) * 4);
    return [Math.sign(r - 128), Math.sign(g - 128)];
  };
  // Red points right and green up; the joints are four pixels wide and begin at 8.
  expect(normalAt(7, 3)).toEqual([1, 0]);
  expect(normalAt(12, 3)).toEqual([-1, 0]);
  expect(normalAt(3, 7)).toEqual([0, -1]);
  expect(normalAt(3, 12)).toEqual([0, 1]);
});

const red = ({ size, data }: Pixels, x: number, y: number): number => data[(y * size + x) * 4];
