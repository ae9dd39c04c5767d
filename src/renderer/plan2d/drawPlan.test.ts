/*
 * Checks `drawPlan` by the pixels it leaves. Small drawings are written as DXF text, parsed,
 * painted on a test canvas and sampled at points in plan units, which `toPx` converts with the
 * same view that painted them. The cases cover the order of layers, hidden and highlighted ones,
 * the geometry of blocks and hatches, and precision at large coordinates.
 */
import { describe, expect, it } from "vitest";
import { arc, dxf, hatch, insert, line, polyline } from "../../shared/dxf/fixtures/drawing";
import type { HatchEntity } from "../../shared/dxf/model";
import { parseDxf } from "../../shared/dxf/parse";
import { points } from "../../shared/fixtures/points";
import type { Point } from "../../shared/geometry/vector";
import type { LayerRole } from "../../shared/interpretation/layerRoles";
import { drawPlan, type PlanLook } from "./drawPlan";
import { pictureOf } from "./fixtures/canvas";
import { ROLE_COLORS } from "./roleColors";
import { toPx } from "./view";

const BACKGROUND = "#000000";
/** Ten pixels a unit, with the origin at the lower left corner. */
const VIEW = { scale: 10, ox: 0, oy: 100, width: 100, height: 100 };

/**
 * `more` is spread last, so it can replace any default. Hidden layers are left unset here, which
 * lets the drawing's own hiding apply.
 */
const lookOf = (roles: Record<string, LayerRole>, more: Partial<PlanLook> = {}): PlanLook => ({
  colorMode: "role",
  roles: new Map(Object.entries(roles)),
  background: BACKGROUND,
  showTexts: false,
  lineWidth: 2,
  ...more,
});

/** Tells the colours that a drawing has at some of its points. */
function drawn(drawing: Parameters<typeof dxf>[0], look: PlanLook, view = VIEW) {
  const picture = pictureOf(view.width, view.height);
  drawPlan(picture.ctx, parseDxf(dxf(drawing), "plan.dxf"), view, look);
  // The drawing is painted once, and the returned function can then read any number of points.
  return (...points: Point[]) => points.map((point) => picture.at(...toPx(view, point)));
}

describe("a drawing", () => {
  it("shows what matters for the building on top, in whatever order it was drawn", () => {
    // AXES comes last in the drawing and shares its line with WALLS, yet at [2, 5] the wall must
    // show: the order of roles decides, not that of the entities.
    const crossing = { entities: [line("5 0, 5 10", "DOORS"), line("0 5, 10 5", "WALLS"), line("0 5, 10 5", "AXES")] };
    const colors = drawn(crossing, lookOf({ DOORS: "door", WALLS: "wall", AXES: "axis" }));
    expect(colors([5, 5], [2, 5])).toEqual([ROLE_COLORS.door, ROLE_COLORS.wall]);
  });

  it("keeps its own order where layers have their own colours", () => {
    const layers = [
      { name: "RED", color: 1 },
      { name: "BLUE", color: 5 },
    ];
    // Red, blue, red: blue covers the first red line at [5, 5], and the second red line covers
    // blue at [5, 2]. Painting all of RED in one go would fail one of the two.
    const entities = [line("0 5, 10 5", "RED"), line("5 0, 5 10", "BLUE"), line("0 2, 10 2", "RED")];
    const colors = drawn({ layers, entities }, lookOf({}, { colorMode: "layer", lineWidth: 4 }));
    expect(colors([5, 5], [5, 2])).toEqual(["#0000ff", "#ff0000"]);
  });

  it("highlights a layer over everything, unless it's hidden", () => {
    const crossing = { entities: [line("0 5, 10 5", "AXES"), line("5 0, 5 10", "DOORS")] };
    const roles = { AXES: "axis", DOORS: "door" } as const;
    expect(drawn(crossing, lookOf(roles, { highlightLayer: "AXES" }))([5, 5])).toEqual(["#ff4fa3"]);
    // The given set replaces the drawing's own hidden layers. The highlight goes through the same
    // filter, so nothing of AXES is left at [2, 5].
    const hidden = lookOf(roles, { highlightLayer: "AXES", hiddenLayers: new Set(["AXES"]) });
    expect(drawn(crossing, hidden)([2, 5], [5, 5])).toEqual([BACKGROUND, ROLE_COLORS.door]);
  });

  // The axis and ignore roles draw at 0.6 of the line width, so 6 gives 3.6 pixels. The empty set
  // in the last case hides nothing, not even what the drawing hides, and GRID without a role gets
  // the colour of "ignore".
  it.each([
    ["stay out", lookOf({}, { lineWidth: 6 }), BACKGROUND],
    ["come back with a role", lookOf({ GRID: "axis" }, { lineWidth: 6 }), ROLE_COLORS.axis],
    ["come back when they are chosen", lookOf({}, { lineWidth: 6, hiddenLayers: new Set() }), ROLE_COLORS.ignore],
  ])("lets the lines and blocks of its hidden layers %s", (_, look, color) => {
    const layers = [{ name: "GRID", flags: 1 }, "BUBBLES"];
    // The block's line is on BUBBLES, but the block is inserted on GRID. Inserted at 1 2 it runs
    // from [1, 2] to [5, 2], so [3, 2] tells whether it follows GRID in hiding and in colour.
    const blocks = { BUBBLE: [line("0 0, 4 0", "BUBBLES")] };
    const colors = drawn(
      { layers, blocks, entities: [line("0 9, 9 9"), line("0 5, 9 5", "GRID"), insert("BUBBLE", "1 2", "GRID")] },
      look,
    );
    expect(colors([5, 5], [3, 2])).toEqual([color, color]);
  });

  it("draws blocks where they are inserted, arcs counter-clockwise and closed lines closed", () => {
    const colors = drawn(
      {
        blocks: { DOOR: [arc("0 0", 3, 0, 90)] },
        entities: [
          insert("DOOR", "5 5", "DOORS", { angle: 90 }),
          polyline("1 1, 9 1, 9 3, 1 3", "DOORS", { closed: true }),
        ],
      },
      lookOf({ DOORS: "door" }),
    );
    // The quarter from 0° to 90° is turned by 90° on insertion, so it spans 90° to 180° around [5,
    // 5] and holds 135°. Swept clockwise it would cover the other three quarters, with 45° and
    // 225°. The point [1, 2] lies on the edge that only closing the polyline draws.
    const onArc = (degrees: number): Point => [
      5 + 3 * Math.cos((degrees * Math.PI) / 180),
      5 + 3 * Math.sin((degrees * Math.PI) / 180),
    ];
    expect(colors(onArc(135), onArc(45), onArc(225), [1, 2])).toEqual([
      ROLE_COLORS.door,
      BACKGROUND,
      BACKGROUND,
      ROLE_COLORS.door,
    ]);
  });

  it("leaves the islands of a hatch free", () => {
    const model = parseDxf(dxf({ entities: [hatch("0 0, 10 0, 10 10, 0 10", "WALLS")] }), "plan.dxf");
    const [wall] = model.entities as HatchEntity[];
    // The second loop is the island. Pixel (10, 50) is [1, 5] in the plan, between the loops,
    // where the fill shows at a quarter of its strength over black; (50, 50) is [5, 5], inside the
    // island.
    wall.loops.push(points("3 3, 7 3, 7 7, 3 7"));
    const picture = pictureOf(100, 100);
    drawPlan(picture.ctx, model, VIEW, lookOf({ WALLS: "wall" }));
    expect([picture.at(10, 50), picture.at(50, 50)]).toEqual(["#3d3d3d", BACKGROUND]);
  });

  it("stays sharp in national grid coordinates, also with an entity at the origin", () => {
    const entities = [line("0 0, 1 0", "WALLS"), line("475123.25 4205322.5, 475123.25 4205323.5", "WALLS")];
    // Brings the upright line to x = 25 in the picture: 47512325 - 47512300. In single precision,
    // numbers near 4205323 come in steps of half a unit, which is 50 pixels at this scale. The
    // samples beside the line are 4 pixels off, beyond half its width of 3.2.
    const view = { ...VIEW, scale: 100, ox: -47512300, oy: 420532300 + 50 };
    const colors = drawn({ entities }, lookOf({ WALLS: "wall" }), view);
    expect(colors([475123.25, 4205323], [475123.21, 4205323], [475123.29, 4205323])).toEqual([
      ROLE_COLORS.wall,
      BACKGROUND,
      BACKGROUND,
    ]);
  });
});
