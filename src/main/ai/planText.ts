import type { Block } from "./messages";
import { imageBlock, textBlock } from "./messages";

/*
 * Words that the questions about a plan share. The pictures' grid is metres in the plan's own frame, and every number of
 * a request is told in that grid.
 */

export const fixed = (value: number, decimals: number): string => value.toFixed(decimals);

export const at = ([x, y]: readonly [number, number], decimals: number): string =>
  `(${fixed(x, decimals)}, ${fixed(y, decimals)})`;

export const gridLine = (gridStepM: number): string =>
  `GRID: blue lines every ${gridStepM} m, numbers on all four edges are METRES (x to the right, y up).`;

export const lines = (...all: (string | false | null | undefined)[]): string => all.filter(Boolean).join("\n");

/** The plan alone, the same view with what was found over it, and the question. */
export const twoPictures = (plan: string, marked: string, question: string): Block[] => [
  imageBlock(plan),
  imageBlock(marked),
  textBlock(question),
];
