import { bboxOfPoints } from "../../geometry/box";
import { distPointSeg, projParam } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { HINGE_REACH } from "../openings/doorSwing";
import { type PlacedOpening, placeOpening } from "../openings/placeOpenings";
import type { DoorArc, OpeningCluster } from "../plan/types";
import type { WallGap } from "../walls/bridgeGaps";
import { along, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";

/** A gap with its ends on the wall's axis. */
interface Jambs {
  gap: WallGap;
  ends: [Point, Point];
  wall: WallAxis;
}

/** A symbol, and where it puts its opening by itself. */
interface Located {
  cluster: OpeningCluster;
  opening: PlacedOpening;
}

/**
 * The opening symbols of a drawing, and an opening for each gap in a wall where none stands. The gap also says where
 * an opening is when its symbol is wrong about it: the swing of a door beside a corner lies as near to one wall as to
 * the other, and a sliding leaf may be drawn half in its pocket.
 */
export function fillGaps(
  symbols: readonly OpeningCluster[],
  gaps: readonly WallGap[],
  axes: readonly WallAxis[],
  exteriorRefs: ReadonlySet<number>,
  doorArcs: readonly DoorArc[],
): OpeningCluster[] {
  const open = gaps.map((gap): Jambs => {
    const wall = axes[gap.wallIndex];
    return { gap, wall, ends: gapEnds(gap, wall) };
  });
  const index = new WallIndex(axes);
  const besideWall = index.thickest / 2 + 0.2;
  const gapsNear = findByPlace(open, ({ ends }) => boxOfLine(...ends));
  const isJamb = (symbol: OpeningCluster) =>
    gapsNear(bboxOfPoints(symbol.points), besideWall).some((jambs) => isOneJamb(symbol, jambs));
  const drawn = symbols.filter((symbol) => !isJamb(symbol));
  const drawnNear = findByPlace(drawn, ({ points }) => bboxOfPoints(points));
  const arcsNear = findByPlace(doorArcs, ({ center }) => boxOfLine(center));

  const located = drawn.flatMap((cluster): Located[] => {
    const opening = placeOpening(cluster, index);
    return opening ? [{ cluster, opening }] : [];
  });
  const locatedNear = findByPlace(located, ({ opening }) => boxOfLine(opening.center));
  const standing = open.map(({ gap }) =>
    locatedNear(boxOfLine(gap.center), reachOf(gap)).filter(({ opening }) => standsIn(opening, gap)),
  );
  /** In how many gaps each symbol stands. */
  const settled = new Map<OpeningCluster, number>();
  for (const { cluster } of standing.flat()) settled.set(cluster, (settled.get(cluster) ?? 0) + 1);

  const moved = new Map<OpeningCluster, OpeningCluster[]>();
  const move = (symbol: OpeningCluster, place: OpeningCluster) =>
    moved.set(symbol, [...(moved.get(symbol) ?? []), place]);
  const findAstray = (jambs: Jambs) =>
    drawnNear(boxOfLine(...jambs.ends), besideWall).find(
      (symbol) =>
        !settled.has(symbol) && !moved.has(symbol) && (reachesAcross(symbol, jambs) || isLeafOf(symbol, jambs)),
    );

  const added: OpeningCluster[] = [];
  open.forEach((jambs, i) => {
    if (standing[i].length === 0) {
      const astray = findAstray(jambs);
      const arcs = arcsNear(boxOfLine(...jambs.ends), jambs.gap.width / 2 + HINGE_REACH);
      if (astray) move(astray, between(astray, jambs));
      else added.push(gapOpening(jambs, exteriorRefs, arcs));
      return;
    }
    const [{ cluster, opening }, second] = standing[i];
    if (second) return;
    const isShared = (settled.get(cluster) ?? 0) > 1;
    // The doors on both sides of a wall's end, drawn so close that they were taken for one.
    if (isShared) move(cluster, { ...between(cluster, jambs), points: jambs.ends });
    else if (!fitsGap(opening, jambs)) move(cluster, between(cluster, jambs));
  });
  return [...drawn.flatMap((symbol) => moved.get(symbol) ?? symbol), ...added];
}

/** The symbol in its gap. Frames of doors and windows often share a layer, but only doors are drawn open. */
const between = (symbol: OpeningCluster, jambs: Jambs): OpeningCluster => ({
  ...symbol,
  kind: isLeafOf(symbol, jambs) ? "door" : symbol.kind,
  jambs: jambs.ends,
});

/** Where a gap begins and ends. Not from its offset: the corner joins have moved the wall's start since. */
function gapEnds({ center, width }: WallGap, wall: WallAxis): [Point, Point] {
  const direction = wallDirection(wall);
  return [along(center, direction, -width / 2), along(center, direction, width / 2)];
}

/** A line across the wall at one side of the gap, drawn apart from the rest of the symbol or all there is of it. */
const isOneJamb = ({ points, arcRadii }: OpeningCluster, { ends, wall }: Jambs): boolean =>
  arcRadii.length === 0 && ends.some((end) => points.every((p) => dist(p, end) <= wall.thickness / 2 + 0.1));

const standsIn = ({ center, wallIndex }: PlacedOpening, gap: WallGap): boolean =>
  wallIndex === gap.wallIndex && dist(center, gap.center) < reachOf(gap);

/** Metres from its middle. */
const reachOf = ({ width }: WallGap): number => Math.max(0.6, width <= 1.6 ? width : width / 2);

/** Between the jambs, and hardly narrower than they are apart: frames take some of the width. */
function fitsGap({ offset, width }: PlacedOpening, { gap, wall }: Jambs): boolean {
  const from = projParam(wall.start, wall.end, gap.center) - gap.width / 2;
  return offset > from - 0.1 && offset + width < from + gap.width + 0.1 && width > gap.width - 0.25;
}

const reachesAcross = (symbol: OpeningCluster, { ends, wall }: Jambs): boolean =>
  ends.every((end) => symbol.points.some((p) => dist(p, end) <= wall.thickness / 2 + 0.2));

/** An open leaf, drawn without its swing: a line from one jamb across the wall, as long as the gap is wide. */
function isLeafOf(symbol: OpeningCluster, { ends, gap }: Jambs): boolean {
  const [from, to] = ends;
  const isAtJamb = (end: Point) =>
    symbol.points.every((p) => Math.abs(projParam(from, to, p) - projParam(from, to, end)) < 0.1);
  const length = Math.max(0, ...symbol.segLengths);
  return symbol.arcRadii.length === 0 && Math.abs(length - gap.width) < 0.25 && ends.some(isAtJamb);
}

function gapOpening(
  { gap, ends }: Jambs,
  exteriorRefs: ReadonlySet<number>,
  doorArcs: readonly DoorArc[],
): OpeningCluster {
  const { wallIndex, offset, width, center, hasDoor } = gap;
  const hasSwing = doorArcs.some(
    (arc) => dist(arc.center, center) < width / 2 + HINGE_REACH || distPointSeg(arc.center, ...ends) < HINGE_REACH,
  );
  return {
    kind: hasDoor || hasSwing || !exteriorRefs.has(wallIndex) ? "door" : "window",
    points: ends,
    arcRadii: [],
    segLengths: [width],
    sourceIds: [],
    blockName: `gap:${wallIndex}:${offset.toFixed(2)}`,
  };
}
