import { readFileSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, it } from "vitest";
import type { DxfEntity, DxfModel, InsertEntity } from "../dxf/model";
import { parseDxf } from "../dxf/parse";
import { DwgContainer } from "./container";
import { readDocument } from "./objects";
import { dwgToDxf } from "./toDxf";

const folder = join(process.env.SAMPLE_DRAWINGS ?? "", "dwg");

const TWINS = [
  ["sample_AC1015.dwg", "sample_AC1015.dxf"],
  ["sample_AC1018.dwg", "sample_AC1032.dxf"],
  ["sample_AC1021.dwg", "sample_AC1032.dxf"],
  ["sample_AC1024.dwg", "sample_AC1032.dxf"],
  ["sample_AC1027.dwg", "sample_AC1032.dxf"],
  ["sample_AC1032.dwg", "sample_AC1032.dxf"],
  ["blocks_AC1032.dwg", "blocks_AC1032.dxf"],
];

describe.skipIf(!process.env.SAMPLE_DRAWINGS)("real drawings (skipped where SAMPLE_DRAWINGS names no folder)", () => {
  it.each(TWINS)("reads %s as %s", (dwg, dxf) => {
    const document = readDocument(new DwgContainer(readFileSync(join(folder, dwg))));
    expect(document.stats).toMatchObject({ crcBad: 0, failed: 0, layerResolved: document.entities.length });
    // A curve is drawn through its true points here, from a DXF along its control points.
    const entities = document.entities.filter(({ t }) => t !== "SPLINE");
    const read = parseDxf(dwgToDxf({ ...document, entities }).text.replace(OLD_SCALES, ""));
    const twin = parseDxf(readFileSync(join(folder, dxf), "utf8").replace(SPLINE, "").replace(OLD_SCALES, ""));
    expect(comparable(read)).toEqual(comparable(twin, new Set(Object.keys(read.blocks))));
  });
});

/** Versions before 2010 keep a text that is shown in several scales on a layer for each, named after its own. */
const OLD_SCALES = / @ 1(?=\r?\n)/g;
const SPLINE = /(?<=\n) *0\r?\nSPLINE\r?\n[\s\S]*?(?= 0\r?\n)/g;

/** What both ways into the application must agree on. Unused blocks are left out of a DWG. */
function comparable(
  { insUnits, bbox, layers, blocks, entities, texts }: DxfModel,
  used = new Set(Object.keys(blocks)),
) {
  return rounded({
    insUnits,
    bbox,
    layers: layers.map(({ name, colorIndex, frozen }) => ({ name, colorIndex, frozen })).sort(byText),
    blocks: Object.values(blocks)
      .filter(({ name }) => used.has(name))
      .map(({ name, basePoint, insertCount, entities }) => ({
        name,
        basePoint,
        insertCount,
        entities: converted(entities),
      }))
      .sort(byText),
    entities: converted(entities),
    texts: texts.map((text) => ({ ...text, text: oneLine(text.text) })).sort(byText),
  });
}

/** Without what isn't converted: objects of other kinds, and dimensions that measure no length. */
const converted = (entities: readonly DxfEntity[]) =>
  entities
    .filter((entity) => entity.kind !== "other" && !(entity.kind === "dimension" && entity.dimType > 1))
    .map(({ id, ...entity }) => (entity.kind === "text" ? { ...entity, text: oneLine(entity.text) } : entity))
    .map((entity) => (entity.kind === "insert" ? { ...entity, attributes: singleLined(entity) } : entity))
    .map((entity) =>
      Object.fromEntries(Object.entries(entity).filter(([field, value]) => value || !OPTIONAL.has(field))),
    )
    .sort(byText);

/** The newest DXF keeps texts of several lines apart from their attributes, where they aren't read. */
const singleLined = ({ attributes = [] }: Pick<InsertEntity, "attributes">) =>
  attributes.filter(({ tag }) => !tag.startsWith("MULTI_LINE"));

/** Absent or 0, which is the same. */
const OPTIONAL = new Set(["az", "bz", "width", "elevation"]);

/** Line breaks within a text become blanks on the way through a DWG. */
const oneLine = (text: string) => text.replace(/\s+/g, " ");

const byText = (a: unknown, b: unknown) => (JSON.stringify(rounded(a)) < JSON.stringify(rounded(b)) ? -1 : 1);

/** To a millionth of a drawing unit. */
const rounded = (value: unknown) =>
  JSON.parse(JSON.stringify(value, (_, part) => (typeof part === "number" ? Math.round(part * 1e6) / 1e6 + 0 : part)));
