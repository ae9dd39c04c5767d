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
