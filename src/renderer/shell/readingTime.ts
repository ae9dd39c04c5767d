/** Enough for a line or two. */
export const SHORT_MS = 3500;
const SHORT_LENGTH = 120;
const MS_PER_CHARACTER = 50;

/** How long a message stays that nobody has to close: a long one, like what a drawing has lost, until it can be read. */
export const readingTime = (text: string): number =>
  SHORT_MS + Math.max(0, text.length - SHORT_LENGTH) * MS_PER_CHARACTER;
