/*
 * Writes an image's whole comment list back to the project, renumbered from 1, so that adding or
 * removing one leaves no gap.
 */
import type { AiImage, ImageComment } from "../../../shared/project/project";
import { store } from "../../store/store";
import type { Studio } from "./studio";

/** Their numbers are their places. */
export const keepComments = (image: AiImage, comments: readonly ImageComment[]): void =>
  store().setImageComments(
    image.id,
    comments.map((comment, index) => ({ ...comment, n: index + 1 })),
  );

/** One at a place is written next. */
export function addComment(studio: Studio, image: AiImage, comment: Pick<ImageComment, "text" | "u" | "v">): void {
  const now = new Date();
  const id = `C${now.getTime().toString(36)}`;
  // The 0 isn't kept: `keepComments` overwrites it with the place, so a third comment gets 3.
  keepComments(image, [...(image.comments ?? []), { ...comment, id, n: 0, at: now.toISOString() }]);
  if (comment.u !== undefined) studio.setState({ editedComment: id });
}
