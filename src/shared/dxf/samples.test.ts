import { readFileSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, it } from "vitest";
import { blockOf, type DxfModel } from "./model";
import { entityPoints, explodeInsert, parseDxf } from "./parse";

const folder = process.env.SAMPLE_DRAWINGS ?? "";
const read = (file: string) => parseDxf(readFileSync(join(folder, file), "utf8"), file);

describe.skipIf(!folder)("real drawings (skipped where SAMPLE_DRAWINGS names no folder)", () => {
  it("puts the fixtures of the house plan inside its walls", () => {
    const house = read("dxf/house_plan.dxf");
    const walls = house.layers.find(({ name }) => name.endsWith("A-WALL"))?.bbox;
    const inserts = house.entities.filter((entity) => entity.kind === "insert");
    expect(inserts).toHaveLength(10);
    for (const insert of inserts) {
      expect(blockOf(house.blocks, insert.name), insert.name).toBeDefined();
      for (const [x, y] of entityPoints(insert, house.blocks)) {
        expect(x > walls!.minX && x < walls!.maxX && y > walls!.minY && y < walls!.maxY, insert.name).toBe(true);
      }
    }
    expect(house.dimensions).toHaveLength(63);
    expect(house.texts.map(({ text }) => text)).toEqual(
      expect.arrayContaining(["GREAT ROOM", "KITCHEN", "2 CAR GARAGE"]),
    );
  });

  it("reads the same from two versions of one drawing", () => {
    const measures = ({ entities, bbox, texts, dimensions }: DxfModel) => ({
      kinds: entities.map(({ kind }) => kind),
      bbox,
      // The older version gives layers with colours of a later kind names of their own.
      texts: texts.map((text) => ({ ...text, layer: text.layer.replace(" @ 1", "") })),
      dimensions,
    });
    expect(measures(read("dwg/sample_AC1032.dxf"))).toEqual(measures(read("dwg/sample_AC1015.dxf")));
  });

  it("shows the chosen state of dynamic blocks only", () => {
    const { entities, blocks } = read("dwg/blocks_AC1032.dxf");
    const kinds = entities.map((entity) =>
      entity.kind === "insert"
        ? explodeInsert(entity, blocks)
            .map(({ kind }) => kind)
            .join(" ")
        : "",
    );
    expect(kinds).toEqual([
      "circle line line polyline",
      "polyline polyline",
      "circle line polyline",
      "circle line polyline",
    ]);
  });
});
