import type { BimModel } from "../model";

/** The lists of a model while it is being built. */
export type Elements = Required<
  Pick<
    BimModel,
    | "walls"
    | "openings"
    | "slabs"
    | "spaces"
    | "columns"
    | "furniture"
    | "stairs"
    | "railings"
    | "beams"
    | "casework"
    | "siteElements"
    | "levels"
  >
>;

export const noElements = (): Elements => ({
  walls: [],
  openings: [],
  slabs: [],
  spaces: [],
  columns: [],
  furniture: [],
  stairs: [],
  railings: [],
  beams: [],
  casework: [],
  siteElements: [],
  levels: [],
});
