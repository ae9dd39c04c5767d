/*
 * Checks the two halves of the correction loop on one small house: laying a stored fit over a
 * built model, and turning an answer about its pictures into the next fit, a patch of the build
 * parameters and moves of the drawings. The house is built once and shared, so the tests rely on a
 * fit being applied without changing it. An answer speaks in numbers of pictures and openings; the
 * helpers hand these out in the model's own order, and the expectations are places in the plan, in
 * metres.
 */
import { describe, expect, it } from "vitest";
import type { ElevationFit } from "../../ai/elevationFit";
import { buildBimFromPlans } from "../assembly/buildBim";
import { knownHouse } from "../fixtures/knownHouse";
import type { BimModel } from "../model";
import { type BuildParams, defaultParams } from "../params";
import { applyFit } from "./applyFit";
import { type FitContext, fitFromAnswer } from "./fitFromAnswer";
import { EMPTY_FIT, type StoredFit } from "./storedFit";
import { elevationViews } from "./views";

/** Two storeys of 8 × 6 m, with a door of 1 m at (2.5, 0) and windows at (2.5, 6) and (8, 2.7). */
const params: BuildParams = { ...defaultParams(), storeys: 2 };
const house: BimModel = buildBimFromPlans([knownHouse()], params);

const fitOf = (parts: Partial<StoredFit>): StoredFit => ({ ...EMPTY_FIT(), ...parts });
/**
 * The dash after the storey keeps storey 1 from matching the walls of storey 10. The 5 cm are far
 * tighter than the reach with which a fit finds its openings, so a hit also shows that the opening
 * wasn't moved.
 */
const openingAt = (bim: BimModel, storey: number, [x, y]: [number, number]) =>
  bim.openings.find(
    ({ wallId, center }) => wallId.startsWith(`W${storey}-`) && Math.hypot(center[0] - x, center[1] - y) < 0.05,
  );
const added = { storey: 0, x: 6, y: 0, width: 1.2, kind: "window", sill: 0.9, height: 1.2 } as const;

describe("a stored fit", () => {
  it("changes the model at its places, and leaves the one that was built alone", () => {
    const before = structuredClone(house);
    // The places are off on purpose: 2.6 for a window at 2.5, 2.6 for one at 2.7, and 0.2 for a
    // wall whose axis is at 0. Entries have to find the nearby element.
    const fitted = applyFit(
      house,
      fitOf({
        openings: [{ storey: 0, x: 2.6, y: 6, sill: 1.1, height: 1 }],
        removed: [{ storey: 1, x: 8, y: 2.6 }],
        added: [added],
        walls: [{ storey: 1, x: 4, y: 0.2, angle: 0, height: 3.4 }],
      }),
    );
    expect(openingAt(fitted, 0, [2.5, 6])).toMatchObject({ sill: 1.1, height: 1 });
    // The window below stands at the same place in plan and has to stay: a removal holds for its
    // own storey.
    expect([0, 1].map((storey) => openingAt(fitted, storey, [8, 2.7]) !== undefined)).toEqual([true, false]);
    const window = openingAt(fitted, 0, [6, 0]);
    expect(window).toMatchObject({ id: "OF0-0", width: 1.2, sill: 0.9, height: 1.2 });
    expect(fitted.walls.find(({ id }) => id === window?.wallId)?.openings).toContain("OF0-0");
    const south = fitted.walls.filter(({ start, end }) => start[1] === 0 && end[1] === 0).map(({ height }) => height);
    expect(south).toContain(3.4);
    // Four entries, one of each sort, give 4. One window goes and one comes, so the count of
    // windows is the old one.
    expect(fitted.stats).toMatchObject({ fitApplied: 4, windows: house.stats.windows, doors: house.stats.doors });
    expect(house).toEqual(before);
    // An empty fit hands back the very same object, not a copy.
    expect(applyFit(house, EMPTY_FIT())).toBe(house);
  });

  // On the 8 m wall, 0.05 m stay free at each end: 8 - 2 × 0.05 = 7.9. A sill of 2.7 is lowered to
  // 2.5, with the head at 2.5 + 0.3 = 2.8. Around x = 2.9 the window would reach from 2.3 to 3.5,
  // into the door between 2 and 3.
  it.each([
    ["shortens what is longer than its wall", { ...added, width: 30 }, { width: 7.9, offset: 0.05 }],
    ["keeps a head under the wall's top", { ...added, sill: 2.7 }, { sill: 2.5, height: 0.3 }],
    ["adds nothing where an opening stands", { ...added, x: 2.9 }, undefined],
  ])("%s", (_, entry, expected) => {
    // The widest entry needs the south side empty, or the door there would keep it from being
    // added at all.
    const bare = { ...house, openings: house.openings.filter(({ center }) => entry.width < 30 || center[1] !== 0) };
    const fitted = applyFit(bare, fitOf({ added: [entry] }));
    const opening = fitted.openings.find(({ id }) => id === "OF0-0");
    if (expected) expect(opening).toMatchObject(expected);
    else expect(opening).toBeUndefined();
    expect(fitted.warnings).toEqual(house.warnings);
  });

  it("tells of an opening that finds no wall", () => {
    const { warnings } = applyFit(house, fitOf({ added: [{ ...added, y: -3 }] }));
    expect(warnings.at(-1)).toBe("Άνοιγμα της όψης στο (6.00, -3.00) δεν βρήκε τοίχο στον όροφο 0.");
  });
});

const ANSWER: ElevationFit = {
  ...{ alignment: [], openings: [], remove: [], add: [], wallTops: [] },
  ...{ done: false, confidence: 1, remaining: [], notes: "", model: "claude-opus-5-5" },
};

/** The south and the east side are pictures 1 and 2. */
function answered(answer: Partial<ElevationFit>, fit = EMPTY_FIT(), own: Partial<FitContext> = {}) {
  // The numbers of an answer belong to the model with the fit applied, so that one is built first.
  // `own` comes last and can replace any part of the context.
  const bim = applyFit(house, fit);
  const [south, east] = elevationViews(bim);
  const pictures = [
    { n: 1, view: south, uLeft: -0.125, sheetId: "south" },
    { n: 2, view: east, uLeft: -0.125, sheetId: "east" },
  ];
  const openings = new Map(bim.openings.map(({ id }, i) => [i + 1, id]));
  return fitFromAnswer(fit, { ...ANSWER, ...answer }, { bim, shown: fit, params, pictures, openings, ...own });
}
/**
 * An opening that isn't found gives 0, a number that no opening has, as they count from 1.
 */
const numberOf = (bim: BimModel, storey: number, at: [number, number]) =>
  bim.openings.indexOf(openingAt(bim, storey, at)!) + 1;

describe("an answer", () => {
  it("sets storeys that can be, and measures openings from their new floors", () => {
    const n = numberOf(house, 1, [2.5, 6]);
    // The second floor level is 3.7, so the sill is 4.7 - 3.7 = 1 and the height 6 - 4.7 = 1.3.
    // With the old floor the sill would come out higher.
    const { params, fit, changes } = answered({ storeyLevels: [0, 3.7, 6.77], openings: [{ n, sill: 4.7, head: 6 }] });
    expect(params).toEqual({ storeyHeights: [3.7, 3.07], storeyHeight: 3.7 });
    expect(fit.openings).toEqual([{ storey: 1, x: 2.5, y: 6, sill: 1, height: 1.3 }]);
    expect(changes).toBe(2);
    const refused = answered({ storeyLevels: [0, 2] });
    expect(refused).toMatchObject({ params: {}, changes: 0 });
    expect(refused.log[0]).toContain("(+0.00, +2.00) δεν είναι αληθοφανείς");
  });

  it("counts its levels from the ground floor, above the basements", () => {
    const deep = buildBimFromPlans([knownHouse()], { ...params, storeys: 3, basements: 1 });
    // The 3.5 goes to the middle storey, the ground floor; the basement below and the storey above
    // keep their 3 m.
    expect(answered({ storeyLevels: [0, 3.5] }, EMPTY_FIT(), { bim: deep }).params.storeyHeights).toEqual([3, 3.5, 3]);
  });

  // The second case leaves an opening of only 0.25 m, the third starts above a floor that is at 3
  // m.
  it.each([
    ["as they are", 0.91, 2.2],
    ["lower than a hatch", 0.9, 1.15],
    ["above the next floor", 4.5, 5.5],
  ])("keeps sills and heads that it gives %s", (_, sill, head) => {
    const n = numberOf(house, 0, [2.5, 6]);
    expect(answered({ openings: [{ n, sill, head }] })).toMatchObject({ changes: 0, fit: { openings: [] } });
  });

  it("replaces what an earlier round said of the same place", () => {
    const n = numberOf(house, 0, [2.5, 6]);
    const first = answered({
      openings: [{ n, sill: 1.2, head: 2.2 }],
      wallTops: [{ view: 1, u0: 0, u1: 8, top: 6.5 }],
    });
    // `n` was counted in the bare house and is used again here: new heights must not change the
    // order of the openings.
    const second = answered(
      { openings: [{ n, sill: 1.4, head: 2.2 }], wallTops: [{ view: 1, u0: 0, u1: 8, top: 6.9 }] },
      first.fit,
    );
    expect(second.fit.openings.map(({ sill }) => sill)).toEqual([1.4]);
    expect(second.fit.walls.map(({ height }) => height)).toEqual(first.fit.walls.map(({ height }) => height + 0.4));
  });

  it("adds an opening to the wall that is seen, and takes back what it had added itself", () => {
    // On the east side u runs along y. The middle, 4.725, less the 0.125 by which the picture
    // starts before the axis, gives y = 4.6.
    const add = [{ view: 2, u0: 4.125, u1: 5.325, sill: 0.9, head: 2.1, kind: "window" as const }];
    // The second one is 0.2 m wide and is left out.
    const { fit } = answered({ add: [...add, { ...add[0], u0: 1, u1: 1.2 }] });
    expect(fit.added).toEqual([{ storey: 0, x: 8, y: 4.6, width: 1.2, kind: "window", sill: 0.9, height: 1.2 }]);

    // Another one came before it in the list; the user has deleted that one while the answer was on its way.
    const shown = { ...fit, added: [added, ...fit.added] };
    // In the model shown this window is entry 1 of the list, in the current fit entry 0, so an
    // index alone would miss it.
    const bim = applyFit(house, shown);
    const remove = [numberOf(bim, 0, [8, 4.6]), numberOf(bim, 0, [2.5, 6])];
    const openings = new Map(bim.openings.map(({ id }, i) => [i + 1, id]));
    const taken = answered({ remove }, fit, { bim, shown, openings });
    // An added opening just leaves `added`; one of the plan has to be noted in `removed`, or the
    // next rebuild would bring it back.
    expect(taken.fit).toMatchObject({ added: [], removed: [{ storey: 0, x: 2.5, y: 6 }] });
    expect(taken.changes).toBe(2);
  });

  it("raises no wall that carries another", () => {
    const { fit } = answered({ wallTops: [{ view: 1, u0: 0, u1: 8, top: 3.3 }] });
    expect(fit.walls.filter(({ storey }) => storey === 0)).toEqual([]);
  });

  it("reads a roof's pitch from its eaves and its ridge, and the way back to a flat one", () => {
    const gable = { type: "gable", eaves: 6, ridge: 8, ridgeAlong: "long" } as const;
    const { params: patch, log } = answered({ roof: gable });
    // 8.25 × 6.25 m over all.
    expect(patch.roof).toMatchObject({ type: "gable", pitchDeg: 32.62, eavesOffset: 0 });
    expect(log).toEqual([expect.stringContaining("δίρριχτη 32.62°, γείσο +6.00, κορφιάς +8.00")]);
    const roof = { ...params.roof, ...patch.roof } as BuildParams["roof"];
    const flat = answered({ roof: { type: "flat" } }, EMPTY_FIT(), { params: { ...params, roof } });
    // The key has to be there, holding undefined: spread over the old roof, a patch without it
    // would leave the offset of 0 in place.
    expect(flat.params.roof).toMatchObject({ type: "flat", eavesOffset: undefined });
  });

  it("names another side, or moves the drawing", () => {
    const alignment = [
      { view: 1, showsFacade: 2 },
      { view: 2, dx: 0.1 },
      { view: 9, dx: 1 },
    ];
    // Facade 2 becomes view index 1, as views count from 0. Picture 9 doesn't exist and yields
    // nothing.
    expect(answered({ alignment }).align).toEqual([
      { sheetId: "south", view: 1, moveX: 0, moveZ: 0 },
      { sheetId: "east", view: undefined, moveX: 0.1, moveZ: 0 },
    ]);
  });
});
