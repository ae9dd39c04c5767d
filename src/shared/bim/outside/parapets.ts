import type { Wall } from "../model";

/** Drawn ones say so; those that a flat roof brings are known by their ids. */
export const isParapet = ({ id, kind }: Pick<Wall, "id" | "kind">): boolean =>
  kind === "parapet" || id.startsWith("PW");
