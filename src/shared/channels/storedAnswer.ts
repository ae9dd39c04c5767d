/** Large answers don't go through the line of requests: the page fetches them here, each once. */
export const STORED_ANSWERS = "/~/answer/";

/** Stands in the answer for the `Blob` that the host's work has returned. */
export interface StoredAnswer {
  answerAt: string;
}
