import { bboxSize } from "../geometry/box";
import type { DxfModel } from "./model";
import { type DoorLeaf, doorLeaves } from "./sizes/doorLeaves";
import { facingLines, typicalGap } from "./sizes/facingLines";
import { isInCentimetres } from "./sizes/roundLengths";
import { type DrawingUnit, guessUnits, HEADER_UNITS, UNIT_TO_METERS, type UnitGuess } from "./units";

const UNITS = ["mm", "cm", "m", "in", "ft"] as const satisfies readonly DrawingUnit[];

export interface JudgedUnit {
  unit: DrawingUnit;
  /** Another unit would fit nearly as well. */
  unsure: boolean;
  /** What has decided. */
  why: "doors" | "header" | "dimensions" | "sizes" | "nothing";
}

/**
 * The drawing's unit by the sizes of what is drawn: doors tell it nearly always, else walls and texts say whether the
 * header can be right. `guess` is what header and dimensions give.
 */
export function judgeUnit(model: DxfModel, guess: UnitGuess = guessUnits(model)): JudgedUnit {
  const doors = doorLeaves(model);
  const inHeader = HEADER_UNITS.get(model.insUnits);
  // Many draw in centimetres on a template in inches.
  const header = inHeader === "in" && isInCentimetres(model) ? undefined : inHeader;
  const byDoors = unitOfDoors(doors, model.inFeetAndInches ? "in" : header);
  // A drawing that was scaled to metres may go on writing feet and inches.
  if (model.inFeetAndInches && (byDoors.unit ?? "in") === "in") return { unit: "in", unsure: false, why: "header" };
  const told = header ?? (guess.source === "dimensions" ? guess.unit : undefined);
  // Inches come with the template, so that no door there need be a gate.
  const mayBeGates = byDoors.unit ? told !== "in" : byDoors.isScaled;
  if (told && told !== byDoors.unit && mayBeGates && arePossible(doors, told)) {
    const far = farFrom(model);
    // Shops and schools have doors of more than a metre, barns and garages have gates.
    const isNearest = far ? far(told) <= (byDoors.unit ? far(byDoors.unit) : FARTHEST) : !byDoors.unit;
    if (isNearest) return { unit: told, unsure: !!byDoors.unit, why: header ? "header" : "dimensions" };
  }
  if (byDoors.unit) return { unit: byDoors.unit, unsure: false, why: "doors" };
  if (byDoors.isScaled) return { unit: guess.unit, unsure: true, why: "doors" };
  // No template comes in centimetres: somebody has chosen them.
  if (header === "cm") return { unit: header, unsure: false, why: "header" };

  const far = farFrom(model);
  if (!far) return { unit: guess.unit, unsure: !header, why: "nothing" };
  const [height, width] = model.bbox ? bboxSize(model.bbox).sort((a, b) => a - b) : [0, 0];
  const isPossible = (unit: DrawingUnit) => {
    if (unit === "ft") return header === "ft";
    return unit === "m" || !(isSurveyed(model, width) || (unit === "in" && isInCentimetres(model)));
  };
  const possible = UNITS.filter(isPossible);
  const best = possible.reduce((one, other) => (far(other) < far(one) ? other : one));
  if (far(best) > FARTHEST) return { unit: guess.unit, unsure: true, why: "nothing" };

  const lengths = model.dimensions.map(({ length }) => length).filter((length) => length > 0);
  const dimension = lengths.length >= 5 ? median(lengths) : null;
  const holds = (unit: DrawingUnit) => {
    const toMeters = UNIT_TO_METERS[unit];
    return (
      isPossible(unit) &&
      far(unit) <= far(best) + NEARLY &&
      (dimension === null || dimension * toMeters >= SHORTEST_DIMENSION) &&
      width * toMeters >= SMALLEST_PLAN &&
      height * toMeters >= NARROWEST_PLAN
    );
  };
  if (header && holds(header)) return { unit: header, unsure: byDoors.isMixed, why: "header" };
  if (guess.source === "dimensions" && holds(guess.unit)) return { unit: guess.unit, unsure: true, why: "dimensions" };
  return { unit: best, unsure: true, why: "sizes" };
}

/** Metres. */
const NARROWEST_DOOR = 0.6;
const WIDEST_DOOR = 1.1;
const NARROWEST_HATCH = 0.45;
const WIDEST_GATE = 4;
const SHORTEST_DIMENSION = 0.1;
const SMALLEST_PLAN = 3.5;
const NARROWEST_PLAN = 2;

/** Whether they can be doors, hatches and gates in a unit, though not those of a house. */
const arePossible = (doors: readonly DoorLeaf[], unit: DrawingUnit): boolean =>
  doors.every(({ width }) => {
    const metres = width * UNIT_TO_METERS[unit];
    return metres >= NARROWEST_HATCH && metres <= WIDEST_GATE;
  });

const isDoor = (width: number, unit: DrawingUnit): boolean => {
  const metres = width * UNIT_TO_METERS[unit];
  return metres >= NARROWEST_DOOR && metres <= WIDEST_DOOR;
};

/** Whether a leaf of this width, in drawing units, is a door in any of them: those of cupboards and symbols aren't. */
export const isDoorInSome = (width: number): boolean => UNITS.some((unit) => isDoor(width, unit));

/** The unit in which most doors are as wide as doors are, of several the header's; `isScaled` where none is in any. */
function unitOfDoors(
  doors: readonly DoorLeaf[],
  header: DrawingUnit | undefined,
): { unit?: DrawingUnit; isScaled?: boolean; isMixed: boolean } {
  const count = (some: readonly DoorLeaf[]) => some.reduce((sum, door) => sum + door.count, 0);
  const fitting = (unit: DrawingUnit) => count(doors.filter(({ width }) => isDoor(width, unit)));
  const all = count(doors);
  const units = header ? [header, ...UNITS] : UNITS;
  const unit = units.reduce((one, other) => (fitting(other) > fitting(one) ? other : one));
  if (all > 0 && fitting(unit) >= all / 2) return { unit, isMixed: false };
  return { isScaled: all >= 2 && fitting(unit) === 0, isMixed: all >= 4 };
}

/** Metres, as they are in most plans. */
const USUAL_WALL = 0.12;
const USUAL_TEXT = 0.15;
/** Powers of ten between what is drawn and what is usual. */
const FARTHEST = 1;
const NEARLY = 0.6;

/** Of the drawing's width; nobody could read smaller letters. */
const SMALLEST_LETTER = 1 / 50_000;

/** How far walls and texts are from their usual sizes in a unit; null where there are none. */
function farFrom(model: DxfModel): ((unit: DrawingUnit) => number) | null {
  const pairs = facingLines(model);
  const smallest = model.bbox ? Math.max(...bboxSize(model.bbox)) * SMALLEST_LETTER : 0;
  const heights = model.texts.map(({ height }) => height).filter((height) => height > smallest);
  const sizes = [
    ...(pairs.length >= 10 ? [{ size: typicalGap(pairs), usual: USUAL_WALL }] : []),
    ...(heights.length >= 2 ? [{ size: median(heights), usual: USUAL_TEXT }] : []),
  ];
  if (sizes.length === 0) return null;
  return (unit) => {
    const off = sizes.map(({ size, usual }) => {
      const powers = Math.log10((size * UNIT_TO_METERS[unit]) / usual);
      // Thick walls and large titles are more common than thin and small ones.
      return powers > 0 ? powers / 2 : -powers;
    });
    return off.reduce((sum, one) => sum + one, 0) / off.length;
  };
}

/** Far from the origin for its size, as only a survey's coordinates are: those are metres. */
function isSurveyed({ bbox }: DxfModel, width: number): boolean {
  const away = bbox ? Math.max(Math.abs(bbox.maxX), Math.abs(bbox.maxY)) : 0;
  return away > 100_000 && away > 100 * width;
}

const median = (values: readonly number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1];
