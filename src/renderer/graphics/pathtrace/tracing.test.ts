import { expect, it } from "vitest";
import { nextSlices } from "./tracing";

it.each([
  ["a fast card gets many slices", 1, [15, 30]],
  ["a card that just keeps up gets one", 60, [60, 60]],
  ["a slow one gets smaller slices", 1600, [100, 200]],
])("%s", (_, sliceMs, [least, most]) => {
  let slices = 1;
  const steps = Array.from({ length: 80 }, () => {
    // No step is shorter than a display frame.
    const stepMs = Math.max(16, slices * sliceMs);
    slices = nextSlices(slices, stepMs);
    return stepMs;
  }).slice(-20);
  expect(Math.min(...steps)).toBeGreaterThanOrEqual(least);
  expect(Math.max(...steps)).toBeLessThanOrEqual(most);
});
