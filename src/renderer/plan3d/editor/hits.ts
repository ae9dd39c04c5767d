import { pointInPolygon } from "../../../shared/geometry/polygon";
import { distPointSeg } from "../../../shared/geometry/segment";
import type { Point } from "../../../shared/geometry/vector";
import type { WeldedOpening } from "../../../shared/reading/plan/weldedPlan";
import { cornersOf } from "./pieceBox";
import { bandOf, type ShownSheet } from "./shownSheet";

/** What lies under the pointer. */
export type Hit =
  | { is: "piece"; id: string }
  /** The record itself: its place in the list is another one's after the next edit. */
  | { is: "opening"; opening: WeldedOpening }
  /** One that was read, by its number. */
  | { is: "wall"; n: number }
  /** A numbered object of the drawing. */
  | { is: "object"; n: number }
  | { is: "room"; id: string };

/** Pixels. */
const PAD = 3;
/** Metres from the middle of its wall at which an opening is still meant. */
const OPENING_REACH = 0.16;
/** Metres: thinner walls are hit as if they were so thick. */
const THINNEST = 0.12;

/** `scale`: pixels per metre. */
export function hitAt(shown: ShownSheet, q: Point, scale: number): Hit | null {
  const pad = PAD / scale;
  const piece = shown.pieces
    .filter((one) => pointInPolygon(q, cornersOf(one)))
    // What stands on a rug comes before it.
    .sort((a, b) => Number(a.kind === "rug") - Number(b.kind === "rug") || areaOf(a) - areaOf(b))[0];
  if (piece) return { is: "piece", id: piece.id };

  const opening = shown.openings.find(({ a, b }) => distPointSeg(q, a, b) < OPENING_REACH + pad);
  if (opening) return { is: "opening", opening };

  const wall = shown.numbered.find(({ run }) =>
    run.pieces.some(({ a, b, thickness }) =>
      pointInPolygon(q, bandOf({ a, b, thickness: Math.max(thickness, THINNEST) + pad })),
    ),
  );
  if (wall) return { is: "wall", n: wall.run.n };

  const object = shown.objects
    .filter(({ corners }) => pointInPolygon(q, corners))
    .sort((a, b) => areaOf(a) - areaOf(b))[0];
  if (object) return { is: "object", n: object.n };

  const room = shown.rooms.find(({ outline }) => pointInPolygon(q, outline));
  return room ? { is: "room", id: room.id } : null;
}

const areaOf = ({ size: [length, width] }: { size: Point }): number => length * width;

export const isSameHit = (a: Hit | null, b: Hit | null): boolean => JSON.stringify(a) === JSON.stringify(b);
