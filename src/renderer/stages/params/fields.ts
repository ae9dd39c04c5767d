import type { ParamsPatch } from "../../../shared/bim/mergeParams";
import { PARAM_RANGES, type Range } from "../../../shared/bim/paramRanges";
import type { BuildParams } from "../../../shared/bim/params";

/** One number of the parameters. The bounds are those of the arrow keys: a typed value may go a little further. */
export interface ParamField {
  label: string;
  title?: string;
  min: number;
  max: number;
  step: number;
  read(params: BuildParams): number;
  store(value: number): ParamsPatch;
  disabled?(params: BuildParams): boolean;
}

/** Halls and monuments go beyond what is usual; numbers of storeys and degrees end where they end. */
export function possibleValues({ min, max, step }: Pick<ParamField, "min" | "max" | "step">): Range {
  return step < 1 ? [min > 0 ? min / 2 : min * 1.5, max * 1.5] : [min, max];
}

type NamesOf<Ranges> = { [Key in keyof Ranges]: Ranges[Key] extends Range ? Key : never }[keyof Ranges];
type Ranges = typeof PARAM_RANGES;

const within = ([min, max]: Range) => ({ min, max });

const own = (key: NamesOf<Ranges>, label: string, step: number): ParamField => ({
  ...{ label, step, ...within(PARAM_RANGES[key]) },
  read: (params) => params[key],
  store: (value) => ({ [key]: value }),
});

const inGroup = <Group extends "stairs" | "balcony" | "roof">(
  group: Group,
  key: keyof Ranges[Group] & keyof BuildParams[Group],
  label: string,
  step: number,
): ParamField => ({
  ...{ label, step, ...within(PARAM_RANGES[group][key] as Range) },
  read: (params) => params[group][key] as number,
  store: (value) => ({ [group]: { [key]: value } }),
});

export const HEIGHTS: readonly ParamField[] = [
  own("storeys", "Όροφοι (αντίγραφα κάτοψης)", 1),
  own("storeyHeight", "Ύψος ορόφου (m)", 0.05),
  own("slabThickness", "Πάχος πλάκας (m)", 0.01),
  own("groundSlabThickness", "Πλάκα εδάφους (m)", 0.05),
  own("doorHeight", "Ύψος πορτών (m)", 0.05),
  own("windowSill", "Ποδιά παραθύρων (m)", 0.05),
  own("windowHeight", "Ύψος παραθύρων (m)", 0.05),
];

export const STAIRS_AND_BALCONIES: readonly ParamField[] = [
  inGroup("stairs", "riserMax", "Μέγ. ρίχτι (m)", 0.005),
  inGroup("stairs", "width", "Πλάτος σκάλας αν άγνωστο (m)", 0.05),
  inGroup("balcony", "thickness", "Πάχος εξώστη (m)", 0.01),
  inGroup("balcony", "railingHeight", "Ύψος κιγκλιδώματος (m)", 0.05),
];

const isFlat = ({ roof }: BuildParams) => roof.type === "flat";
/** A storey that stands back leaves one below it, whatever roof it has itself. */
const hasNoTerrace = ({ roof, storeys }: BuildParams) => roof.type !== "flat" && storeys < 2;

export const ROOF: readonly ParamField[] = [
  { ...inGroup("roof", "pitchDeg", "Κλίση (°)", 1), disabled: isFlat },
  { ...inGroup("roof", "overhang", "Προεξοχή (m)", 0.05), disabled: isFlat },
  { ...inGroup("roof", "parapet", "Στηθαίο δώματος (m)", 0.05), disabled: hasNoTerrace },
];

export const EAVES: ParamField = {
  label: "Γείσο πάνω από πλάκα (m)",
  title:
    "v0.11: ύψος του γείσου (στην παρειά του τοίχου) πάνω (+) ή κάτω (−) από την τελευταία πλάκα — από τις όψεις· οι εξωτερικοί τοίχοι του τελευταίου ορόφου ανεβαίνουν ως εκεί",
  ...{ step: 0.05, ...within(PARAM_RANGES.roof.eavesOffset) },
  read: ({ roof }) => roof.eavesOffset ?? 0,
  store: (value) => ({ roof: { eavesOffset: value || undefined } }),
  disabled: isFlat,
};
