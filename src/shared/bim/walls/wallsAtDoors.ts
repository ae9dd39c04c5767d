import { angleDiff, distPointSeg, type Segment, segAngle } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { DoorArc, PlanSegment } from "../plan/types";
import { openingTest } from "../roles/inOpening";
import { distToStrip, type Strip, THICKEST, THINNEST_WALL, wallStrips } from "../roles/wallStrips";
import { midpoint } from "./measures";

/** Metres between a wall's end and the hinge or the tip of its door: the frame. */
const AT_JAMB = 0.15;
/** Metres by which walls that are drawn at once differ. */
const ALIKE = 0.012;
/** Metres. */
const TOUCH = 0.03;
const SHORTEST = 0.25;
/** Share of all doors. */
const MANY = 0.3;

/**
 * The faces of walls that hold a door and lead to other walls, but lie on a layer for something else, and of those like
 * them. Nobody draws a door into a cupboard or a beam.
 */
export function wallsAtDoors(
  walls: readonly PlanSegment[],
  others: readonly PlanSegment[],
  swings: readonly DoorArc[],
): PlanSegment[] {
  const known = wallStrips(walls).filter(isWallThick);
  const isKnown = touchTest(known);
  // An open leaf may lie along a wall.
  const isShut = (hinge: Point, tip: Point) =>
    isKnown(hinge, AT_JAMB) && isKnown(tip, AT_JAMB) && !isKnown(midpoint(hinge, tip), AT_JAMB);
  const astray = swings.filter(({ center, ends = [] }) => !ends.some((tip) => isShut(center, tip)));
  if (astray.length === 0) return [];
  const long = others.filter(({ a, b }) => dist(a, b) > SHORTEST);
  const isInOpening = openingTest(known);
  const strips = wallStrips(long).filter(
    (strip) => isWallThick(strip) && !isKnown(midpoint(strip.a, strip.b)) && !isInOpening(strip),
  );
  const layerOf = ({ faces: [i] }: Strip) => long[i].layer;
  const doors = astray.map(holders(strips, isKnown));
  const atDoors = new Set(doors.flat());
  // A layer that holds many of the doors is one of partitions.
  const held = (layer: string) => doors.filter((door) => door.some((strip) => layerOf(strip) === layer)).length;
  const layers = [...new Set([...atDoors].map(layerOf))].filter(
    (layer) => held(layer) >= Math.max(2, MANY * swings.length),
  );
  const alike = strips.filter(
    (strip) =>
      layers.includes(layerOf(strip)) &&
      [...atDoors].some(({ thickness }) => Math.abs(thickness - strip.thickness) < ALIKE),
  );
  const endsAtKnown = ({ a, b }: Strip) => [a, b].filter((end) => isKnown(end)).length;
  const found = new Set([...atDoors, ...alike.filter(endsAtKnown)]);
  // The set grows while it is walked.
  for (const wall of found) for (const strip of alike) if (hangTogether(strip, wall)) found.add(strip);
  const hinges = astray.filter(({ center }, i) => doors[i].length > 0 && isKnown(center, AT_JAMB)).length;
  if ([...found].reduce((sum, strip) => sum + endsAtKnown(strip), hinges) < 2) return [];
  const faces = new Set([...found].flatMap((strip) => strip.faces));
  return long.filter((_, i) => faces.has(i));
}

type TouchTest = (p: Point, reach?: number) => boolean;

function touchTest(strips: readonly Strip[]): TouchTest {
  const near = findByPlace(strips, ({ a, b }) => boxOfLine(a, b));
  return (p, reach = TOUCH) => near(boxOfLine(p), THICKEST).some((strip) => isAt(p, strip, reach));
}

/** The walls in line with a door that has one of them, or a known one, at both jambs. */
function holders(strips: readonly Strip[], isKnown: TouchTest): (door: DoorArc) => Strip[] {
  const near = findByPlace(strips, ({ a, b }) => boxOfLine(a, b));
  const isStrip = touchTest(strips);
  const isInLine = (strip: Strip, jamb: Point, shut: Segment) =>
    angleDiff(segAngle(strip), segAngle(shut)) < 0.05 &&
    // What lies over the door is its lintel.
    distPointSeg(midpoint(strip.a, strip.b), shut.a, shut.b) > strip.thickness / 2 + AT_JAMB &&
    [strip.a, strip.b].some((end) => dist(end, jamb) < strip.thickness / 2 + AT_JAMB);
  return ({ center, ends = [] }) =>
    ends.flatMap((tip) => {
      const jambs = [center, tip];
      if (!jambs.every((jamb) => isKnown(jamb, AT_JAMB) || isStrip(jamb, AT_JAMB))) return [];
      return jambs.flatMap((jamb) =>
        near(boxOfLine(jamb), THICKEST).filter((strip) => isInLine(strip, jamb, { a: center, b: tip })),
      );
    });
}

const isWallThick = ({ thickness }: Strip): boolean => thickness >= THINNEST_WALL;
const isAt = (p: Point, strip: Strip, reach: number): boolean => distToStrip(p, strip) < strip.thickness / 2 + reach;

/** Whether one ends at the other, or both at one corner. */
const hangTogether = (p: Strip, q: Strip): boolean =>
  [p.a, p.b].some((end) => isAt(end, q, q.thickness / 4 + TOUCH)) ||
  [q.a, q.b].some((end) => isAt(end, p, p.thickness / 4 + TOUCH));
