import type { Segment } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import type { Interpretation } from "../../interpretation/record";
import { ringEdges } from "../geometry/ringEdges";
import type { PlanCollection, PlanSegment } from "../plan/types";
import { wallLength } from "../walls/measures";
import { centerlineWalls, pairWalls } from "../walls/pairing";
import type { WallAxis } from "../walls/wallAxis";
import { curvedWall, pairArcs } from "./curvedWalls";
import { type RegionWalls, regionWalls } from "./regionWalls";

/** Walls as the drawing shows them, before they are cleaned and joined. */
export interface CadPlanReading {
  /** Curved walls, as rows of short straight ones. */
  curved: WallAxis[];
  straight: WallAxis[];
  pairCoverage: number;
  /** Set when the walls come from the areas between their face lines. */
  regions: RegionWalls | null;
  /** Each line is a wall. */
  isSingleLine: boolean;
}

/** Metres; for walls drawn as one line. */
export const thicknessHints = ({ wallThicknessHints }: Interpretation): { exterior: number; interior: number } => ({
  exterior: wallThicknessHints?.exterior || 0.25,
  interior: wallThicknessHints?.interior || 0.1,
});

/**
 * Reads walls from the areas between their faces when these explain the drawing, else from pairs of face lines, and
 * from single lines where few find a partner.
 */
export function readWalls(col: PlanCollection, interp: Interpretation, warnings: string[]): CadPlanReading {
  const arcPairs = pairArcs(col.wallArcs);
  if (arcPairs.length > 0) {
    warnings.push(
      `${arcPairs.length} καμπύλοι τοίχοι (ομόκεντρα τόξα) μοντελοποιήθηκαν ως διαδοχικά ευθύγραμμα τμήματα.`,
    );
  }
  const curved = arcPairs.flatMap(curvedWall).filter(isLongEnough);
  const arcIds = new Set(arcPairs.flat().map((arc) => arc.id));
  const isStraight = ({ ids }: { ids: number[] }) => !ids.some((id) => arcIds.has(id));
  const wallLines = col.wallSegments.filter(isStraight);
  const partitionLines = col.partitionSegments.filter(isStraight);

  const paired = pairWalls(wallLines, false);
  const pairedPartitions = pairWalls(partitionLines, true);
  const regions = interp.axisWalls
    ? null
    : regionsOf(interp, [...wallLines, ...partitionLines], [...paired.walls, ...pairedPartitions.walls], col);
  if (regions) {
    const percent = Math.round(regions.coverage * 100);
    warnings.push(
      `Τοίχοι από τις περιοχές του σχεδίου (γέμισμα ανάμεσα στις παρειές, ${percent} % των γραμμών): ${regions.paired} τοίχοι.`,
    );
    const straight = regions.walls.filter(isLongEnough);
    return { curved, straight, pairCoverage: regions.pairCoverage, regions, isSingleLine: false };
  }

  const hints = thicknessHints(interp);
  const isSingleLine = wallLines.length > 0 && paired.coverage < MIN_COVERAGE;
  if (isSingleLine && !interp.axisWalls) {
    const percent = (paired.coverage * 100).toFixed(0);
    warnings.push(
      `Οι τοίχοι φαίνεται να είναι σχεδιασμένοι με μονή γραμμή (κάλυψη ζευγών ${percent}%) — χρήση πάχους ${hints.exterior} m από τον άξονα.`,
    );
  }
  const walls = isSingleLine ? centerlineWalls(wallLines, hints.exterior, false) : paired.walls;
  const partitions =
    pairedPartitions.coverage < MIN_COVERAGE
      ? centerlineWalls(partitionLines, hints.interior, true)
      : pairedPartitions.walls;
  const straight = [...walls, ...partitions].filter(isLongEnough);
  return {
    curved,
    straight,
    pairCoverage: paired.coverage,
    regions: null,
    isSingleLine: isSingleLine && !areScraps(straight),
  };
}

/** The latest areas that were read with these layers, and the lines of walls and columns that they come from. */
const known = new WeakMap<Interpretation["layers"], { drawn: Segment[]; regions: RegionWalls | null }>();

/** The areas are most of the work, and a correction of an opening or a room leaves the lines as they were. */
function regionsOf(
  { layers }: Interpretation,
  lines: PlanSegment[],
  paired: WallAxis[],
  { columnPolys }: PlanCollection,
): RegionWalls | null {
  const columns = columnPolys.map((column) => column.points);
  const drawn = [...lines, ...columns.flatMap(ringEdges)];
  const last = known.get(layers);
  if (last && areSame(last.drawn, drawn)) return last.regions;
  const regions = regionWalls(lines, paired, columns);
  known.set(layers, { drawn, regions });
  return regions;
}

const areSame = (one: readonly Segment[], other: readonly Segment[]): boolean =>
  one.length === other.length && one.every(({ a, b }, i) => isAt(a, other[i].a) && isAt(b, other[i].b));

const isAt = (p: Point, q: Point): boolean => p[0] === q[0] && p[1] === q[1];

/** A hatch on the wall layer: nobody draws doors between its lines. */
const areScraps = (walls: readonly WallAxis[]): boolean =>
  walls.reduce((sum, wall) => sum + wallLength(wall), 0) < 0.5 * walls.length;

const isLongEnough = (wall: WallAxis): boolean => wallLength(wall) > 0.05;

/** Lines of which fewer than this share find their other face are no faces. */
const MIN_COVERAGE = 0.25;
