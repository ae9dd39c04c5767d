/** Long side, in pixels, of the drawings that Claude reads by sight; models with weaker eyes get smaller ones. */
export const VISION_PX = 2576;

/** Images that may go into one call for an AI image. */
export const MAX_INPUT_IMAGES = 16;
