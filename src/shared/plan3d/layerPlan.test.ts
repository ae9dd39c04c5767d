/*
 * Checks what can be learnt from a drawing's layers alone: whether they give a plan, which walls,
 * openings and stairs they hold, and what is to be skipped in the search for furniture. One drawn
 * house serves most cases, once changed so that its layer names say nothing.
 */
import { expect, it } from "vitest";
import { analyzePlan } from "../bim/analysis/analyzePlan";
import { drawnHouse } from "../bim/fixtures/drawnHouse";
import { dxf, line, polyline } from "../dxf/fixtures/drawing";
import { parseDxf } from "../dxf/parse";
import { cadGeometry } from "../reading/plan/cadGeometry";
import { assembleSheet } from "./assembleSheet";
import { sheetOf } from "./fixtures/sheetOf";
import { layerBase, layersGivePlan, NOT_A_ROOM, notFurniture, ownWalls } from "./layerPlan";

const { dxf: house, interp } = drawnHouse();

it("builds from layers that name and close the walls, in the unit of the plan", () => {
  expect(layersGivePlan(house)).toMatchObject({ rooms: 4 });
  // A unit that is passed in is recorded as the user's.
  expect(layersGivePlan(house, 1)?.interp.units).toEqual({ unit: "m", toMeters: 1, source: "user" });
  // As a doll's house it has no rooms.
  expect(layersGivePlan(house, 0.01)).toBeNull();
  // Layers and entities are renamed by the same rule, the length of the old name, so each entity
  // still finds its layer while the names lose their meaning.
  const unnamed = house.layers.map((layer) => ({ ...layer, name: `L${layer.name.length}` }));
  const entities = house.entities.map((entity) => ({ ...entity, layer: `L${entity.layer.length}` }));
  const byLines = { ...house, layers: unnamed, entities };
  expect(layersGivePlan(byLines)).toBeNull();
  // A single stroke on a wall layer encloses nothing, so a telling name isn't enough.
  const stroke = parseDxf(dxf({ entities: [line("0 0, 1 1", "WALLS")] }));
  expect(layersGivePlan(stroke)).toBeNull();
  // Its rooms and doors need nobody who reads them by sight.
  expect([house, byLines, stroke].map((drawing) => ownWalls(drawing, 1))).toEqual(["layers", "lines", null]);
});

it("takes walls, doors with their swings and stairs from the layers", () => {
  const { walls, openings, stairs } = layerBase(house, 1, cadGeometry(house, 1));
  expect(walls.filter(({ exterior }) => exterior)).toHaveLength(4);
  // Sorted before comparing, so the order of the openings is free; each of the four doors must
  // have its arc.
  expect(openings.map(({ kind, arc }) => `${kind}${arc ? " with its swing" : ""}`).sort()).toEqual([
    ...Array(4).fill("door with its swing"),
    ...Array(4).fill("window"),
  ]);
  expect(stairs).toMatchObject([{ lines: expect.any(Array) }]);
});

it("keeps the balcony whose edges are only lines", () => {
  // Two closed outlines make the walls. The third line is open and meets the outer one at y = 6,
  // which leaves a balcony of 4 m × 1.5 m.
  const drawn = parseDxf(
    dxf({
      units: 6,
      layers: ["WALLS"],
      entities: [
        polyline("0 0, 8 0, 8 6, 0 6", "WALLS", { closed: true }),
        polyline("0.2 0.2, 7.8 0.2, 7.8 5.8, 0.2 5.8", "WALLS", { closed: true }),
        polyline("1 6, 1 7.5, 5 7.5, 5 6", "WALLS"),
      ],
    }),
  );
  const { floor } = assembleSheet(sheetOf({ src: drawn }));
  // Analysed with the interpretation that the sheet produced, so the balcony would be lost here if
  // assembling dropped it.
  const { col } = analyzePlan({ id: "p1", dxf: drawn, interp: floor.interpretation });
  expect(col.balconyPolys).toHaveLength(1);
});

it("looks for furniture on building layers only where they can't be trusted", () => {
  // The block is named as a door by the interpretation, not by its layer.
  const named = { ...interp, blocks: [{ name: "D90", role: "door" as const }] };
  // The second argument decides about layers only; a block known as a door is skipped even without
  // it.
  expect(notFurniture(named, true).skipLayers("WALLS")).toBe(true);
  expect(notFurniture(named, false).skipLayers("WALLS")).toBe(false);
  expect(notFurniture(named, false).skipBlocks("D90")).toBe(true);
});

// Accents and capitals make no difference here, and the short "asc" must not match inside a longer
// word such as "ASCENT".
it.each([
  ["Κλιμακοστάσιο", true],
  ["ΦΩΤΑΓΩΓΟΣ", true],
  ["Lift", true],
  ["asc", true],
  ["ASCENT", false],
  ["ΣΑΛΟΝΙ", false],
])("knows what nobody furnishes: %s", (name, isNone) => {
  expect(NOT_A_ROOM.test(name)).toBe(isNone);
});
