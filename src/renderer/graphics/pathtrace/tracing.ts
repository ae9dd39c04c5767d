/** One picture that a path tracer is working at. */
export interface Tracing {
  /** Draws a little more of it, and shows it on the canvas. A slice is the least that the tracer does at once. */
  step(slices?: number): void;
  /** Until the graphics card has done what it was given, so that work doesn't pile up before it. */
  caughtUp(): Promise<unknown>;
  /** Of each pixel; it grows in fractions. */
  readonly samples: number;
  readonly target: number;
  readonly isFinished: boolean;
  /** Ends it with the samples that it has, but at least one. */
  finish(): void;
  /** Begins it anew from where the camera is now. */
  restart(): void;
  /** Takes the last noise off the canvas, where the tracer hasn't done so itself. */
  smooth(): void;
  /** It is done, or given up. */
  end(): void;
}

/** A display frame shorter than this has room for more, one longer than that keeps the page from answering. */
const [ROOM_MS, LATE_MS] = [20, 30];

/** How many slices to draw in this display frame, after so many in one that took so long. */
export function nextSlices(slices: number, frameMs: number): number {
  if (frameMs > LATE_MS) return Math.max(1, Math.floor(slices / 2));
  return frameMs < ROOM_MS ? slices + 1 : slices;
}

/** A scene that nobody has traced for so long gives its graphics memory back. */
export const IDLE_MS = 60_000;
