import type { FurniturePiece } from "../interpretation/record";
import type { SceneSetup } from "../scene/setup";

/** What an image model is told that a piece is. The user's own words are marked as theirs. */
export function pieceName({ kind, label = "" }: Pick<FurniturePiece, "kind" | "label">): string {
  const words = label
    .replace(/[\r\n«»]/g, " ")
    .replace(/\s+/g, " ")
    .trim()
    .slice(0, 80);
  if (words) return `«${words}» (the user's own words for this piece)`;
  return kind === "generic" ? "object (not named)" : kind.replaceAll("_", " ");
}

/** Whether the scene shows the piece as a plain box. */
export const isVolume = (
  { look }: Pick<FurniturePiece, "look">,
  setup: Pick<SceneSetup, "furnitureVolumes"> | null | undefined,
): boolean => (look ? look === "volume" : Boolean(setup?.furnitureVolumes));
