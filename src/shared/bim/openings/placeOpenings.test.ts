import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { dist } from "../../geometry/vector";
import { axisOf, symbolOf } from "../fixtures/analysisOf";
import type { DoorArc, OpeningCluster } from "../plan/types";
import { doorSwing } from "./doorSwing";
import { placeOpenings } from "./placeOpenings";

const place = (symbols: OpeningCluster[], wall = "0 0, 10 0") => {
  const warnings: string[] = [];
  const placed = placeOpenings(symbols, [axisOf(wall)], warnings);
  return { warnings, stretches: placed.map(({ offset, width }) => [round(offset), round(width)]) };
};
const round = (v: number) => Math.round(v * 1000) / 1000;

describe("placing openings", () => {
  it.each([
    ["window, centred on its symbol", symbolOf("window", "2 0, 3.2 0.1"), [2, 1.2]],
    ["door, as wide as its leaf", symbolOf("door", "2 0, 3 0.9", { arcRadii: [0.9] }), [2.05, 0.9]],
    ["door with a leaf too long for it", symbolOf("door", "2 0, 3 0.9", { arcRadii: [1.4] }), [2, 1]],
    ["door with the swing of a cupboard", symbolOf("door", "2 0, 3 0.9", { arcRadii: [0.45] }), [2, 1]],
    ["double door", symbolOf("door", "2 0, 3.7 0.8", { arcRadii: [0.8, 0.8] }), [2.05, 1.6]],
    ["door of at most 3 m", symbolOf("door", "2 0, 5.5 0"), [2.25, 3]],
    ["window of at most 6 m", symbolOf("window", "1 0, 8 0"), [1.5, 6]],
    ["window pushed back onto its wall", symbolOf("window", "-0.5 0, 0.7 0"), [0.02, 1.2]],
    ["given width", symbolOf("door", "4 0, 6 0", { blockName: "manual:1", segLengths: [0.8] }), [4.6, 0.8]],
  ])("%s", (_, cluster, stretch) => {
    expect(place([cluster]).stretches).toEqual([stretch]);
  });

  it.each([
    ["0 0, 1 0", [0.02, 0.96]],
    ["0.4 0, 0.7 0", [0.02, 0.4]],
  ])("leaves something of a wall along %s", (wall, stretch) => {
    expect(place([symbolOf("window", "0 0, 1.2 0")], wall).stretches).toEqual([stretch]);
  });

  it("counts the symbols that no wall is near to", () => {
    const { stretches, warnings } = place([symbolOf("window", "2 3, 3 3"), { ...symbolOf("door", "0 0"), points: [] }]);
    expect(stretches).toEqual([]);
    expect(warnings).toEqual(["1 άνοιγμα δεν αντιστοιχίστηκε σε τοίχο (απόσταση μεγάλη ή τοίχος δεν αναγνωρίστηκε)."]);
  });

  it.each(["2 0.1, 2 0.6", "2 -0.1, 2 0.1", "2 0, 2.001 0"])("takes the stroke %s for no window", (stroke) => {
    const [a, b] = points(stroke);
    expect(place([symbolOf("window", stroke, { segLengths: [dist(a, b)] })]).stretches).toEqual([]);
  });

  it("keeps the wider of two that overlap", () => {
    const wide = symbolOf("window", "2 0, 5 0");
    const narrow = symbolOf("window", "4.7 0, 5.7 0");
    expect(place([narrow, wide]).stretches).toEqual([[2, 3]]);
    expect(place([wide, symbolOf("window", "5 0, 6 0")]).stretches).toHaveLength(2);
  });
});

describe("door swings", () => {
  const wall = axisOf("0 0, 5 0");
  const arc = (center: [number, number], radius: number, mid: [number, number]): DoorArc => ({
    center,
    radius,
    id: 1,
    mid,
  });

  it.each([
    ["hinged at the start, opening left", arc([1.1, 0], 0.85, [1.7, 0.6]), { hinge: "start", side: "plus" }],
    ["hinged at the end, opening right", arc([1.9, 0.05], 0.9, [1.3, -0.6]), { hinge: "end", side: "minus" }],
    ["of another width", arc([1, 0], 0.5, [1.3, 0.3]), null],
    ["too far from both jambs", arc([1.45, 0], 0.9, [1.3, 0.6]), null],
  ])("%s", (_, swing, expected) => {
    expect(doorSwing({ offset: 1, width: 0.9 }, wall, [swing])).toEqual(
      expected ? { ...expected, angleDeg: 90 } : undefined,
    );
  });
});
