/*
 * Checks that laying a style preset over a setup replaces what the preset gives and keeps the
 * rest, and that a stale library key can be taken off afterwards. The tests run on real presets
 * and on one default setup built from the house fixture. They share that setup, so they copy it
 * with spreads instead of changing it.
 */
import { expect, it } from "vitest";
import { applyPreset, withoutCoveredKeys } from "./applyPreset";
import { defaultSceneSetup } from "./defaultSetup";
import { house, params } from "./fixtures/house";
import { STYLE_PRESETS } from "./stylePresets";

const preset = (id: string) => STYLE_PRESETS.find((one) => one.id === id)!;
const setup = defaultSceneSetup(house(), params);

it("dresses what the preset gives and leaves the rest", () => {
  const minimal = applyPreset(setup, preset("minimal"));
  const cycladic = applyPreset(minimal, preset("cycladic"));
  expect(cycladic).toMatchObject({
    presetId: "cycladic",
    exposure: 1.05,
    style: preset("cycladic").brief,
    context: { ground: false, trees: false, planters: true, car: true },
    sun: { dateTime: "2026-07-15T13:00", turbidity: 2, intensity: 3.5 },
    materials: { frames: { name: "Ξύλο μπλε", metalness: 0.6 }, slabEdge: minimal.materials.slabEdge },
  });
  // Applying the same preset twice must change nothing more, so a second click can't drift the
  // look.
  expect(applyPreset(cycladic, preset("cycladic"))).toEqual(cycladic);
});

it("takes the scanned texture off a slot that it colours, with the key that would bring it back", () => {
  const scanned = { ...setup.materials.floor, library: "ambientcg:Wood01", textureSet: "Wood01" };
  const textured = { ...setup, materials: { ...setup.materials, floor: scanned, ceiling: scanned } };
  const { floor, ceiling } = applyPreset(textured, preset("neoclassical")).materials;
  expect(floor).toMatchObject({ name: "Μάρμαρο με ένθετα" });
  expect(floor).not.toHaveProperty("library");
  expect(floor).not.toHaveProperty("textureSet");
  // The preset gives no ceiling, so that slot keeps the very same object, scanned texture
  // included.
  expect(ceiling).toBe(scanned);
});

it("lays no green joints of the old lawn between its stones", () => {
  // Without this check the next line would pass for a default ground that never had joints.
  expect(setup.materials.ground).toHaveProperty("accentColor");
  expect(applyPreset(setup, preset("cycladic")).materials.ground).not.toHaveProperty("accentColor");
  expect(applyPreset(setup, preset("stone-mountain")).materials.exteriorWall.accentColor).toBe("#5e564d");
});

it("forgets the library's key that older versions left under a style, and no key that was chosen after it", () => {
  const styled = applyPreset(setup, preset("cycladic"));
  const { exteriorWall, floor, roof } = styled.materials;
  const library = "ambientcg:Rock051";
  // Two slots whose key must stay: the floor's name no longer matches the preset's, and the roof
  // has a `textureSet`. The exterior wall below still has the preset's name and colour, so it
  // alone loses its key.
  const own = {
    floor: { ...floor, name: "Δρυς", library },
    roof: { ...roof, library, textureSet: "Rock051" },
  };
  const stored = { ...styled, materials: { ...styled.materials, ...own, exteriorWall: { ...exteriorWall, library } } };
  expect(withoutCoveredKeys(stored).materials).toEqual({ ...styled.materials, ...own });
});
