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
  kind: string;
  text: string;
  /** Metres. */
  distance?: number;
  height?: number;
  source: "user" | "survey" | "claude";
}
