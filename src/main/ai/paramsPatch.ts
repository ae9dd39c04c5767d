/*
 * Reduces a patch of unknown shape to building parameters, one shape for each field. Measures may
 * come as text with a decimal comma: "3,20" becomes 3.2. What isn't a record gives an empty patch,
 * which changes nothing.
 */
import type { BuildParams } from "../../shared/bim/params";
import { isRecord } from "../../shared/isRecord";
import { aFlag, aNumber, aText, fieldsOf, listOfAll, namedFields, oneOfThese, type Shape } from "./shapes";

/** Lengths often come as text. */
const aMeasure: Shape<number> = (value) =>
  aNumber(typeof value === "string" && value.trim() ? Number(value.trim().replace(",", ".")) : value);

/**
 * The mapped type with `-?` demands an entry for every field of `BuildParams`, optional ones too,
 * so a new parameter doesn't compile until its shape is given here.
 */
const PARAMS: { [Field in keyof BuildParams]-?: Shape } = {
  storeys: aMeasure,
  storeyHeight: aMeasure,
  storeyHeights: listOfAll(aMeasure),
  // True is the sole value that passes; false becomes undefined like anything else.
  ownHeight: (value) => value === true || undefined,
  basements: aMeasure,
  slabThickness: aMeasure,
  groundSlabThickness: aMeasure,
  doorHeight: aMeasure,
  windowSill: aMeasure,
  windowHeight: aMeasure,
  roof: fieldsOf({
    type: oneOfThese("flat", "gable", "hip"),
    pitchDeg: aMeasure,
    overhang: aMeasure,
    parapet: aMeasure,
    eavesOffset: aMeasure,
    ridgeAlong: oneOfThese("long", "short"),
    ridges: fieldsOf({ axis: oneOfThese("x", "y"), cuts: listOfAll(aMeasure) }, ["axis", "cuts"]),
  }),
  northAngleDeg: aMeasure,
  location: fieldsOf({ lat: aMeasure, lon: aMeasure, name: aText }),
  // Checked for being a record, no deeper: its contents pass as they came.
  extra: (value) => (isRecord(value) ? value : undefined),
  includeFurniture: aFlag,
  includeColumns: aFlag,
  storeyPlans: listOfAll(aText),
  balcony: fieldsOf({ thickness: aMeasure, railingHeight: aMeasure, parapetHeight: aMeasure }),
  fenceHeight: aMeasure,
  stairs: fieldsOf({ riserMax: aMeasure, width: aMeasure, flip: namedFields(aFlag) }),
  plan3d: fieldsOf({ wallHeight: aMeasure, ceiling: (value) => value === true || undefined }, ["wallHeight"]),
};

/** What can be laid over the building's parameters of a patch that the assistant wrote. */
export const cleanParamsPatch = (patch: unknown): Partial<BuildParams> => fieldsOf(PARAMS)(patch) ?? {};
