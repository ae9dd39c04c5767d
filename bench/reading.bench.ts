/*
 * Measures how well plans are read, not how fast: its default export is empty, and the results
 * come from `table`. For each house and each variant of its drawing, the drawing is altered,
 * dropped, analysed and scored against what a person sees, and a row is printed. The scores are
 * also summed by variant, and these sums, together with the sheet table, decide which forms are
 * returned as failing. Environment variables narrow the rows and ask for pictures.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { analyzePlan } from "../src/shared/bim/analysis/analyzePlan";
import { parseDxf } from "../src/shared/dxf/parse";
import { drop } from "./reading/drop";
import { houses } from "./reading/houses";
import { picture } from "./reading/picture";
import { samples, textOf } from "./reading/readHouse";
import { type Count, type FloorReading, score } from "./reading/score";
import { sheetTable } from "./reading/sheetTable";
import { NAMELESS, variantsOf, vary } from "./reading/variants";

/** A folder for a picture of each row. */
const pictures = process.env.READING_PICTURES;
/** Only rows whose names hold this. */
const wanted = process.env.READING_ROWS ?? "";

/** Of 100 rooms, and of 100 openings, that a person sees. */
const FOUND = 95;
const FOUND_WITHOUT_NAMES = 80;

/**
 * Drops each real house as it is, and in forms in which a person sees the same. Answers the forms in which too little
 * was found, or more than a room a house was invented.
 */
export function table(): string[] {
  if (!samples) return [];
  const sums = new Map<string, Sum>();
  console.log("\n  unit     rooms  openings  of the other kind   (found/true+invented)");
  for (const house of houses) {
    const original = parseDxf(textOf(house.file), house.file);
    for (const variant of variantsOf(house.toMeters)) {
      const name = `${house.file}, ${variant.name}`;
      // Skipped rows don't enter the sums either, so with a filter the verdict rests on the
      // remaining houses. An empty filter matches every name.
      if (!name.includes(wanted)) continue;
      const { dxf, back } = vary(original, variant);
      const dropped = drop(dxf);
      const floors = dropped.map((floor): FloorReading => {
        const { toMeters } = floor.interpretation.units;
        const analysis = analyzePlan({ id: name, dxf: floor.dxf, interp: floor.interpretation });
        // Two steps back to the truth: metres are divided into units of the altered drawing, then
        // `back` undoes the alteration. With 0.001 metres to a unit, 5 metres become 5,000 units
        // first.
        return { ...analysis, toDrawing: ([x, y]) => back([x / toMeters, y / toMeters]) };
      });
      const result = score(house, floors);
      const units = dropped.map(({ interpretation }) => interpretation.units);
      // Right within one percent. If a house has 0.01 metres to a unit and the variant a factor of
      // 10, reading 0.001 gives 0.001 × 10 / 0.01 = 1, which passes.
      const isRight = units.every(
        ({ toMeters }) => Math.abs((toMeters * (variant.factor ?? 1)) / house.toMeters - 1) < 0.01,
      );
      const unit = `${isRight ? "right" : "WRONG"}${units.some(({ unsure }) => unsure) ? "?" : " "}`;
      print(unit, result, String(result.otherKind || ""), name);
      const sum = sums.get(variant.name) ?? { houses: 0, rooms: none, openings: none };
      sums.set(variant.name, {
        houses: sum.houses + 1,
        rooms: add(sum.rooms, result.rooms),
        openings: add(sum.openings, result.openings),
      });
      if (pictures) {
        mkdirSync(pictures, { recursive: true });
        // Each run of other characters, such as the comma and space before the variant's name,
        // becomes one underscore.
        const file = `${name.replace(/[^\w.°]+/g, "_")}.png`;
        writeFileSync(join(pictures, file), picture(original, house.toMeters, floors, result));
      }
    }
  }
  for (const [name, sum] of sums) print("all", sum, "", name);
  const sheets = sheetTable(wanted, pictures);
  const forms = [...sums]
    .filter(([name, { houses, rooms, openings }]) => {
      const least = name === NAMELESS ? FOUND_WITHOUT_NAMES : FOUND;
      // Rooms and openings must each reach the least share; a good count of one doesn't make up
      // for the other. Invented rooms may be as many as the houses summed, so one house can have
      // two if another has none.
      return [rooms, openings].some((count) => percent(count) < least) || rooms.invented > houses;
    })
    .map(([name]) => `real houses, ${name}`);
  return [...forms, ...sheets];
}

interface Sum {
  houses: number;
  rooms: Count;
  openings: Count;
}

/**
 * The starting value of every sum. It can be shared because `add` returns a new record and leaves
 * both of its own alone.
 */
const none: Count = { true: 0, found: 0, invented: 0 };
const add = (p: Count, q: Count): Count => ({
  true: p.true + q.true,
  found: p.found + q.found,
  invented: p.invented + q.invented,
});
/**
 * With nothing to find this is 0 / 0, NaN, which isn't below any limit, so such a form doesn't
 * fail by its share.
 */
const percent = ({ found, true: all }: Count) => (100 * found) / all;

function print(unit: string, { rooms, openings }: Pick<Sum, "rooms" | "openings">, otherKind: string, name: string) {
  // Reads as "12/14+2": 12 of 14 found and 2 invented. The last part is left out when nothing was
  // invented.
  const [first, second] = [rooms, openings].map(({ found, true: all, invented }) =>
    `${found}/${all}${invented ? `+${invented}` : ""}`.padStart(10),
  );
  console.log(unit.padEnd(6), first, second, otherKind.padStart(4), "", name);
}

export default {};
