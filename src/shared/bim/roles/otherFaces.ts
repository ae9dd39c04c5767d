import { closestPointOnSeg, distPointSeg, lineSignedDist, type Segment } from "../../geometry/segment";
import { dist } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { bareStretches } from "../walls/bareStretches";
import { openingTest } from "./inOpening";
import { commonThicknesses, THICKEST, THINNEST_WALL, wallStrips } from "./wallStrips";

/** Metres. What runs along a wall for less may be a step, a cupboard or a bench. */
const LONG = 3;
/** Metres. Shorter ones must run along all of a face, at a distance that other walls have, too. */
const SHORTEST_FACE = 0.7;
/** Metres by which the thickness of one wall differs from that of others like it. */
const ALIKE = 0.012;

/** Lines on other layers which are the missing faces of walls that show only one, or only one for a while. */
export function otherFaces(walls: readonly PlanSegment[], others: readonly PlanSegment[]): PlanSegment[] {
  const strips = wallStrips(walls);
  const thicknesses = strips.filter(commonThicknesses(strips)).map(({ thickness }) => thickness);
  const thickest = Math.max(...thicknesses) + 0.01;
  const lone = bareStretches(walls, SHORTEST_FACE, strips);
  if (lone.length === 0) return [];
  const near = findByPlace(lone, ({ a, b }) => boxOfLine(a, b));
  const isUsual = (thickness: number) => thicknesses.some((usual) => Math.abs(usual - thickness) < ALIKE);
  const mayFace = (line: PlanSegment) => {
    const length = dist(line.a, line.b);
    if (length < SHORTEST_FACE || line.dashed) return false;
    const around = near(boxOfLine(line.a, line.b), THICKEST);
    return (
      !around.some((face) => liesOn(face, line) || liesOn(line, face)) &&
      around.some((face) => length > LONG || isUsual(Math.abs(lineSignedDist(face.a, face.b, line.a))))
    );
  };
  const beside = others.filter(mayFace);
  const pairs = wallStrips([...lone, ...beside]).flatMap((strip) => {
    const [face, other] = strip.faces.toSorted((p, q) => p - q);
    const isPair = face < lone.length && other >= lone.length;
    if (!isPair || strip.thickness < THINNEST_WALL || strip.thickness > thickest) return [];
    return [{ strip, face: lone[face], line: beside[other - lone.length] }];
  });
  // The known face may be drawn in pieces.
  const faced = new Map<PlanSegment, number>();
  for (const { strip, line } of pairs) faced.set(line, (faced.get(line) ?? 0) + strip.length);
  const whole = new Set(
    beside.filter((line) => {
      const length = dist(line.a, line.b);
      return length > LONG && (faced.get(line) ?? 0) > FACING * length;
    }),
  );
  const isInOpening = openingTest(strips);
  const parts = new Map<PlanSegment, PlanSegment>();
  for (const { strip, face, line } of pairs) {
    const isFaced = isUsual(strip.thickness) && strip.length >= FACING * dist(face.a, face.b);
    if (!isFaced || whole.has(line) || isInOpening(strip)) continue;
    const [a, b] = [strip.a, strip.b].map((p) => closestPointOnSeg(p, line.a, line.b).point);
    parts.set(face, { ...line, a, b });
  }
  return [...whole, ...parts.values()];
}

/** Whether the same line is drawn on several layers. */
const liesOn = ({ a, b }: Segment, other: Segment): boolean =>
  [a, b].every((p) => distPointSeg(p, other.a, other.b) < SAME);

/** Metres. */
const SAME = 0.02;
/** Share of a face that runs along the other one. */
const FACING = 0.8;
