import type { Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { counted } from "../../text/counted";
import { closedDoors } from "../openings/closedDoors";
import { gapsAtDoors } from "../openings/gapsAtDoors";
import { withoutLeaves } from "../openings/leaves";
import { looseOpenings } from "../openings/looseOpenings";
import { isManual } from "../openings/placeOpenings";
import { symbolsInPlace } from "../openings/symbolPlaces";
import type { PlanInput } from "../params";
import { NARROWEST_OPENING, WIDEST_OPENING } from "../plan/openingWidths";
import type { ClosedDoor, OpeningCluster, PlanCollection, PlanSegment } from "../plan/types";
import { bridgeGaps, type WallGap } from "../walls/bridgeGaps";
import { columnJoins } from "../walls/columnJoins";
import { closeCorners } from "../walls/cornerOpenings";
import type { DoorwayEvidence } from "../walls/doorSigns";
import { bridgeToWalls } from "../walls/doorways";
import { bridgeNibs } from "../walls/facingNibs";
import { glassFronts } from "../walls/glassFronts";
import { wallsAcrossSymbols } from "../walls/glazingWalls";
import { hostDoors } from "../walls/hostDoors";
import { joinWalls } from "../walls/joinWalls";
import { isNear, midpoint } from "../walls/measures";
import { openPassages, signTest } from "../walls/openPassages";
import type { RegionFaces } from "../walls/regionFaces";
import { solidLinks } from "../walls/solidLinks";
import { stepJoins } from "../walls/stepJoins";
import { symbolCover } from "../walls/symbolCover";
import { regularizeThickness, type ThicknessMode } from "../walls/thickness";
import { columnTest, throughColumns } from "../walls/throughColumns";
import { throughWindows } from "../walls/throughWindows";
import { splitShortWalls, type WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";
import { withoutFurniture } from "./freeFurniture";
import { type CadPlanReading, readWalls } from "./readWalls";
import { withoutNiches } from "./runningFaces";
import { isInWalls, splitRegionWalls, withoutGlazing, withoutInnerPieces } from "./shortPieces";
import { trimGaps } from "./trimGaps";

/** The walls of a plan, joined, and what was found along the way. */
export interface FoundWalls {
  axes: WallAxis[];
  piers: WallAxis[];
  /** What closes rooms where walls meet without their axes doing so. */
  links: Segment[];
  /** Stretches where a wall's lines are interrupted. */
  gaps: WallGap[];
  /** Those of the plan, with what was found on layers without a role. */
  symbols: OpeningSymbols;
  pairCoverage: number;
  thicknessModes: ThicknessMode[];
  /** Share of the linework that wall areas explain, when the walls were read from them. */
  regionCoverage?: number;
  /** What the walls were found in; nothing where the plan states them. */
  drawn: { lines: PlanSegment[]; doors: ClosedDoor[]; panes: PlanSegment[] };
}

export type OpeningSymbols = Pick<PlanCollection, "openings" | "doorArcs">;

/** Finds the walls in a plan's linework, bridges their gaps and joins their corners. */
export function drawnWalls(
  col: PlanCollection,
  plan: Pick<PlanInput, "dxf" | "interp">,
  warnings: string[],
): FoundWalls {
  const reading = readWalls(col, plan, warnings);
  const { curved, straight, pairCoverage, regions, isSingleLine } = reading;
  const { walls: even, modes: thicknessModes } = regularizeThickness([...curved, ...straight]);
  // The pieces of a curved wall are short, but no piers.
  const round = even.slice(0, curved.length);
  const lines = [...col.wallSegments, ...col.partitionSegments];
  const drawn = throughWindows(even.slice(curved.length), lines);
  const split = splitPieces(drawn, col.openings, reading);
  const columns = col.columnPolys.map((column) => column.points);
  const inColumn = columnTest(columns);
  const walls = throughColumns([...round, ...withoutFurniture(split.walls)], inColumn);
  const symbols = regions ? withLooseOpenings(walls, col, warnings) : col;
  const isSolid = (p: Point) => inColumn(p) || Boolean(regions?.inBody(p));
  const evidence = { ...symbols, inColumn, inBody: regions?.inBody };
  const bridged = bridgeNibs(
    regions || isSingleLine ? bridgeOpenings(walls, evidence, isSolid, warnings) : bridgeGaps(walls),
    lines,
  );

  const standing = new WallIndex(walls);
  const isWalled = (p: Point) =>
    isSolid(p) || standing.near(standing.thickest, p).some((wall) => isNear(p, wall, wall.thickness / 2 + 0.01));
  const doors = closedDoors(col, isWalled);
  const isCovered = symbolCover(symbols.openings, 0.3);
  const isOpening = (from: Point, to: Point) =>
    isCovered(from, to) || doors.some(({ a, b }) => dist(midpoint(a, b), midpoint(from, to)) < 0.5);
  // A window that turns two corners, as before a balcony, covers all that lies between its ends.
  const isStated = symbolCover(
    symbols.openings.filter((symbol) => symbol.kind === "door" || isManual(symbol)),
    0.3,
  );
  const hasSign = signTest(col, doors);
  const isSigned = (from: Point, to: Point) => isStated(from, to) || hasSign(from, to);
  const parted = openPassages(bridged.walls, trimGaps(bridged.gaps, bridged.walls, isSolid), doors, {
    isOpening,
    isSigned,
    isWalled,
  });
  const hosted = hostDoors(parted.walls, parted.gaps, doors, isWalled);
  const fronts = glassFronts(hosted.walls, withoutLeaves(col.glazing, col.swings), isWalled);
  const beside = withoutGlazing(hosted.walls, hosted.gaps, fronts.walls);
  const whole = [...beside.walls, ...fronts.walls];
  const openings = [...symbolsInPlace(symbols.openings, doors, isWalled), ...fronts.symbols];

  const joined = regions ? joinRegionWalls(whole, regions, openings) : joinWalls(whole);
  const axes = columns.length > 0 ? columnJoins(joined, columns) : joined;
  // A bridged wall may run over a pier, and stays solid there.
  const index = new WallIndex(axes);
  const standsAlone = (pier: WallAxis) => !isInWalls(pier, index);
  return {
    axes,
    links: regions ? solidLinks(axes, isSolid) : [],
    piers: regions ? split.piers.filter(standsAlone) : split.piers,
    gaps: gapsAtDoors(withoutNiches(beside.gaps, whole, lines, isOpening, isWalled), whole, doors),
    symbols: { ...symbols, openings },
    pairCoverage,
    thicknessModes,
    regionCoverage: regions?.coverage,
    drawn: { lines, doors, panes: fronts.panes },
  };
}

function splitPieces(
  walls: WallAxis[],
  openings: readonly OpeningCluster[],
  { regions, isSingleLine }: CadPlanReading,
) {
  if (regions) return splitRegionWalls(walls, openings);
  // A short line is the nib beside a door.
  return isSingleLine ? { walls, piers: [] } : splitShortWalls(walls);
}

/** Whether some layer or block of the drawing stands for doors or windows. */
const namesOpenings = ({ roles, blockRoles }: PlanCollection): boolean =>
  [...roles.values(), ...blockRoles.values()].some((role) => role === "door" || role === "window");

function withLooseOpenings(walls: readonly WallAxis[], col: PlanCollection, warnings: string[]): OpeningSymbols {
  const found = looseOpenings(walls, col);
  const isNamed = symbolCover(col.openings, 0.3);
  const named = namesOpenings(col);
  const clusters = found.clusters.filter(({ points: [a, b] }) => !named || (dist(a, b) <= 4.5 && !isNamed(a, b)));
  const arcs = found.arcs.filter((arc) => !col.doorArcs.some((other) => dist(other.center, arc.center) < 0.1));
  if (clusters.length + arcs.length > 0) {
    const windows = clusters.filter((cluster) => cluster.kind === "window").length;
    warnings.push(
      `Ανοίγματα από γραμμές χωρίς ρόλο layer (π.χ. «PEN_1», «0»): ${counted(windows, "παράθυρο/υαλοστάσιο", "παράθυρα/υαλοστάσια")} στα κενά των τοίχων, ${counted(arcs.length, "τόξο πόρτας", "τόξα πορτών")} στις παραστάδες.`,
    );
  }
  return { openings: [...col.openings, ...clusters], doorArcs: [...col.doorArcs, ...arcs] };
}

const WIDEST_BARE_DOOR = 1.3;

/**
 * Walls read from areas, or from single lines, break more often and less evenly than drawn faces: symbols tell which
 * gaps are openings.
 */
function bridgeOpenings(
  walls: readonly WallAxis[],
  { openings, ...signs }: OpeningSymbols & Pick<DoorwayEvidence, "inBody" | "inColumn">,
  isSolid: (p: Point) => boolean,
  warnings: string[],
): { walls: WallAxis[]; gaps: WallGap[] } {
  const tolerances = { thickness: 0.05, axis: 0.07, recessGuard: true };
  const inLine = bridgeGaps(walls, NARROWEST_OPENING, 3.6, symbolCover(openings), WIDEST_OPENING, tolerances);
  // Where nothing goes on in line, a door that swings in front of the next wall must not count.
  const isCovered = symbolCover(openings, 0.25);
  const evidence = { ...signs, openings: openings.map((symbol) => symbol.points), isCovered };
  // Where no door is drawn anywhere, a gap is all that there is to see of one; what the user adds changes no other.
  const showsDoors = signs.doorArcs.length > 0 || openings.some((symbol) => !isManual(symbol));
  const toWalls = bridgeToWalls(inLine.walls, inLine.gaps, evidence, showsDoors ? {} : { blindGap: WIDEST_BARE_DOOR });
  const atCorners = closeCorners(toWalls.walls, toWalls.gaps, { ...evidence, inBody: isSolid });
  const moved = toWalls.added + atCorners.added;
  if (moved > 0) {
    warnings.push(
      `${counted(moved, "άνοιγμα δίπλα σε γωνία έκλεισε", "ανοίγματα δίπλα σε γωνίες έκλεισαν")} τους χώρους (τοίχος ως τον επόμενο τοίχο, με άνοιγμα).`,
    );
  }
  const acrossSymbols = wallsAcrossSymbols(atCorners.walls, openings);
  if (acrossSymbols.added > 0) {
    warnings.push(
      `${counted(acrossSymbols.added, "υαλοστάσιο ανάμεσα σε τοίχους χωρίς δική του γραμμή τοίχου έγινε τοίχος", "υαλοστάσια ανάμεσα σε τοίχους χωρίς δική τους γραμμή τοίχου έγιναν τοίχοι")} με άνοιγμα.`,
    );
  }
  return withoutInnerPieces(acrossSymbols.walls, atCorners.gaps, openings);
}

function joinRegionWalls(
  walls: readonly WallAxis[],
  { inBody }: Pick<RegionFaces, "inBody">,
  openings: readonly OpeningCluster[],
) {
  const joined = joinWalls(walls, 0.15);
  const stepped = stepJoins(joined, inBody, openings);
  return stepped.added > 0 ? stepped.walls : joined;
}
