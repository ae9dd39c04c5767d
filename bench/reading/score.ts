/*
 * Compares the rooms and openings that were read with those a person marked, and returns counts as
 * well as the shapes to mark in a picture. Everything read is first brought to the places of the
 * truth with `toDrawing`, and all comparing happens there. Rooms are matched one to one by the
 * area their boxes share; openings are matched by length, so several lines may together cover one.
 * Optional rooms and openings are never missed, but keep what was read there from counting as
 * invented.
 */
import type { PlanAnalysis } from "../../src/shared/bim/analysis/types";
import { along, wallDirection } from "../../src/shared/bim/walls/measures";
import { type BBox, bboxOfPoints } from "../../src/shared/geometry/box";
import type { Segment } from "../../src/shared/geometry/segment";
import { dist, dot, norm, type Point, perp, sub } from "../../src/shared/geometry/vector";
import type { TrueHouse } from "./houses";

/**
 * `found` is `true` less what was missed and can't exceed it. `invented` is counted from what was
 * read and has no such limit.
 */
export interface Count {
  true: number;
  found: number;
  invented: number;
}

export interface Score {
  rooms: Count;
  openings: Count;
  /** Doors that were read as windows, or the other way round. */
  otherKind: number;
  /** What is wrong, to be marked in the picture. */
  missedRooms: BBox[];
  inventedRooms: Point[][];
  missedOpenings: Segment[];
  inventedOpenings: Segment[];
}

/** A floor as it was read; `toDrawing` leads from model metres to the places of the truth. */
export interface FloorReading extends PlanAnalysis {
  toDrawing: (p: Readonly<Point>) => Point;
}

/** Compares what was read with what a person sees. */
export const score = (house: TrueHouse, floors: readonly FloorReading[]): Score => ({
  ...scoreRooms(house, floors),
  ...scoreOpenings(house, floors),
});

/** Rooms agree when their boxes share so much: a merged or halved one doesn't. */
const SAME_ROOM = 0.75;
/**
 * Lower than for a wanted room, as a match here merely excuses a room that was read.
 */
const SAME_CLOSET = 0.5;

function scoreRooms({ rooms, optionalRooms = [] }: TrueHouse, floors: readonly FloorReading[]) {
  const read = floors.flatMap(({ faceSpaces, toDrawing }) => faceSpaces.map(({ polygon }) => polygon.map(toDrawing)));
  const boxes = read.map((ring) => bboxOfPoints(ring) as BBox);
  // Holds the box objects themselves, so two rooms with equal boxes still count as two.
  const taken = new Set<BBox>();
  const missedRooms: BBox[] = [];
  for (const places of Object.values(rooms)) {
    // A room may have one box or a list of them; the best match with any of them counts.
    const wanted = [places].flat().map(boxOf);
    const best = boxes
      .filter((box) => !taken.has(box))
      .map((box) => ({ box, share: Math.max(...wanted.map((one) => common(one, box))) }))
      .sort((p, q) => q.share - p.share)[0];
    // A box that is taken is gone for the rooms after it, so a merged room can't stand for two.
    // Rooms choose in their listed order.
    if (best && best.share >= SAME_ROOM) taken.add(best.box);
    else missedRooms.push(wanted[0]);
  }
  const optional = optionalRooms.map(boxOf);
  // `read` and `boxes` have the same order, so the index leads from a ring to its box.
  const inventedRooms = read.filter(
    (_, i) => !taken.has(boxes[i]) && !optional.some((box) => common(box, boxes[i]) > SAME_CLOSET),
  );
  const all = Object.keys(rooms).length;
  const count = { true: all, found: all - missedRooms.length, invented: inventedRooms.length };
  return { rooms: count, missedRooms, inventedRooms };
}

/** Metres that a person may be off when pointing at an opening. */
const ASIDE = 0.35;
/**
 * The share of an opening's length that must be covered. Derived from it below are 0.4 for not
 * being invented and 0.3 for the right kind.
 */
const COVERED = 0.6;
const SLOPE = 0.9;

function scoreOpenings(house: TrueHouse, floors: readonly FloorReading[]) {
  const { doors, windows, glassDoors = [], passages = [], optionalOpenings = [] } = house;
  // The tolerance in drawing units: 0.35 metres are 350 where a unit is 0.001 metres.
  const aside = ASIDE / house.toMeters;
  const read = floors.flatMap(({ axes, placed, toDrawing }) =>
    placed.map(({ kind, wallIndex, offset, width }) => {
      const wall = axes[wallIndex];
      const [a, b] = [offset, offset + width].map((t) => toDrawing(along(wall.start, wallDirection(wall), t)));
      return { kind, a, b };
    }),
  );
  const wanted = [
    ...doors.map((text) => ({ ...lineOf(text), kind: "door" })),
    ...windows.map((text) => ({ ...lineOf(text), kind: "window" })),
    ...[...glassDoors, ...passages].map((text) => ({ ...lineOf(text), kind: "" })),
  ];
  // Adds up the parts covered by each of the others: an opening 2 long beside pieces of 0.7 and
  // 0.6 is covered to 0.65 and counts as found. The sum can pass 1 where the others overlap among
  // themselves.
  const covers = (one: Segment, others: readonly Segment[]) =>
    others.reduce((sum, other) => sum + overlap(one, other, aside), 0) / dist(one.a, one.b);
  const missedOpenings = wanted.filter((one) => covers(one, read) < COVERED);
  const known = [...wanted, ...optionalOpenings.map(lineOf)];
  const inventedOpenings = read.filter((one) => covers(one, known) < COVERED / 1.5);
  // Counts openings that were found, but hardly by lines of their own kind: a door covered to 0.9
  // by a window and by no door is one.
  const otherKind = wanted.filter(
    (one) =>
      one.kind &&
      covers(one, read) >= COVERED &&
      covers(
        one,
        read.filter(({ kind }) => kind === one.kind),
      ) <
        COVERED / 2,
  ).length;
  const count = {
    true: wanted.length,
    found: wanted.length - missedOpenings.length,
    invented: inventedOpenings.length,
  };
  return { openings: count, otherKind, missedOpenings, inventedOpenings };
}

function boxOf(text: string): BBox {
  const [minX, minY, maxX, maxY] = text.split(" ").map(Number);
  return { minX, minY, maxX, maxY };
}

function lineOf(text: string): Segment {
  const [x0, y0, x1, y1] = text.split(" ").map(Number);
  return { a: [x0, y0], b: [x1, y1] };
}

/**
 * Sides are cut off at 0 because boxes that lie apart give negative ones, and two negative sides
 * would multiply to a positive area.
 */
const areaOf = ({ minX, minY, maxX, maxY }: BBox) => Math.max(0, maxX - minX) * Math.max(0, maxY - minY);

/** The share of both boxes that they have in common. */
function common(p: BBox, q: BBox): number {
  const both = areaOf({
    minX: Math.max(p.minX, q.minX),
    minY: Math.max(p.minY, q.minY),
    maxX: Math.min(p.maxX, q.maxX),
    maxY: Math.min(p.maxY, q.maxY),
  });
  // What is shared is counted once in the divisor. A room of 20 inside a merged one of 40 gives 20
  // / (20 + 40 − 20) = 0.5, below `SAME_ROOM`.
  return both / (areaOf(p) + areaOf(q) - both);
}

/** How much of the first line the second one runs beside. */
function overlap(one: Segment, other: Segment, aside: number): number {
  const along = norm(sub(one.b, one.a));
  // The dot product of two unit directions is the cosine of their angle, so lines more than about
  // 26 degrees apart don't count. The absolute value lets the second line run either way.
  if (Math.abs(dot(along, norm(sub(other.b, other.a)))) < SLOPE) return 0;
  const middle: Point = [(other.a[0] + other.b[0]) / 2, (other.a[1] + other.b[1]) / 2];
  // Sideways distance of the other line's middle from the first line, extended beyond its ends.
  if (Math.abs(dot(sub(middle, one.a), perp(along))) > aside) return 0;
  // Both ends measured along the first line from its start. For a line of length 2 and ends at 1.5
  // and 3, the result is 2 − 1.5 = 0.5; ends at 3 and 4 would give −1, which becomes 0.
  const [from, to] = [dot(sub(other.a, one.a), along), dot(sub(other.b, one.a), along)];
  return Math.max(0, Math.min(dist(one.a, one.b), Math.max(from, to)) - Math.max(0, Math.min(from, to)));
}
