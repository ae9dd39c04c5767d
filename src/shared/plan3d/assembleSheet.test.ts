/*
 * Turns sheets into floors and checks them mostly by what analyzePlan makes of the result: rooms,
 * axes, openings and furniture. The first cases build from the drawing's layers, with the unit,
 * the furniture and the user's corrections varied; the last builds from a reading with given
 * linework instead. Expected coordinates are local metres, because the shared helper hands over
 * the floor's own offset along with its drawing. Rooms and openings are compared by name, area or
 * count, so a change to how walls are found shows up here only if it changes the plan.
 */
import { describe, expect, it } from "vitest";
import { analyzePlan } from "../bim/analysis/analyzePlan";
import { outlineOf } from "../bim/fixtures/wallBodies";
import { arc, dxf, line, polyline, text } from "../dxf/fixtures/drawing";
import type { DxfModel } from "../dxf/model";
import { parseDxf } from "../dxf/parse";
import { unitsOfScale } from "../dxf/units";
import { polygonArea } from "../geometry/polygon";
import type { Point } from "../geometry/vector";
import { interpretPlan } from "../project/interpretPlan";
import { geometryOf, readWall, wallFaces } from "../reading/fixtures/linework";
import type { PlanPiece } from "../reading/furniture/labels";
import type { PlanTrace } from "../reading/plan/planTrace";
import { assembleSheet, type SheetAssembly, structureOf } from "./assembleSheet";
import { sheetOf } from "./fixtures/sheetOf";
import type { Plan3DSheet } from "./types";

/**
 * Centre and size are local metres, whatever unit the sheet's drawing has.
 */
const rug: PlanPiece = { id: "u1", kind: "rug", center: [2, 4], size: [2, 1], angle: 0, from: "user" };

/**
 * Without the floor's offset, a drawing on a far grid would give a model hundreds of kilometres
 * from the origin, and no centre could be compared with the rug's.
 */
const model = ({ floor }: SheetAssembly) =>
  analyzePlan({ id: floor.id, dxf: floor.dxf, interp: floor.interpretation, offset: floor.offset });
/**
 * Sorted, so that the order in which rooms are found doesn't matter.
 */
const rooms = (sheet: Plan3DSheet) =>
  model(assembleSheet(sheet))
    .faceSpaces.map(({ name }) => name)
    .sort();

/** The same drawing in millimetres, on a national grid. */
function surveyed(drawing: DxfModel): DxfModel {
  // One metre becomes 1000 units and is then shifted: [2, 4] turns into [480_002_000,
  // 4_200_004_000].
  const moved = (p: Point): Point => [480_000_000 + 1000 * p[0], 4_200_000_000 + 1000 * p[1]];
  // Rebuilds the tree and hands each value the name of the field it came from; items of an array
  // get the name of the array. Any pair of numbers counts as a point and is moved, so a field that
  // holds two numbers of another meaning would be spoilt.
  const walk = (value: unknown, key = ""): unknown => {
    if (Array.isArray(value)) {
      if (value.length === 2 && value.every((v) => typeof v === "number")) return moved(value as Point);
      return value.map((item) => walk(item, key));
    }
    // Lengths are only scaled, not shifted. Other single numbers, such as the angles of an arc,
    // stay as they are.
    if (typeof value !== "object" || value === null)
      return key === "radius" || key === "height" ? 1000 * Number(value) : value;
    // Makes new objects, which leaves the given drawing as it was; the first test still assembles
    // it after this.
    return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, walk(item, name)]));
  };
  const { bbox } = drawing;
  if (!bbox) return drawing;
  // The box holds its corners as four separate numbers, which the walk would pass through unmoved.
  const [minX, minY] = moved([bbox.minX, bbox.minY]);
  const [maxX, maxY] = moved([bbox.maxX, bbox.maxY]);
  const { entities, texts } = walk({ entities: drawing.entities, texts: drawing.texts }) as Pick<
    DxfModel,
    "entities" | "texts"
  >;
  return { ...drawing, entities, texts, bbox: { minX, minY, maxX, maxY } };
}

it("has the rooms that the drawing's own layers give, in any unit and near the origin", () => {
  const sheet = sheetOf({ extraFurniture: [rug] });
  expect(rooms(sheet)).toEqual(["ΚΟΥΖΙΝΑ", "ΣΑΛΟΝΙ", "ΥΠΝΟΔΩΜΑΤΙΟ", "ΧΩΛ"]);
  // The scale has to undo the factor of 1000, or the rooms would have a thousand times their size.
  const far = assembleSheet({ ...sheet, src: surveyed(sheet.src), toMeters: 0.001 });
  expect(far.floor.interpretation.units).toMatchObject({ unit: "mm", toMeters: 0.001 });
  // Metres, not drawing units: 480_000_000 × 0.001 = 480_000, with the sign that brings the
  // drawing back to the origin.
  expect(far.floor.offset).toEqual([-480_000, -4_200_000]);
  const [here, there] = [model(assembleSheet(sheet)), model(far)];
  expect(there.faceSpaces.map(({ name }) => name)).toEqual(here.faceSpaces.map(({ name }) => name));
  // The rug goes from local metres into drawing units in assembleSheet and comes back through the
  // model, so both conversions must agree.
  expect(there.col.furnitureItems?.[0].center).toEqual([expect.closeTo(2), expect.closeTo(4)]);
});

it("finds no wall anew when furniture is moved", () => {
  const sheet = sheetOf({ extraFurniture: [rug] });
  const structure = structureOf(sheet);
  // Both assemblies get the same structure, which makes assembleSheet skip structureOf and work
  // out only furniture and names again.
  const before = model(assembleSheet(sheet, { structure }));
  const after = model(assembleSheet({ ...sheet, extraFurniture: [{ ...rug, center: [3, 3] }] }, { structure }));
  // Asks for the very same object: axes that were computed a second time would fail even with
  // equal values.
  expect(after.axes).toBe(before.axes);
  expect(after.col.furnitureItems).toMatchObject([{ center: [3, 3] }]);
});

describe("a living room that lies open over five metres", () => {
  // The two pieces of the front end at x = 1.5 and begin again at x = 6.5, which leaves the gap of
  // five metres. The last body parts the living room from the next room.
  const bodies = ["0 5.75, 12 6", "0 0, 0.25 6", "11.75 0, 12 6", "0 0, 1.5 0.25", "6.5 0, 12 0.25", "7.9 0, 8 6"];
  const door = [line("7.9 1, 7.9 1.9", "DOORS"), line("8 1, 8.9 1", "DOORS"), arc("8 1", 0.9, 0, 90, "DOORS")];
  // Left open on the side of the house: 3 m × 1.5 m, the 4.5 m² expected below.
  const balcony = polyline("8.5 6, 8.5 7.5, 11.5 7.5, 11.5 6", "WALLS");
  const names = [text("ΣΑΛΟΝΙ", "4 3"), text("ΔΩΜΑΤΙΟ", "10 3")];
  const src = parseDxf(dxf({ units: 6, entities: [...outlineOf(bodies, "WALLS"), ...door, balcony, ...names] }));
  const shown = (sheet: Plan3DSheet) => {
    const { faceSpaces, placed, col } = model(assembleSheet(sheet));
    // Rooms and balconies go into one list, rounded to a tenth and with the largest first, so that
    // a test can state them as plain numbers.
    const areas = [...faceSpaces.map(({ area }) => area), ...col.balconyPolys.map(({ points }) => polygonArea(points))];
    const sorted = areas.map((area) => Number(Math.abs(area).toFixed(1))).sort((a, b) => b - a);
    return { areas: sorted, openings: placed.length };
  };

  // The same drawing goes once straight through interpretPlan and once through a sheet; both ways
  // have to end in equal rooms.
  it("is read for a 3D plan as for a building", () => {
    const building = analyzePlan({ id: "b", dxf: src, interp: interpretPlan(src, unitsOfScale(1)) });
    expect(model(assembleSheet(sheetOf({ src }))).faceSpaces).toEqual(building.faceSpaces);
    // The room on the right is 3.75 m × 5.5 m = 20.6 m². The two openings are the door and the
    // wide gap in the front, as the removals below show.
    expect(shown(sheetOf({ src }))).toEqual({ areas: [42.2, 20.6, 4.5], openings: 2 });
  });

  // The living room has to keep its 42.2 m² in each row. The added wall, 0.1 m thick at y = 3,
  // splits the next room into two of 3.75 m × 2.7 m, or 10.1 m² each. Removing an opening closes
  // it: the count falls from 2 to 1 and the areas stay.
  it.each<[what: string, corrections: Partial<Plan3DSheet>, areas: number[], openings: number]>([
    ["a wall in the next room", { extraWalls: [readWall("8 3, 11.8 3", 0.1)] }, [42.2, 10.1, 10.1, 4.5], 2],
    ["a door that goes", { userOpenings: { remove: [[7.95, 1.4]], add: [] } }, [42.2, 20.6, 4.5], 1],
    ["its front, which is a wall", { userOpenings: { remove: [[4, 0.1]], add: [] } }, [42.2, 20.6, 4.5], 1],
  ])("stays as it is with %s", (_, corrections, areas, openings) => {
    expect(shown(sheetOf({ src, ...corrections }))).toEqual({ areas, openings });
  });
});

it("lays the user's walls, openings and names over the layers", () => {
  // The new door is placed at y = 6.2, beside the added wall at y = 6, and the room's name has
  // spaces around it.
  const own = sheetOf({
    extraWalls: [readWall("0.2 6, 6.1 6", 0.1)],
    userOpenings: { remove: [[0.1, 4]], add: [{ kind: "door", position: [3, 6.2], width: 0.9 }] },
    roomNames: [{ at: [2, 7.5], name: " Γραφείο ", replaces: [] }],
  });
  const before = assembleSheet(sheetOf());
  const after = assembleSheet(own);
  // The name appears trimmed, but otherwise as the user wrote it.
  expect(rooms(own)).toContain("Γραφείο");
  // One opening goes and one comes, which keeps the count.
  expect(after.welded.openings).toHaveLength(before.welded.openings.length);
  // An added opening stands last. It starts half its width before its position, 3 − 0.45 = 2.55,
  // and has moved from y = 6.2 onto the wall's axis.
  expect(after.welded.openings.at(-1)).toMatchObject({ kind: "door", a: [expect.closeTo(2.55), expect.closeTo(6)] });
});

it("builds a plan that was read by sight of what the review and the user leave", () => {
  // Three of the outer walls, as the pairs of lines that a drawing would show for them.
  const drawn = [
    ...wallFaces("0 0.1, 8 0.1", 0.2),
    ...wallFaces("0 5.9, 8 5.9", 0.2),
    ...wallFaces("0.1 0.2, 0.1 5.8", 0.2),
  ];
  // The fourth outer wall, then the partition at x = 4, which is half as thick as the rest.
  const inner = [...wallFaces("7.9 0.2, 7.9 5.8", 0.2), ...wallFaces("4 0.2, 4 5.8", 0.1)];
  const walls = ["0 0.1, 8 0.1", "0 5.9, 8 5.9", "0.1 0.2, 0.1 5.8", "7.9 0.2, 7.9 5.8"].map((w) =>
    readWall(w, 0.2, true),
  );
  const reading: PlanTrace = {
    ...{ widthM: 8, depthM: 6, walls: [...walls, readWall("4 0.2, 4 5.8", 0.1)], openings: [], stairs: [] },
    ...{ balconies: [], columns: [], scaleEvidence: "", confidence: 1, notes: "", model: "m" },
    rooms: [{ name: "Σαλόνι", position: [2, 3] }],
  };
  // The reading counts only in this mode; without either, structureOf would fall back to the
  // layers.
  const sheet = sheetOf({ mode: "claude", reading, review: null });
  // Handed over as a known part, this linework takes the place of the geometry that would be made
  // from the sheet's own drawing.
  const geo = geometryOf([...drawn, ...inner]);
  const first = assembleSheet(sheet, { geo });
  // The room's name passes through roomLabel, which gives it in capitals without the accent.
  expect(first.floor.interpretation).toMatchObject({ source: "claude", rooms: [{ name: "ΣΑΛΟΝΙ", position: [2, 3] }] });
  expect(model(first).faceSpaces).toHaveLength(2);
  // At 0.1 m the partition is the only wall under the limit; the outer walls have 0.2 m.
  const partition = first.net?.runs.find(({ thickness }) => thickness < 0.15);
  // The user's choice goes by the number of the run in the network. With the partition struck out,
  // the two rooms become one.
  const struck = assembleSheet({ ...sheet, wallChoice: { [partition?.n ?? 0]: false } }, { geo });
  expect(model(struck).faceSpaces).toHaveLength(1);
});
