/*
 * Says which parts a presentation has and what the office adds; the elevations need both their
 * flag and at least one picture.
 */
import type { SheetItem } from "../../../lib/composeSheet";

export interface PresentationOptions {
  officeName?: string;
  officeContact?: string;
  /** A data URL. */
  officeLogo?: string;
  include: Record<PresentationPart, boolean>;
  elevations?: readonly SheetItem[];
  onProgress?(done: number, total: number, name: string): void;
}

export type PresentationPart = "plans" | "elevations" | "renders" | "ai" | "areas" | "notes";
