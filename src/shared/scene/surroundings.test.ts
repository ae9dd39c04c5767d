/*
 * Follows the surroundings from survey to prompt. The first half feeds small sites around one
 * house to `deriveSurroundings` and compares the Greek sentences, including how a second run
 * treats an existing sheet. The second half starts from a handwritten sheet, lets `analyseView`
 * decide what the camera sees, and checks which English lines come out for outside views and for
 * rooms.
 */
import { describe, expect, it } from "vitest";
import type { BimModel, BimSite } from "../bim/model";
import { points } from "../fixtures/points";
import { deriveSurroundings } from "./deriveSurroundings";
import { house, params, site, terrain } from "./fixtures/house";
import type { SurroundingItem, SurroundingsSheet } from "./surroundings";
import { interiorOutsideLines, surroundingsForView } from "./surroundingsText";
import { analyseView } from "./viewGeometry";

// The house covers 0..12 × 0..8; its centre is (6, 4).
const on = (parts: Partial<BimSite>): BimModel => ({ ...house(), site: site(parts) });
/**
 * Flattens each item to one string, so the expectations also fix the order of the items and show
 * any that shouldn't be there.
 */
const derived = (bim: BimModel, northAngleDeg = 0) =>
  deriveSurroundings(bim, { ...params, northAngleDeg }).items.map(({ dir, text }) => `${dir}: ${text}`);

describe("what the survey tells", () => {
  it("is the nearest point of a road, not its nearest vertex", () => {
    // From the centre (6, 4) the first road is nearest at (6, -8), 12 m away, though its ends are
    // over 60 m off. A road of one point still counts (30 - 4 = 26), the one 46 m to the north
    // adds no line, and an empty one does no harm.
    const roads = [points("-60 -8, 70 -8"), points("6 30"), points("-40 50, 60 50"), []];
    expect(derived(on({ roads }))).toEqual(["S: δρόμος σε απόσταση ~12 m", "N: δρόμος σε απόσταση ~26 m"]);
  });

  it("is a wall close by or a garden on each side of the plot", () => {
    const boundary = points("-4 -7.6, 13.8 -7.6, 13.8 8.5, -4 8.5");
    // Plot distances start at the facade, not at the centre: 8.5 - 8 = 0.5 m to the north and 13.8
    // - 12 = 1.8 m to the east read as a wall, while 4 m and 7.6 m are deep enough for a garden.
    expect(derived(on({ boundary }))).toEqual([
      "N: όριο οικοπέδου / μαντρότοιχος σε 0.5 m από την όψη",
      "E: όριο οικοπέδου / μαντρότοιχος σε 1.8 m από την όψη",
      "S: κήπος/αυλή βάθους ~8 m μέχρι το όριο του οικοπέδου",
      "W: κήπος/αυλή βάθους ~4 m μέχρι το όριο του οικοπέδου",
    ]);
    // With north along the drawing's +x the same sides have other names, not other gardens.
    expect(derived(on({ boundary }), 90)[0]).toBe("N: όριο οικοπέδου / μαντρότοιχος σε 1.8 m από την όψη");
  });

  it("counts trees and measures neighbours by their middle", () => {
    const trees = points("6 20, 30 4, 6 21").map((position) => ({ position, radius: 1 }));
    const neighbours = [points("-20 0, -10 0, -10 8, -20 8")];
    // The neighbour's middle is (-15, 4), hence 21 m; its nearest wall would give 16.
    expect(derived(on({ trees, neighbours }))).toEqual([
      "N: 2 δέντρα από το τοπογραφικό",
      "E: 1 δέντρο από το τοπογραφικό",
      "W: γειτονικό κτίριο σε απόσταση ~21 m",
    ]);
  });

  it.each<[string, (x: number, y: number) => number, string[]]>([
    [
      "a slope",
      (_, y) => y * 0.1,
      [
        "N: το έδαφος ανεβαίνει προς τα εκεί (+1.2 m στα 12 m)",
        "S: το έδαφος κατεβαίνει προς τα εκεί (-1.2 m στα 12 m) — θέα προς αυτή την κατεύθυνση",
      ],
    ],
    [
      "a hilltop",
      (x, y) => -Math.abs(x - 6) * 0.2 - Math.abs(y - 4) * 0.05,
      ["E: το έδαφος κατεβαίνει προς τα εκεί (-2.4 m στα 12 m) — θέα προς αυτή την κατεύθυνση"],
    ],
    ["nearly flat ground", (_, y) => y * 0.05, []],
  ])("is %s", (_, heightAt, expected) => {
    // Heights are compared 12 m out from the centre. A gradient of 0.1 gives 1.2 m and is told,
    // 0.05 gives 0.6 m and isn't. The hilltop falls 2.4 m to the east and to the west alike, yet
    // only the east is expected.
    expect(derived({ ...house(), site: terrain(heightAt) })).toEqual(expected);
  });

  it("replaces only what it told before", () => {
    const bim = on({ roads: [points("-60 -8, 70 -8"), points("-60 30, 70 30")] });
    const mine: SurroundingItem = { dir: "N", kind: "road", text: "πεζόδρομος", source: "user" };
    // The old survey item goes and the user's stays, and his road in the north also keeps out the
    // surveyed one there. `locked` is carried over but doesn't stop the derivation.
    const first = deriveSurroundings(bim, params, {
      neighbourhood: "Πλάκα",
      items: [{ dir: "E", kind: "sea", text: "παλιό", source: "survey" }, mine],
      locked: true,
      source: "user",
    });
    expect(first).toMatchObject({ neighbourhood: "Πλάκα", locked: true, source: "mixed" });
    expect(first.items.map((item) => item.text)).toEqual(["πεζόδρομος", "δρόμος σε απόσταση ~12 m"]);
    // Running it on its own result must change nothing, or lines would pile up with each run.
    expect(deriveSurroundings(bim, params, first)).toEqual(first);
    expect(deriveSurroundings(house(), params)).toEqual({
      neighbourhood: "Αθήνα",
      items: [],
      locked: false,
      source: "survey",
    });
  });
});

describe("in a prompt", () => {
  const sheet: SurroundingsSheet = {
    neighbourhood: "Πλάκα",
    items: [
      { dir: "N", kind: "neighbour", text: "νεοκλασικό", distance: 9, height: 6.5, source: "user" },
      { dir: "S", kind: "road", text: "δρόμος", distance: 12, source: "survey" },
      { dir: "W", kind: "trees", text: "πεύκα", source: "user" },
    ],
    locked: false,
    source: "user",
  };
  const camera = { id: "cam-1", name: "Όψη", type: "exterior" as const, fov: 50 };

  it("an outside view has everything at its place in the picture", () => {
    // Looking north, the camera has west on its left and south at its back. East is in the frame
    // too but has no item, so it gets no line.
    const view = analyseView({ ...camera, position: [6, -20, 1.7], target: [6, 4, 2] }, house(), params);
    expect(surroundingsForView(sheet, view).split("\n")).toEqual([
      "Setting: Πλάκα.",
      "beyond the building towards north — neighbour ~9 m, 6.5 m high: νεοκλασικό",
      "left edge of frame (west) — trees: πεύκα",
      "behind the camera (south, NOT visible, only its light/shadow) — road ~12 m: δρόμος",
      "Visible facades: south (100 %). The camera looks towards north.",
    ]);
    // Without items an outside view yields nothing, not even the neighbourhood.
    expect(surroundingsForView({ ...sheet, items: [] }, view)).toBe("");
    expect(interiorOutsideLines(sheet, view)).toEqual([]);
  });

  it("a room has its height and what each opening looks out on", () => {
    // The camera is declared exterior but stands in an upstairs room, and the result is that of an
    // interior: where it stands decides.
    const upstairs = analyseView(
      { ...camera, position: [0.6, 1.9, 4.55], target: [12, 1.9, 4.3], fov: 70 },
      house(),
      params,
    );
    const [floor, east, south] = interiorOutsideLines(sheet, upstairs);
    expect(floor).toMatch(/^FLOOR: 1ος όροφος — finished floor 3\.0 m above the ground floor, top floor\. Everything/);
    expect(east).toMatch(
      /^OUTSIDE the east window\(s\): NO balcony — .* the ground is 3\.0 m below; .*\. The surroundings sheet says nothing about the east: .* from this height/,
    );
    expect(south).toMatch(
      /^OUTSIDE the south door: a door opens onto a 2 m deep balcony .*\. Beyond, towards the south: road ~12 m: δρόμος\.$/,
    );

    // With no sheet at all a room still gets its floor and opening lines. The level 0.0 must be
    // printed, not taken for a missing one.
    const living = analyseView({ ...camera, position: [3.5, 7, 1.6], target: [3.5, 0, 1.4], fov: 70 }, house(), params);
    expect(surroundingsForView(null, living).split("\n")).toEqual([
      "FLOOR: Ισόγειο — finished floor 0.0 m above the ground floor, 1 storey(s) above.",
      expect.stringContaining("show a plausible Greek yard/street at ground level, consistent with the other views."),
    ]);
  });
});
