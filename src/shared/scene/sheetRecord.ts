import type { Compass } from "./compass";

/** What accepted AI images established for a room; later images of it must show the same. */
export interface RoomSheet {
  room: string;
  fromImageIds: string[];
  materials?: string;
  palette?: string;
  lighting?: string;
  items: SheetItem[];
  updatedAt?: string;
}

/** One piece of a room; metres. */
export interface SheetItem {
  name: string;
  placement: string;
  material?: string;
  kind?: string;
  /** The room edge that it stands against. */
  wall?: Compass | null;
  /** 0 to 1 from the left end of that wall, seen from inside. */
  along?: number;
  /** From the wall face to the item's back. */
  offset?: number;
  /** Along the wall. */
  width?: number;
  /** Across the wall. */
  depth?: number;
  height?: number;
  /** Number of the user's note that it realises. */
  fromNote?: number;
  promptFragment?: string;
  /** The image that showed it first. */
  imageId?: string;
}

/** Description of each facade that an accepted image showed. */
export type FacadeSheets = Partial<Record<"N" | "E" | "S" | "W", string>>;
