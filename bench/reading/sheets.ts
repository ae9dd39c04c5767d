import { dxf, line, polyline, text } from "../../src/shared/dxf/fixtures/drawing";
import type { BlockDef, DxfEntity, DxfModel, InsertEntity } from "../../src/shared/dxf/model";
import { parseDxf } from "../../src/shared/dxf/parse";
import type { Point } from "../../src/shared/geometry/vector";
import type { SheetKind } from "../../src/shared/interpretation/sheetKinds";
import { tellSheets } from "../../src/shared/project/readSheets";
import { contents } from "../../src/shared/reading/sheets/openBlock";
import { subDxf } from "../../src/shared/reading/sheets/subDxf";
import { textOf } from "./readHouse";

/** Drawings of one sheet or folder, with what a person sees in them. */
export interface TrueSheets {
  name: string;
  drawings(): DxfModel[];
  /** What the drawings of each file are, from left to right. Frames and title blocks don't count. */
  sheets: SheetKind[][];
  /** From the ground floor up. */
  floors: TrueFloor[];
}

export interface TrueFloor {
  /** A room that only this floor has, where they differ. */
  room?: string;
  /** The house of the table that it shows, and how far from its own place, in drawing units. */
  house?: { file: string; moved: Point };
  /** Metres to where it lies over the ground floor. */
  offset: Point;
}

const INCH = 0.0254;
const HOUSE = "dxf/house_plan.dxf";
/** From one plan to the next on a sheet, in inches. */
const STEP = 1100;

const read = (file: string): DxfModel => parseDxf(textOf(file), file.replace(/.*\//, ""));

const lake = (...names: string[]) => names.map((name) => read(`lake_house/${name}.dwg`));

/** The house twice, one above the other in life, on a sheet with a frame and a title block. */
function framedSheet({ withElevation = false, asBlock = false } = {}): DxfModel[] {
  const house = read(HOUSE);
  const [left, bottom] = [house.bbox!.minX, house.bbox!.minY];
  const width = withElevation ? 3.4 * STEP : 2.2 * STEP;
  const at = (x: number, y: number) => `${left + x} ${bottom + y}`;
  const box = (x0: number, y0: number, x1: number, y1: number) =>
    polyline([at(x0, y0), at(x1, y0), at(x1, y1), at(x0, y1)].join(","), "FRAME", { closed: true });
  const fields = ["ΕΡΓΟ: ΚΑΤΟΙΚΙΑ", "ΜΕΛΕΤΗΤΗΣ: ΓΡΑΦΕΙΟ Α", "ΚΛΙΜΑΚΑ: 1:50", "ΗΜΕΡΟΜΗΝΙΑ 12/2026"];
  const sheet = [
    box(-100, -400, width, 950),
    box(width - 400, -400, width, -200),
    line(`${at(width - 400, -300)}, ${at(width, -300)}`, "FRAME"),
    ...fields.map((field, i) => text(field, at(width - 380, -240 - 45 * i), "FRAME", 12)),
    text("ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ", at(250, -110), "FRAME", 30),
    text("ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ", at(250 + STEP, -110), "FRAME", 30),
  ];
  const parts: [DxfModel, Point][] = [
    [house, [0, 0]],
    [house, [STEP, 0]],
  ];
  if (withElevation) {
    const { dxf, sheets } = tellSheets(lake("elevations_south_east")[0]);
    const south = subDxf(dxf, sheets[0].entityIds ?? [], "south");
    parts.push([south, [left + 2.1 * STEP - south.bbox!.minX, bottom - south.bbox!.minY]]);
  }
  return [together(sheet, parts, asBlock)];
}

/** Puts drawings on a sheet as a person does, who copies their contents there. */
function together(sheet: string[], parts: readonly [DxfModel, Point][], asBlock: boolean): DxfModel {
  const own = parseDxf(dxf({ units: 1, entities: sheet }), "sheet.dxf");
  const copies = parts.flatMap(([{ entities, blocks, layers }, position], i) => {
    const def = { ...NO_BLOCK, entities: entities.map((entity) => renamed(entity, i)) };
    const inner = Object.entries(blocks).map(([name, block]): [string, BlockDef] => [
      `${i}_${name}`,
      { ...block, name: `${i}_${name}`, entities: block.entities.map((entity) => renamed(entity, i)) },
    ]);
    return { layers, inner, entities: contents(inserted("", position), def) };
  });
  const all = [...own.entities, ...copies.flatMap(({ entities }) => entities)].map((entity, id) => ({ ...entity, id }));
  const blocks = Object.fromEntries(copies.flatMap(({ inner }) => inner));
  if (asBlock) blocks.SHEET = { ...NO_BLOCK, name: "SHEET", entities: all };
  const entities = asBlock ? [inserted("SHEET", [500, 300])] : all;
  const layers = [...own.layers, ...copies.flatMap((copy) => copy.layers)];
  return subDxf(
    { ...own, entities, blocks, layers },
    entities.map(({ id }) => id),
    own.fileName,
  );
}

const NO_BLOCK: BlockDef = { name: "", basePoint: [0, 0], entities: [], bbox: null, insertCount: 0, layersUsed: [] };

const inserted = (name: string, position: Point): InsertEntity => ({
  ...{ id: -1, kind: "insert", layer: "0", colorIndex: 256 },
  ...{ name, position, rotation: 0, scale: [1, 1] },
});

const renamed = (entity: DxfEntity, i: number): DxfEntity =>
  entity.kind === "insert" ? { ...entity, name: `${i}_${entity.name}` } : entity;

const TWICE: TrueFloor[] = [
  { house: { file: HOUSE, moved: [0, 0] }, offset: [0, 0] },
  { house: { file: HOUSE, moved: [STEP, 0] }, offset: [-STEP * INCH, 0] },
];
const moved = (floors: readonly TrueFloor[], [dx, dy]: Point): TrueFloor[] =>
  floors.map((floor) => ({
    ...floor,
    house: floor.house && { ...floor.house, moved: [floor.house.moved[0] + dx, floor.house.moved[1] + dy] },
  }));

const LAKE_FLOORS: TrueFloor[] = [
  { room: "GARAGE", offset: [0, 0] },
  { room: "BEDROOM - EAST", offset: [36.48, 0] },
];

export const sheets: TrueSheets[] = [
  {
    name: "lake_house, the whole folder",
    drawings: () => lake("elevations_north_west", "elevations_south_east", "entry_level", "floors", "roof", "sections"),
    sheets: [
      ["elevation", "elevation", "elevation"],
      ["elevation", "elevation"],
      ["plan"],
      ["plan", "plan"],
      ["roofplan"],
      ["section", "section"],
    ],
    floors: LAKE_FLOORS,
  },
  {
    name: "lake_house/floors.dwg",
    drawings: () => lake("floors"),
    sheets: [["plan", "plan"]],
    floors: LAKE_FLOORS,
  },
  {
    name: "house_plan.dxf twice on a framed sheet",
    drawings: () => framedSheet(),
    sheets: [["plan", "plan"]],
    floors: TWICE,
  },
  {
    name: "the same with an elevation beside them",
    drawings: () => framedSheet({ withElevation: true }),
    sheets: [["plan", "plan", "elevation"]],
    floors: TWICE,
  },
  {
    name: "the same sheet in one block",
    drawings: () => framedSheet({ withElevation: true, asBlock: true }),
    sheets: [["plan", "plan", "elevation"]],
    floors: moved(TWICE, [500, 300]),
  },
  ...["dwg/sample_AC1032.dxf", "dwg/blocks_AC1032.dxf"].map((file) => ({
    name: `${file}, no building`,
    drawings: () => [read(file)],
    sheets: [[]],
    floors: [],
  })),
];
