import type { Point } from "../../../shared/geometry/vector";
import type { PickResult } from "../../graphics/frame/types";

/** What the screen shows and what its clicks do. Nothing of it is stored; it begins anew with every visit. */
export interface BimScreen {
  tab: Tab;
  tool3d: "none" | "note" | "remove" | "kind" | "rename";
  /** The last click in 3D. */
  pick3d: PickResult | null;
  tool: "none" | "door" | "window" | "remove" | "kind" | "rename";
  /** Of an opening that a click adds, metres; null while the field is empty. */
  width: number | null;
  /** For the tools of both tabs that name a room. */
  roomName: string;
  /** Where notes and objects are placed. */
  noteStorey: number;
  /** Waits for the text of a note, in model metres. */
  pending: Point | null;
  noteText: string;
  selectedNote: string | null;
  /** The next click on the plan places an object. */
  placing: boolean;
  placeKind: string;
  /** The user's own name for an object of no listed kind. */
  placeText: string;
  showDiff: boolean;
}

export type Tab = "3d" | "fix" | "notes" | "list" | "qty";

export const firstScreen = (noteStorey: number): BimScreen => ({
  tab: "3d",
  tool3d: "none",
  pick3d: null,
  tool: "none",
  width: 0.9,
  roomName: "",
  noteStorey,
  pending: null,
  noteText: "",
  selectedNote: null,
  placing: false,
  placeKind: "sofa",
  placeText: "",
  showDiff: true,
});

/** What every tab gets. */
export interface TabProps {
  screen: BimScreen;
  change(patch: Partial<BimScreen>): void;
}
