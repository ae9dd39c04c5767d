/** Metres. A narrower gap between two walls is a break in their lines. */
export const NARROWEST_OPENING = 0.45;

/** Metres. Not even glazing is wider. */
export const WIDEST_OPENING = 7;
