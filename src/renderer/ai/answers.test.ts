/*
 * Checks how answers of the assistant are merged into what the project already holds. The first
 * group calls mergeReading directly with a drawing, the earlier interpretation and an answer. The
 * second runs runArtDirection against the store with a mocked service, which can also play the
 * user who edits the scene while the answer is on its way. In both, the answer may change only
 * what it really speaks of, and what the user has set stays.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { defaultParams } from "../../shared/bim/params";
import { dxf, line } from "../../shared/dxf/fixtures/drawing";
import { parseDxf } from "../../shared/dxf/parse";
import { heuristicInterpretation } from "../../shared/interpretation/heuristic";
import { emptyOverrides, type Interpretation } from "../../shared/interpretation/record";
import { drawnPlan } from "../../shared/reading/fixtures/drawnPlan";
import { house } from "../../shared/scene/fixtures/house";
import type { SceneSetup } from "../../shared/scene/setup";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { runArtDirection } from "./directScene";
import { mergeReading } from "./interpretDrawing";

describe("the assistant's reading of a drawing", () => {
  // EMPTY is declared as a layer but has no entities, whereas A, B and C have one line each. The
  // difference decides which layers the merged reading lists.
  const drawing = parseDxf(
    dxf({
      units: 6,
      layers: ["A", "B", "C", "EMPTY"],
      entities: ["A", "B", "C"].map((name) => line("0 0, 9 9", name)),
    }),
    "plan.dxf",
  );
  const layer = (name: string, role: Interpretation["layers"][number]["role"]) => ({ name, role, confidence: 1 });
  const prior: Interpretation = {
    ...heuristicInterpretation(drawing),
    layers: [layer("A", "wall"), layer("B", "wall"), layer("EMPTY", "wall")],
    blocks: [{ name: "D1", role: "other" }],
    rooms: [{ name: "ΣΑΛΟΝΙ", position: [1, 1] }],
    overrides: { ...emptyOverrides(), ignoredEntityIds: [7] },
    axisWalls: true,
  };
  const answer: Interpretation = {
    ...heuristicInterpretation(drawing),
    units: { unit: "unknown", toMeters: 1, source: "inferred" },
    layers: [layer("B", "door"), layer("EMPTY", "door"), layer("INVENTED", "door")],
    blocks: [
      { name: "D1", role: "door" },
      { name: "INVENTED", role: "door" },
    ],
    rooms: [],
    notes: "Δύο όψεις.",
    source: "claude",
  };

  it("speaks of what the drawing has, and leaves the user's corrections", () => {
    // A isn't in the answer and keeps its earlier role. B takes the new role, with its confidence
    // of 1 held down to 0.99. C is in neither record and falls back to ignore at 0.3. EMPTY and
    // INVENTED are gone, as toMatchObject also compares the length of arrays. The unknown unit and
    // the empty room list replace nothing.
    expect(mergeReading(drawing, prior, answer)).toMatchObject({
      units: prior.units,
      layers: [
        layer("A", "wall"),
        { ...layer("B", "door"), confidence: 0.99 },
        { name: "C", role: "ignore", confidence: 0.3 },
      ],
      blocks: [{ name: "D1", role: "door" }],
      rooms: prior.rooms,
      overrides: prior.overrides,
      axisWalls: true,
      notes: "Δύο όψεις.",
      source: "claude",
    });
  });

  it("yields to dimensions that agree on another unit", () => {
    const dimensions = [3000, 4200, 5100, 800, 2500].map((length) => ({ length, layer: "A" }));
    const inMetres = { ...answer, units: { unit: "m" as const, toMeters: 1, source: "inferred" as const } };
    // Takes the first so many dimensions, to find the number from which they outweigh the answer:
    // five agreeing on millimetres do, four leave the answer's metres standing.
    const unitsOf = (count: number) =>
      mergeReading({ ...drawing, dimensions: dimensions.slice(0, count) }, prior, inMetres).units;
    expect(unitsOf(5)).toEqual({ unit: "mm", toMeters: 0.001, source: "dimensions" });
    expect(unitsOf(4)).toEqual(inMetres.units);
  });

  it("yields to doors, and to a unit that the user has set", () => {
    const plan = parseDxf(dxf({ units: 6, entities: drawnPlan(0, 0, [5, 4], 6) }), "plan.dxf");
    const before = heuristicInterpretation(plan);
    const inCentimetres = { ...answer, units: { unit: "cm" as const, toMeters: 0.01, source: "inferred" as const } };
    // No dimensions are passed here; the unit read from the plan itself holds against the answer's
    // centimetres. Below, a unit whose source is the user holds too, although it differs from the
    // one the plan gave.
    expect(mergeReading(plan, before, inCentimetres).units).toEqual(before.units);
    const units = { unit: "mm" as const, toMeters: 0.001, source: "user" as const };
    expect(mergeReading(plan, { ...before, units }, inCentimetres).units).toEqual(units);
  });
});

describe("the assistant's art direction", () => {
  const artDirect = vi.fn();
  // Runs while the tests are collected, before any of them starts. The stub has nothing but
  // artDirect, so any other call through window.tirva would throw.
  vi.stubGlobal("window", { tirva: { claude: { artDirect } } });
  beforeEach(() => open({ source: "ifc", params: defaultParams(), bim: house() }));

  it("changes what it was asked to, and nothing that the user has touched meanwhile", async () => {
    const { cameras } = store().ensureScene() as SceneSetup;
    // The answer is built from the scene as it was sent. The edits after it stand for a user who
    // works on while the service thinks: another active camera, a new roughness on the very
    // material that the answer changes, and the first camera deleted.
    artDirect.mockImplementationOnce(async ({ current }: { current: SceneSetup }) => {
      const wall = { ...current.materials.exteriorWall, name: "Πέτρα", pattern: "stone" };
      const answer = { ...current, exposure: 1.3, materials: { ...current.materials, exteriorWall: wall } };
      store().patchScene({ activeCameraId: cameras[1].id, materials: { exteriorWall: { roughness: 0.2 } } });
      store().setScene({ ...(store().project.scene as SceneSetup), cameras: cameras.slice(1) });
      // The round trip through JSON leaves no object shared with the scene that was sent, so the
      // merge has to compare values and can't go by identity.
      return JSON.parse(JSON.stringify(answer));
    });
    await runArtDirection("πέτρινο");
    const scene = store().project.scene as SceneSetup;
    expect(scene).toMatchObject({ exposure: 1.3, style: "πέτρινο", activeCameraId: cameras[1].id });
    // Merged field by field: name and pattern come from the answer, the roughness from the user's
    // edit of the same material.
    expect(scene.materials.exteriorWall).toMatchObject({ name: "Πέτρα", pattern: "stone", roughness: 0.2 });
    // The answer still lists the deleted camera, which must not come back.
    expect(scene.cameras.map(({ id }) => id)).toEqual(cameras.slice(1).map(({ id }) => id));
  });

  it("puts the sun where it stands at the chosen time", async () => {
    const { sun } = store().ensureScene() as SceneSetup;
    // Only the time differs; the angles in the answer are still those of the old time.
    artDirect.mockImplementationOnce(async ({ current }: { current: SceneSetup }) => ({
      ...current,
      sun: { ...current.sun, dateTime: "2026-06-21T08:00" },
    }));
    await runArtDirection("");
    const moved = store().project.scene?.sun;
    // Setting the same time through the store gives the position to compare with. The last check
    // makes sure that the sun moved at all, since two unmoved suns would be equal as well.
    store().patchScene({ sun: { dateTime: "2026-06-21T08:00" } });
    expect(moved).toEqual(store().project.scene?.sun);
    expect(moved?.azimuthDeg).not.toBe(sun.azimuthDeg);
  });
});
