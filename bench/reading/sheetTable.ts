import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { itemsOfDrawing } from "../../src/renderer/drawings/fileItems";
import { analyzePlan } from "../../src/shared/bim/analysis/analyzePlan";
import type { PlanAnalysis } from "../../src/shared/bim/analysis/types";
import { dist } from "../../src/shared/geometry/vector";
import type { Floor } from "../../src/shared/project/project";
import { tellSheets } from "../../src/shared/project/readSheets";
import { storeysFromSheets } from "../../src/shared/project/storeysFromSheets";
import type { FolderItem } from "../../src/shared/reading/study/records";
import { settle } from "../../src/shared/reading/study/settle";
import { houses } from "./houses";
import { score } from "./score";
import { sheetPicture } from "./sheetPicture";
import { sheets, type TrueFloor, type TrueSheets } from "./sheets";

/** Metres that a floor may lie beside its place. */
const ASIDE = 0.1;

/** Drops each sheet and folder; answers those that weren't read as a person reads them. */
export function sheetTable(wanted: string, pictures: string | undefined): string[] {
  console.log("\n  sheets   kinds  floors   rooms  openings   (found/true+invented)");
  return sheets
    .filter(({ name }) => name.includes(wanted))
    .filter((row) => !isRead(row, pictures))
    .map(({ name }) => name);
}

function isRead(row: TrueSheets, pictures: string | undefined): boolean {
  const files = row.drawings().map(tellSheets);
  const items = settle(
    files.flatMap(({ dxf, sheets }, file) =>
      itemsOfDrawing(file, dxf, sheets, ({ fileName }, i) => ({ id: `${file}_${i}`, file: fileName })),
    ),
  );
  const { floors } = storeysFromSheets(items, { floors: [] });
  const analyses = floors.map(({ id, dxf, interpretation }) => analyzePlan({ id, dxf, interp: interpretation }));

  const found = files.map((_, file) => kindsOf(items.filter(({ fileIndex }) => fileIndex === file)));
  const all = row.sheets.flat().length;
  const count = found.reduce((sum, kinds, i) => sum + Math.min(kinds.length, row.sheets[i].length), 0);
  const right = found.flatMap((kinds, i) => kinds.filter((kind, at) => kind === row.sheets[i][at])).length;
  const stacked = row.floors.filter((floor, i) => floors[i] && isInPlace(floor, floors[i], analyses[i])).length;
  const rooms = row.floors.map((floor, i) => (floors[i] ? scoreOf(floor, floors[i], analyses[i]) : null));
  const sums = (["rooms", "openings"] as const).map((what) =>
    rooms.reduce(
      (text, one) => `${text} ${one ? `${one[what].found}/${one[what].true}+${one[what].invented}` : "-"}`,
      "",
    ),
  );
  console.log(
    `${count}/${all}+${found.flat().length - count}`.padStart(8),
    `${right}/${all}`.padStart(7),
    `${stacked}/${row.floors.length}+${Math.max(0, floors.length - row.floors.length)}`.padStart(7),
    ...sums.map((text) => text.padStart(14)),
    "",
    row.name,
  );
  if (pictures) {
    mkdirSync(pictures, { recursive: true });
    files.forEach(({ dxf }, file) => {
      const own = items.filter(({ fileIndex }) => fileIndex === file);
      const read = floors
        .map(({ name, dxf, interpretation: { units } }, i) => ({
          name,
          dxf,
          toMeters: units.toMeters,
          analysis: analyses[i],
        }))
        .filter((floor) => own.some((item) => item.dxf === floor.dxf));
      const name = `${row.name} ${dxf.fileName}`.replace(/[^\w.]+/g, "_");
      writeFileSync(join(pictures, `${name}.png`), sheetPicture(dxf, own, read));
    });
  }
  return right === all && found.flat().length === all && stacked === row.floors.length && floors.length === stacked;
}

/** Of the drawings that are known for something, from left to right. */
const kindsOf = (items: readonly FolderItem[]) =>
  items
    .filter(({ sheet }) => sheet.kind !== "other")
    .sort((a, b) => (a.dxf?.bbox?.minX ?? 0) - (b.dxf?.bbox?.minX ?? 0))
    .map(({ sheet }) => sheet.kind);

const isInPlace = ({ offset, room }: TrueFloor, floor: Floor, { faceSpaces }: PlanAnalysis): boolean =>
  dist(offset, floor.offset) <= ASIDE && (!room || faceSpaces.some(({ name }) => name === room));

function scoreOf({ house }: TrueFloor, { interpretation }: Floor, analysis: PlanAnalysis) {
  const truth = houses.find(({ file }) => file === house?.file);
  if (!house || !truth) return null;
  const { toMeters } = interpretation.units;
  const [dx, dy] = house.moved;
  return score(truth, [{ ...analysis, toDrawing: ([x, y]) => [x / toMeters - dx, y / toMeters - dy] }]);
}
