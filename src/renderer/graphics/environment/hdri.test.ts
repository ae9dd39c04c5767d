/*
 * Checks how a sky image becomes a sun and the light of a scene: small Radiance files and bare
 * pixel arrays go in, and angles, setup patches and dimmed pixels come out. The files arrive
 * through a stubbed `window.tirva.hdri.read`. Loaded skies stay in the loader's map from test to
 * test, so each test that loads one needs a path of its own.
 */
import { Vector3 } from "three";
import { afterEach, expect, it, vi } from "vitest";
import { bytesToBase64 } from "../../../shared/geometry/meshEncoding";
import { sunVectorDrawing } from "../../../shared/scene/sun";
import { toV3 } from "../kit/axes";
import { findSun } from "./findSun";
import { ensureHdri, environmentPatchForHdri, getHdri, sunAnglesFromDir } from "./hdri";
import { lightWithoutSun } from "./skylight";

afterEach(() => vi.unstubAllGlobals());

/** A grey Radiance image, 64 × 32 pixels, with a block of another brightness whose first pixel is given. */
function skyFile(x: number, y: number, exponent: number): string {
  const header = new TextEncoder().encode("#?RADIANCE\nFORMAT=32-bit_rle_rgbe\n\n-Y 32 +X 64\n");
  // An exponent of 128 gives about 0.5 a channel and each step up doubles it: 132 is 16 times as
  // bright, 140 is 4096 times. Rows that don't begin with the bytes 2, 2 are read as unpacked.
  const pixels = Array.from({ length: 64 * 32 }, (_, i) => {
    const isSun = i % 64 >= x && i % 64 < x + 4 && i >> 6 >= y && i >> 6 < y + 4;
    return [128, 128, 128, isSun ? exponent : 128];
  });
  return bytesToBase64(new Uint8Array([...header, ...pixels.flat()]));
}

const sun = { dateTime: "", azimuthDeg: 12, elevationDeg: 34, intensity: 3, skyIntensity: 1, turbidity: 3 };

it("puts the sun where the sky image has it", async () => {
  // The image's middle is east; the block's centre lies 2.5 pixels of 5.625° to its right.
  const read = vi.fn(async (path: string) => ({ path, name: "sky", data: skyFile(32, 8, 140) }));
  vi.stubGlobal("window", { tirva: { hdri: { read } } });
  // Both calls start before the file is there, so the second has to join the load that the first
  // began.
  const [{ patch, sunFound }] = await Promise.all([
    environmentPatchForHdri("/a.hdr", "Sky", { sun }, 0, 90),
    ensureHdri("/a.hdr"),
  ]);
  expect(sunFound).toBe(true);
  expect(patch.sun).toMatchObject({ intensity: 3, turbidity: 3 });
  // Turned by 90° it goes from the east to the north.
  expect(patch.sun).toMatchObject({ azimuthDeg: 14.1, elevationDeg: 30.9 });
  expect(getHdri("/a.hdr")?.texture.image.width).toBe(64);
  expect(read).toHaveBeenCalledTimes(1);
});

it("leaves the sun alone under an overcast sky, and looks again for a file that was missing", async () => {
  const read = vi.fn().mockResolvedValueOnce(null).mockResolvedValueOnce({ data: "bm8gc2t5" });
  vi.stubGlobal("window", { tirva: { hdri: { read } } });
  const without = { hdriPath: "/b.hdr", hdriName: "Sky", intensity: 1, rotationDeg: 0, sunFromHdri: false };
  for (let i = 0; i < 2; i++) {
    const { patch } = await environmentPatchForHdri("/b.hdr", "Sky", { sun }, 0);
    expect(patch).toEqual({ environment: without });
  }
  // One block of 128 is 16 times as bright as the others: a contrast of 16 × 128 / (127 + 16) ≈
  // 14.3, above the 10 asked for here but below the 25 that makes a sun.
  read.mockResolvedValueOnce({ data: skyFile(0, 0, 132) });
  expect(await environmentPatchForHdri("/b.hdr", "Sky", { sun }, 0)).toMatchObject({ sunFound: false });
  expect(getHdri("/b.hdr")?.sunContrast).toBeGreaterThan(10);
});

it("lights a scene by the sky without its sun, which throws shadows of its own", () => {
  const [width, height] = [720, 360];
  const data = Float32Array.from({ length: 4 * width * height }, (_, i) => {
    const [x, y] = [(i >> 2) % width, Math.floor((i >> 2) / width)];
    // Half a degree a pixel makes this disc about 2° in radius, well inside the 8° where the ring
    // that sets the brightness begins.
    const isSun = Math.hypot(x - 400, y - 90) < 4;
    return isSun ? 9000 : y < height / 2 ? 0.5 : 0.25;
  });
  const { sunDir } = findSun(data, width, height);
  const { image } = lightWithoutSun({ data, width, height }, sunDir!);
  const light = image.data as Float32Array;
  // From the nadir up: the ground, the sky, and the sky where the sun was.
  const at = (right: number, up: number) => light[4 * (Math.floor(up * 256) * 512 + Math.floor(right * 512))];
  expect([at(0.1, 0.2), at(0.1, 0.8), at(400 / width, 0.75)]).toEqual([0.25, 0.5, expect.closeTo(0.5, 5)]);
  // Every fourth value is alpha, which stays 1 and would fail the limit.
  expect(light.filter((_, i) => i % 4 < 3).every((part) => part < 0.51)).toBe(true);
});

it("finds no sun in the dark", () => {
  expect(findSun(new Float32Array(8 * 8 * 4), 8, 8)).toEqual({ sunDir: null, sunContrast: 0, light: 0 });
});

it.each([
  [0, 0, 0],
  [135, 20, 30],
  [350, 60, -15],
])("reads back the angles %d° and %d° of a sun", (azimuthDeg, elevationDeg, north) => {
  // For the last row the compass gives 335°, or -25°; less a north of -15° that is -10°, which has
  // to wrap to 350°.
  const direction = toV3(sunVectorDrawing(azimuthDeg, elevationDeg, north));
  expect(sunAnglesFromDir(direction, 0, north)).toEqual({ azimuthDeg, elevationDeg });
  expect(sunAnglesFromDir(new Vector3(1, 0, 0), 90, 0)).toEqual({ azimuthDeg: 0, elevationDeg: 0 });
});
