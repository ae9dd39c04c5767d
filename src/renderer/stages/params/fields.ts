import type { ParamsPatch } from "../../../shared/bim/mergeParams";
import type { BuildParams, RoofParams } from "../../../shared/bim/params";

/** One number of the parameters. The bounds are those of the arrow keys: a typed value is stored as typed. */
export interface ParamField {
  label: string;
  title?: string;
  min: number;
  max: number;
  step: number;
  read(params: BuildParams): number;
  store(value: number): ParamsPatch;
  disabled?(roof: RoofParams): boolean;
}

type Bounds = readonly [min: number, max: number, step: number];
type NumbersOf<T> = { [Key in keyof T]-?: T[Key] extends number ? Key : never }[keyof T];

const own = (key: NumbersOf<BuildParams>, label: string, [min, max, step]: Bounds): ParamField => ({
  ...{ label, min, max, step },
  read: (params) => params[key],
  store: (value) => ({ [key]: value }),
});

const within = <Group extends "stairs" | "balcony" | "roof">(
  group: Group,
  key: NumbersOf<BuildParams[Group]>,
  label: string,
  [min, max, step]: Bounds,
): ParamField => ({
  ...{ label, min, max, step },
  read: (params) => params[group][key] as number,
  store: (value) => ({ [group]: { [key]: value } }),
});

export const HEIGHTS: readonly ParamField[] = [
  own("storeys", "Όροφοι (αντίγραφα κάτοψης)", [1, 30, 1]),
  own("storeyHeight", "Ύψος ορόφου (m)", [2, 8, 0.05]),
  own("slabThickness", "Πάχος πλάκας (m)", [0.1, 0.6, 0.01]),
  own("groundSlabThickness", "Πλάκα εδάφους (m)", [0.1, 1, 0.05]),
  own("doorHeight", "Ύψος πορτών (m)", [1.8, 3.5, 0.05]),
  own("windowSill", "Ποδιά παραθύρων (m)", [0, 2, 0.05]),
  own("windowHeight", "Ύψος παραθύρων (m)", [0.4, 3, 0.05]),
];

export const STAIRS_AND_BALCONIES: readonly ParamField[] = [
  within("stairs", "riserMax", "Μέγ. ρίχτι (m)", [0.12, 0.22, 0.005]),
  within("stairs", "width", "Πλάτος σκάλας αν άγνωστο (m)", [0.6, 3, 0.05]),
  within("balcony", "thickness", "Πάχος εξώστη (m)", [0.1, 0.4, 0.01]),
  within("balcony", "railingHeight", "Ύψος κιγκλιδώματος (m)", [0.8, 1.5, 0.05]),
];

const isFlat = ({ type }: RoofParams) => type === "flat";
const isPitched = ({ type }: RoofParams) => type !== "flat";

export const ROOF: readonly ParamField[] = [
  { ...within("roof", "pitchDeg", "Κλίση (°)", [5, 60, 1]), disabled: isFlat },
  { ...within("roof", "overhang", "Προεξοχή (m)", [0, 2, 0.05]), disabled: isFlat },
  { ...within("roof", "parapet", "Στηθαίο δώματος (m)", [0, 1.5, 0.05]), disabled: isPitched },
];

export const EAVES: ParamField = {
  label: "Γείσο πάνω από πλάκα (m)",
  title:
    "v0.11: ύψος του γείσου (στην παρειά του τοίχου) πάνω (+) ή κάτω (−) από την τελευταία πλάκα — από τις όψεις· οι εξωτερικοί τοίχοι του τελευταίου ορόφου ανεβαίνουν ως εκεί",
  ...{ min: -1.5, max: 3, step: 0.05 },
  read: ({ roof }) => roof.eavesOffset ?? 0,
  store: (value) => ({ roof: { eavesOffset: value || undefined } }),
  disabled: isFlat,
};
