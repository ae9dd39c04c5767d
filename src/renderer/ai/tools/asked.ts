import type { BimModel } from "../../../shared/bim/model";
import { isRecord } from "../../../shared/isRecord";
import { activeFloorOf } from "../../../shared/project/projectRecord";
import { rememberProject } from "../../store/steps";
import { store } from "../../store/store";
import { isSame } from "../takeOver";

/** What the assistant saw when it was asked: its answer speaks of that, whatever the project has become since. */
export interface Asked {
  /** The floor that was active. */
  floorId?: string;
  /** Ids of the notes, in the order in which they were numbered from 1. */
  notes: readonly string[];
}

export function askedNow(): Asked {
  const { project } = store();
  return { floorId: activeFloorOf(project)?.id, notes: project.annotations.map(({ id }) => id) };
}

export type Input = Readonly<Record<string, unknown>>;
export type Tool = (input: Input, asked: Asked) => string;

export const placeOf = ({ x, y }: Input) => ({ x: Number(x), y: Number(y) });

export const isPlace = ({ x, y }: { x: number; y: number }): boolean => Number.isFinite(x) && Number.isFinite(y);

/** Why nothing can be done on a storey; null where the model has it. */
export function missingStorey({ storeys }: BimModel, storey: number): string | null {
  if (storeys.some(({ index }) => index === storey)) return null;
  return `δεν υπάρχει όροφος ${storey} (${storeys.map(({ index, name }) => `${index} = ${name}`).join(", ")})`;
}

export const records = (value: unknown): Input[] => (Array.isArray(value) ? value.filter(isRecord) : []);

export const pointOf = (value: unknown): [number, number] | undefined =>
  Array.isArray(value) && value.length === 2 && value.every((one) => Number.isFinite(one))
    ? [value[0], value[1]]
    : undefined;

export const UNCHANGED = "χωρίς αλλαγές";

export const fieldNames = (patch: unknown): string => (isRecord(patch) && Object.keys(patch).join(", ")) || UNCHANGED;

/** Makes a change, and says whether anything there is otherwise now. One that says again what holds is no step. */
export function hasChanged(field: "params" | "scene" | "floors" | "site", change: () => void): boolean {
  const takeBack = rememberProject();
  const before = store().project[field];
  change();
  if (!isSame(before, store().project[field])) return true;
  takeBack();
  return false;
}

interface Roles<Role> {
  items: readonly Input[];
  /** The field of an item that names what gets its role. */
  key: string;
  known: readonly Role[];
  /** What there is. */
  names: readonly string[];
}

/** Roles for what is there, and a line that tells them and what was not found. The first item of each name counts. */
export function rolesOf<Role extends string>(title: string, { items, key, known, names }: Roles<Role>) {
  const roles = new Map<string, Role>();
  const others = new Set<string>();
  for (const item of items) {
    const [name, role] = [String(item[key]), item.role as Role];
    if (!names.includes(name)) others.add(`δεν υπάρχει «${name}»`);
    else if (!known.includes(role)) others.add(`άγνωστος ρόλος ${role}`);
    else if (!roles.has(name)) roles.set(name, role);
  }
  const given = [...roles].map(([name, role]) => `${name}→${role}`).join(", ") || "δεν άλλαξε κανένας";
  return { roles, line: [`${title}: ${given}`, ...others].join(" · ") };
}
