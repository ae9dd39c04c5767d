import { Vector3 } from "three";
import { describe, expect, it } from "vitest";
import { makeSkyTexture } from "./skyTexture";

const [WIDTH, HEIGHT] = [512, 256];

const brightness = (sun: Vector3, turbidity = 3, intensity = 1) => {
  const data = makeSkyTexture(sun, turbidity, intensity).image.data as Float32Array;
  return (column: number, row: number) => {
    const [r, g, b] = data.subarray((row * WIDTH + column) * 4);
    return 0.2126 * r + 0.7152 * g + 0.0722 * b;
  };
};

const sunAt = (elevationDeg: number, azimuthDeg = 0) => {
  const [up, round] = [elevationDeg, azimuthDeg].map((degrees) => (degrees * Math.PI) / 180);
  return new Vector3(Math.cos(up) * Math.cos(round), Math.sin(up), Math.cos(up) * Math.sin(round));
};

describe("the clear sky", () => {
  it("has a zenith of one brightness, which fades when the sun has set", () => {
    const zenith = (elevationDeg: number, intensity = 1) =>
      brightness(sunAt(elevationDeg), 3, intensity)(0, HEIGHT - 1) / 0.42;
    expect(zenith(40)).toBeCloseTo(1, 1);
    expect(zenith(40, 2)).toBeCloseTo(2, 1);
    expect(zenith(-4)).toBeCloseTo(0.5, 1);
    expect(zenith(-30)).toBeCloseTo(0.03, 2);
  });

  it("is brightest round the sun, and has no solar disc", () => {
    // A quarter turn from +x to +z: three quarters of the image's width.
    const at = brightness(sunAt(30, 90));
    const row = Math.round((0.5 + 30 / 180) * HEIGHT);
    const light = Array.from({ length: WIDTH }, (_, column) => at(column, row));
    expect(Math.abs(light.indexOf(Math.max(...light)) - 0.75 * WIDTH)).toBeLessThanOrEqual(1);
    expect(Math.max(...light)).toBeLessThan(40 * 0.42);
  });

  it("has a blue zenith in the evening, and never a purple horizon", () => {
    const color = (sunHeight: number, row: number) => {
      const data = makeSkyTexture(sunAt(sunHeight), 3, 1).image.data as Float32Array;
      return data.subarray(row * WIDTH * 4, row * WIDTH * 4 + 3);
    };
    const [red, , blue] = color(-4, HEIGHT - 1);
    expect(blue / red).toBeGreaterThan(2);
    for (const sunHeight of [60, 30, 5]) {
      const [r, g, b] = color(sunHeight, HEIGHT / 2);
      expect(g / ((r + b) / 2)).toBeGreaterThan(0.95);
    }
  });

  it("takes hazes beyond the model for its last ones", () => {
    const sky = (turbidity: number) => brightness(sunAt(30), turbidity)(WIDTH / 2, 200);
    expect(sky(1)).toEqual(sky(1.7));
    expect(sky(20)).toEqual(sky(10));
    expect(sky(5)).not.toEqual(sky(10));
  });
});
