import { dist } from "../../geometry/vector";
import type { Interpretation } from "../../interpretation/record";
import { perRecord } from "../../perRecord";
import { counted } from "../../text/counted";
import { distToRing } from "../geometry/ringEdges";
import type { PlanInput } from "../params";
import { PerPlaces } from "../plan/perPlaces";
import type { PlanCollection, PlanSegment } from "../plan/types";
import { withoutFootings } from "../walls/footings";
import { looseWalls } from "../walls/looseWalls";
import { wallLength, wallMiddle } from "../walls/measures";
import { centerlineWalls, DEFAULT_WALL_OPTIONS, pairWalls } from "../walls/pairing";
import { bodyTest, type RegionFaces } from "../walls/regionFaces";
import type { WallAxis } from "../walls/wallAxis";
import { wallsAtDoors } from "../walls/wallsAtDoors";
import { closedFootprint } from "./closedFootprint";
import { curvedWall, pairArcs } from "./curvedWalls";
import { type RegionWalls, regionWalls } from "./regionWalls";

/** Walls as the drawing shows them, before they are cleaned and joined. */
export interface CadPlanReading {
  /** Curved walls, as rows of short straight ones. */
  curved: WallAxis[];
  straight: WallAxis[];
  pairCoverage: number;
  /** Set when the walls come from the areas between their face lines. */
  regions: (RegionWalls & Pick<RegionFaces, "inBody">) | null;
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
export function readWalls(
  col: PlanCollection,
  { dxf, interp }: Pick<PlanInput, "dxf" | "interp">,
  warnings: string[],
): CadPlanReading {
  const arcPairs = pairArcs(col.wallArcs);
  if (arcPairs.length > 0) {
    warnings.push(
      `${counted(arcPairs.length, "καμπύλος τοίχος (ομόκεντρα τόξα) μοντελοποιήθηκε", "καμπύλοι τοίχοι (ομόκεντρα τόξα) μοντελοποιήθηκαν")} ως διαδοχικά ευθύγραμμα τμήματα.`,
    );
  }
  const curved = arcPairs.flatMap(curvedWall).filter(isLongEnough);
  const arcIds = new Set(arcPairs.flat().map((arc) => arc.id));
  const isStraight = ({ ids }: { ids: number[] }) => !ids.some((id) => arcIds.has(id));
  const wallLines = (interp.axisWalls ? col.wallSegments : wallFaces(col)).filter(isStraight);
  const partitionLines = col.partitionSegments.filter(isStraight);

  const regions = interp.axisWalls ? null : regionsOf(dxf, wallLines, partitionLines);
  if (regions) {
    const percent = Math.round(regions.coverage * 100);
    warnings.push(
      `Τοίχοι από τις περιοχές του σχεδίου (γέμισμα ανάμεσα στις παρειές, ${percent} % των γραμμών): ${counted(regions.paired, "τοίχος", "τοίχοι")}.`,
    );
    const straight = regions.walls.filter(isLongEnough);
    return {
      curved,
      straight,
      pairCoverage: regions.pairCoverage,
      regions: { ...regions, inBody: bodyTest(regions.bodies) },
      isSingleLine: false,
    };
  }

  const paired = pairsOf(wallLines, false);
  const pairedPartitions = pairsOf(partitionLines, true);
  const hints = thicknessHints(interp);
  const isSingleLine = wallLines.length > 0 && paired.coverage < MIN_COVERAGE;
  if (isSingleLine && !interp.axisWalls) {
    const percent = (paired.coverage * 100).toFixed(0);
    warnings.push(
      `Οι τοίχοι φαίνεται να είναι σχεδιασμένοι με μονή γραμμή (κάλυψη ζευγών ${percent}%) — χρήση πάχους ${hints.exterior} m από τον άξονα.`,
    );
  }
  const walls = isSingleLine ? singleLineWalls(wallLines, col.glazing, hints) : paired.walls;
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

/** With those of whole walls on other layers. */
function wallFaces({ wallSegments, partitionSegments, looseSegments, otherSegments, swings }: PlanCollection) {
  const named = [...wallSegments, ...partitionSegments];
  return withoutFootings([
    ...wallSegments,
    ...looseWalls(named, looseSegments),
    ...wallsAtDoors(named, [...looseSegments, ...otherSegments], swings),
  ]);
}

/** A sketch has one layer for all its walls: those within the house, also behind a front of glass, are the thin ones. */
function singleLineWalls(
  lines: PlanSegment[],
  glazing: PlanSegment[],
  { exterior, interior }: ReturnType<typeof thicknessHints>,
): WallAxis[] {
  const walls = centerlineWalls(lines, exterior, false);
  const outline = closedFootprint([...walls, ...centerlineWalls(glazing, exterior, false)]);
  if (!outline) return walls;
  const isInside = (wall: WallAxis) => distToRing(wallMiddle(wall), outline) > exterior / 2 + BESIDE;
  return walls.map((wall) => (isInside(wall) ? { ...wall, thickness: interior } : wall));
}

/** Metres from a wall's face to the outline, which is found on a coarse raster. */
const BESIDE = 0.3;

/** The areas are most of the work, and a correction of an opening or a room leaves the lines as they were. */
export const knownRegions = new PerPlaces<RegionWalls | null>();

function regionsOf(dxf: PlanInput["dxf"], wallLines: PlanSegment[], partitionLines: PlanSegment[]): RegionWalls | null {
  const lines = [...wallLines, ...partitionLines];
  const places = [wallLines.length, partitionLines.length];
  for (const { a, b, ids } of lines) places.push(a[0], a[1], b[0], b[1], ...ids);
  return knownRegions.find(dxf, places, () =>
    regionWalls(lines, [...pairsOf(wallLines, false).walls, ...pairsOf(partitionLines, true).walls]),
  );
}

const pairsOf = perRecord((lines: PlanSegment[], isPartition: boolean) => {
  const usual = pairWalls(lines, isPartition);
  return usual.coverage < EXPLAINED ? (stonePairs(lines, isPartition) ?? usual) : usual;
});

/** Share of the lines that are faces in nearly every plan. */
const EXPLAINED = 0.6;
/** Metres between the faces of a traditional house's walls; those of two walls at a passage are no wall. */
const THICKEST_STONE = 1;

/** Walls thicker than any others are taken only where nearly all lines find their other face, and at one distance. */
function stonePairs(lines: PlanSegment[], isPartition: boolean) {
  const usual = DEFAULT_WALL_OPTIONS.maxThickness;
  const pairs = pairWalls(lines, isPartition, {
    ...DEFAULT_WALL_OPTIONS,
    maxThickness: THICKEST_STONE,
    // The sides of a window in such a wall lie opposite each other, too.
    accept: (start, end, thickness) => thickness <= usual || dist(start, end) > 1.2 * thickness,
  });
  const stone = pairs.walls.filter(({ thickness }) => thickness > usual);
  const thicknesses = stone.map(({ thickness }) => thickness);
  const isOne = Math.max(...thicknesses) - Math.min(...thicknesses) < 0.1;
  return pairs.coverage > 0.8 && stone.length >= 4 && isOne ? pairs : null;
}

/** A hatch on the wall layer: nobody draws doors between its lines. */
const areScraps = (walls: readonly WallAxis[]): boolean =>
  walls.reduce((sum, wall) => sum + wallLength(wall), 0) < 0.5 * walls.length;

const isLongEnough = (wall: WallAxis): boolean => wallLength(wall) > 0.05;

/** Lines of which fewer than this share find their other face are no faces. */
const MIN_COVERAGE = 0.25;
