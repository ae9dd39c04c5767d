/** How long the AI model may think about an answer, in rising order. */
export const EFFORT_ORDER = ["low", "medium", "high", "xhigh", "max"] as const;
export type Effort = (typeof EFFORT_ORDER)[number];
