/** What the colours of the editor mean; its legend names them. */
export const COLORS = {
  wall: "#eb5046",
  /** Of a wall that was read where the drawing has no lines. */
  unseenWall: "#ffa028",
  proposedWall: "#3c96ff",
  userWall: "#46e0c8",
  door: "#ffb454",
  window: "#5ab0ff",
  drawnPiece: "#4fd08a",
  addedPiece: "#c59bff",
} as const;

/** `opacity`: 0 to 1. */
export const withOpacity = (color: string, opacity: number): string =>
  `${color}${Math.round(opacity * 255)
    .toString(16)
    .padStart(2, "0")}`;
