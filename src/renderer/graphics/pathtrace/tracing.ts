/** One picture that a path tracer is working at. */
export interface Tracing {
  /**
   * Draws a little more of it, and shows it on the canvas. A slice is the least that the tracer does at once; a part of
   * one makes it cut the picture finer.
   */
  step(slices?: number): void;
  /** The graphics card still has enough to do: more would only pile up before it. */
  readonly isBusy: boolean;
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

/** A step shorter than this has room for more, one longer than that keeps the page from answering. */
const [ROOM_MS, LATE_MS] = [20, 30];
/** So long a single slice holds up whoever wants something else of the card. */
const HELD_MS = 200;
/** Of a slice. */
const LEAST = 1 / 16;

/** How many slices to draw in the next step, after so many that took so long. */
export function nextSlices(slices: number, stepMs: number): number {
  if (slices > 1 && stepMs > LATE_MS) return Math.max(1, Math.floor(slices / 2));
  if (slices <= 1 && stepMs > HELD_MS) return Math.max(LEAST, slices / 4);
  if (stepMs >= ROOM_MS) return slices;
  return slices < 1 ? 4 * slices : slices + 1;
}

/** A scene that nobody has traced for so long gives its graphics memory back. */
export const IDLE_MS = 60_000;
