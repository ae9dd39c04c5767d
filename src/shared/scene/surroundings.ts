/*
 * Defines the sheet of what lies around the building and merges newly read items into it. Each
 * item carries its own source, which is what lets a merge tell the user's words from the rest.
 */
import type { Compass } from "./compass";

/** What lies around the building, per compass direction. */
export interface SurroundingsSheet {
  neighbourhood: string;
  items: SurroundingItem[];
  locked: boolean;
  source: "user" | "survey" | "claude" | "mixed";
}

export interface SurroundingItem {
  dir: Compass;
  kind: ContextKind;
  text: string;
  /** Metres. */
  distance?: number;
  height?: number;
  source: "user" | "survey" | "claude";
}

/**
 * Taken from the keys of the label table, so a new kind is added there. Prompts print the key, not
 * the Greek label.
 */
export type ContextKind = keyof typeof CONTEXT_KIND_GR;

export const CONTEXT_KIND_GR = {
  road: "δρόμος",
  neighbour: "γειτονικό κτίριο",
  garden: "κήπος / αυλή",
  trees: "δέντρα / βλάστηση",
  open: "ανοιχτός ορίζοντας / αγρός",
  sea: "θάλασσα",
  mountain: "βουνό / λόφος",
  fence: "όριο / μαντρότοιχος",
  parking: "στάθμευση",
  pool: "πισίνα",
  "slope-up": "ανηφόρα",
  "slope-down": "κατηφόρα / θέα",
  other: "άλλο",
} as const;

export const emptySurroundings = (): SurroundingsSheet => ({
  neighbourhood: "",
  items: [],
  locked: false,
  source: "user",
});

/** The sheet with what was read of the place: it replaces all but the user's own words. */
export function withReadSurroundings(
  old: SurroundingsSheet | undefined,
  { neighbourhood, items }: Pick<SurroundingsSheet, "neighbourhood" | "items">,
): SurroundingsSheet {
  const sheet = old ?? emptySurroundings();
  const own = sheet.items.filter(({ source }) => source === "user");
  // Direction and kind together decide a clash: a user's road in the north drops a read road there
  // but not read trees.
  const read = items.filter((item) => !own.some(({ dir, kind }) => dir === item.dir && kind === item.kind));
  return {
    neighbourhood: neighbourhood || sheet.neighbourhood,
    items: [...own, ...read],
    locked: sheet.locked,
    source: own.length > 0 ? "mixed" : "claude",
  };
}
