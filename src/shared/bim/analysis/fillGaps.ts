import { bboxCenter, bboxOfPoints } from "../../geometry/box";
import { distPointSeg, projParam } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { isManual, nearestWall } from "../openings/placeOpenings";
import type { DoorArc, OpeningCluster } from "../plan/types";
import type { WallGap } from "../walls/bridgeGaps";
import { along, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";

/** A gap with its jambs. */
interface Jambs {
  gap: WallGap;
  ends: [Point, Point];
  thickness: number;
}

/** A symbol and the wall that it lies nearest to. */
interface Located {
  cluster: OpeningCluster;
  center: Point;
  wall: number;
}

/**
 * The opening symbols of a drawing, and an opening for each gap in a wall where none stands. The gap also says where
 * an opening is when its symbol doesn't: the swing of a door beside a corner lies as near to one wall as to the other,
 * and a sliding leaf may be drawn half in its pocket.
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
    return { gap, ends: gapEnds(gap, wall), thickness: wall.thickness };
  });
  const drawn = symbols.filter((symbol) => isManual(symbol) || !open.some((jambs) => isOneJamb(symbol, jambs)));
  const located = drawn.flatMap((cluster) => locate(cluster, axes) ?? []);
  const standing = open.map(({ gap }) => located.filter((symbol) => standsIn(symbol, gap)));
  const standsInGaps = (symbol: Located) => standing.filter((inGap) => inGap.includes(symbol)).length;

  const inGap = new Map<OpeningCluster, Point[]>();
  const added: OpeningCluster[] = [];
  open.forEach((jambs, i) => {
    const [symbol, second] = standing[i];
    if (symbol) {
      const isAlone = !second && standsInGaps(symbol) === 1;
      if (isAlone && isBesideGap(symbol.cluster, jambs)) inGap.set(symbol.cluster, jambs.ends);
      return;
    }
    const astray = located.find(
      ({ cluster }, k) => !inGap.has(cluster) && standsInGaps(located[k]) === 0 && reachesAcross(cluster, jambs),
    );
    if (astray) inGap.set(astray.cluster, jambs.ends);
    else added.push(gapOpening(jambs, exteriorRefs, doorArcs));
  });
  return [...drawn.map((symbol) => ({ ...symbol, points: inGap.get(symbol) ?? symbol.points })), ...added];
}

/** Where a gap begins and ends. Not from its offset: the corner joins have moved the wall's start since. */
function gapEnds({ center, width }: WallGap, wall: WallAxis): [Point, Point] {
  const direction = wallDirection(wall);
  return [along(center, direction, -width / 2), along(center, direction, width / 2)];
}

function locate(cluster: OpeningCluster, axes: readonly WallAxis[]): Located | null {
  const box = bboxOfPoints(cluster.points);
  return box && { cluster, center: bboxCenter(box), wall: nearestWall(box, axes) };
}

/** A line across the wall at one side of the gap, drawn apart from the rest of the symbol or all there is of it. */
const isOneJamb = ({ points, arcRadii }: OpeningCluster, { ends, thickness }: Jambs): boolean =>
  arcRadii.length === 0 && ends.some((end) => points.every((p) => dist(p, end) <= thickness / 2 + 0.1));

const standsIn = ({ center, wall }: Located, { wallIndex, width, center: middle }: WallGap): boolean =>
  wall === wallIndex && dist(center, middle) < Math.max(0.6, width <= 1.6 ? width : width / 2);

/** The symbol of an opening without a swing begins or ends more than 20 cm from the jamb. */
function isBesideGap(symbol: OpeningCluster, { gap, ends: [from, to] }: Jambs): boolean {
  if (symbol.arcRadii.length > 0 || isManual(symbol)) return false;
  const positions = symbol.points.map((p) => projParam(from, to, p));
  const first = positions.reduce((a, b) => Math.min(a, b));
  const last = positions.reduce((a, b) => Math.max(a, b));
  return Math.abs(first) > 0.2 || Math.abs(last - gap.width) > 0.2;
}

const reachesAcross = (symbol: OpeningCluster, { ends, thickness }: Jambs): boolean =>
  !isManual(symbol) && ends.every((end) => symbol.points.some((p) => dist(p, end) <= thickness / 2 + 0.2));

function gapOpening(
  { gap, ends }: Jambs,
  exteriorRefs: ReadonlySet<number>,
  doorArcs: readonly DoorArc[],
): OpeningCluster {
  const { wallIndex, offset, width, center } = gap;
  const hasSwing = doorArcs.some(
    (arc) => dist(arc.center, center) < width / 2 + 0.35 || distPointSeg(arc.center, ...ends) < 0.35,
  );
  return {
    kind: hasSwing || !exteriorRefs.has(wallIndex) ? "door" : "window",
    points: ends,
    arcRadii: [],
    segLengths: [width],
    sourceIds: [],
    blockName: `gap:${wallIndex}:${offset.toFixed(2)}`,
  };
}
