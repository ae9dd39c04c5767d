/** Large answers don't go through the line of requests: the page fetches them here, each once. */
export const STORED_ANSWERS = "/~/answer/";

/** Stands for the `Blob` that the host's work has returned, as its answer or as a field of it. */
export interface StoredAnswer {
  answerAt: string;
}
