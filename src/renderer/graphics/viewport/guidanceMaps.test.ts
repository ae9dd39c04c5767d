/*
 * Checks the steps that turn depths and normals into guidance pictures, on arrays small enough to
 * work out by hand: picking a value by rank, greying depths by their inverse, and drawing lines.
 */
import { expect, it } from "vitest";
import { depthGrey, lineArt, nth } from "./guidanceMaps";

it("finds the value at a place of the sorted list", () => {
  // Only 101 different values among 500, so the search must cope with many duplicates.
  const values = Float32Array.from({ length: 500 }, (_, i) => ((i * 7919) % 101) / 4);
  const sorted = values.slice().sort();
  // Each call gets its own copy, because `nth` reorders what it is given.
  for (const place of [0, 4, 250, 495, 499]) expect(nth(values.slice(), place)).toBe(sorted[place]);
});

it("shows near as white, far and empty as black", () => {
  expect([...depthGrey(new Float32Array(4))]).toEqual([0, 0, 0, 0]);
  expect([...depthGrey(new Float32Array(4).fill(3))]).toEqual([255, 255, 255, 255]);
  // From 2 m to 8 m the range ends at 32 m: half as near is a little less than half as bright.
  const [near, half, far, beyond] = depthGrey(Float32Array.of(2, 4, 8, 0));
  // For 4 m: (1/4 - 1/32) / (1/2 - 1/32) * 255 = 119.
  expect([near, half, far, beyond]).toEqual([255, 119, 51, 0]);
});

it("draws a line where the depth jumps or a surface bends", () => {
  const width = 8;
  const at = (x: number, y: number) => y * width + x;
  const grey = new Uint8Array(64).fill(100);
  const normals = new Uint8Array(256).fill(128);
  for (let y = 0; y < 8; y++) for (let x = 4; x < 8; x++) grey[at(x, y)] = 60;
  for (let x = 0; x < 8; x++) normals[at(x, 6) * 4] = normals[at(x, 7) * 4] = 200;
  const lines = lineArt(grey, normals, width, 8);
  const row = (y: number) => Array.from(lines.slice(at(0, y), at(8, y)), (value) => (value ? "#" : ".")).join("");
  // Row 5 is full because each pixel is compared with the one below, where red goes from 128 to
  // 200.
  expect([0, 3, 5, 7].map(row)).toEqual(["...##...", "...##...", "########", "...##..."]);
  // Bends count only where the grey is above 2, so an empty picture stays black.
  expect([...lineArt(new Uint8Array(64), normals, width, 8)]).toEqual(Array(64).fill(0));
});
