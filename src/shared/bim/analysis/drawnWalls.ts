import { angleDiff } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import type { Interpretation } from "../../interpretation/record";
import { looseOpenings } from "../openings/looseOpenings";
import { symbolCover } from "../openings/symbolCover";
import type { OpeningCluster, PlanCollection } from "../plan/types";
import { bridgeGaps, type WallGap } from "../walls/bridgeGaps";
import { columnJoins } from "../walls/columnJoins";
import { bridgeToWalls } from "../walls/doorways";
import { wallsAcrossSymbols } from "../walls/glazingWalls";
import { joinWalls } from "../walls/joinWalls";
import { isNear, stretchOn, wallAngle, wallLength, wallMiddle, widestOffset } from "../walls/measures";
import { stepJoins } from "../walls/stepJoins";
import { regularizeThickness, type ThicknessMode } from "../walls/thickness";
import { columnTest, throughColumns } from "../walls/throughColumns";
import { splitShortWalls, type WallAxis } from "../walls/wallAxis";
import { touches } from "../walls/wallEnds";
import { WallIndex } from "../walls/wallIndex";
import { readWalls } from "./readWalls";
import type { RegionWalls } from "./regionWalls";
import { trimGaps } from "./trimGaps";

/** The walls of a plan, joined, and what was found along the way. */
export interface FoundWalls {
  axes: WallAxis[];
  piers: WallAxis[];
  /** Stretches where a wall's lines are interrupted. */
  gaps: WallGap[];
  /** Those of the plan, with what was found on layers without a role. */
  symbols: OpeningSymbols;
  pairCoverage: number;
  thicknessModes: ThicknessMode[];
  /** Share of the linework that wall areas explain, when the walls were read from them. */
  regionCoverage?: number;
}

export type OpeningSymbols = Pick<PlanCollection, "openings" | "doorArcs">;

/** Finds the walls in a plan's linework, bridges their gaps and joins their corners. */
export function drawnWalls(col: PlanCollection, interp: Interpretation, warnings: string[]): FoundWalls {
  const { curved, straight, pairCoverage, regions } = readWalls(col, interp, warnings);
  const { walls: even, modes: thicknessModes } = regularizeThickness([...curved, ...straight]);
  // The pieces of a curved wall are short, but no piers.
  const round = even.slice(0, curved.length);
  const drawn = even.slice(curved.length);
  const split = regions ? splitRegionWalls(drawn) : splitShortWalls(drawn);
  const columns = col.columnPolys.map((column) => column.points);
  const inColumn = columnTest(columns);
  const walls = throughColumns([...round, ...split.walls], inColumn);
  const symbols = regions && !namesOpenings(col) ? withLooseOpenings(walls, col, warnings) : col;
  const bridged = regions ? bridgeRegionWalls(walls, regions, inColumn, symbols, warnings) : bridgeGaps(walls);
  const joined = regions ? joinRegionWalls(bridged.walls, regions, symbols.openings) : joinWalls(bridged.walls);
  const axes = columns.length > 0 ? columnJoins(joined, columns) : joined;
  // A bridged wall may run over a pier, and stays solid there.
  const index = new WallIndex(axes);
  const standsAlone = (pier: WallAxis) => !isInLonger(pier, index);
  return {
    axes,
    piers: regions ? split.piers.filter(standsAlone) : split.piers,
    gaps: trimGaps(bridged.gaps, bridged.walls, (p) => inColumn(p) || Boolean(regions?.inBody(p))),
    symbols,
    pairCoverage,
    thicknessModes,
    regionCoverage: regions?.coverage,
  };
}

/** Keeps short pieces that belong to a wall: those in line between two others, and those that touch one across. */
function splitRegionWalls(walls: readonly WallAxis[]): { walls: WallAxis[]; piers: WallAxis[] } {
  const split = splitShortWalls(walls);
  const kept = new Set(split.walls);
  const index = new WallIndex(walls);
  for (const wall of walls) {
    if (kept.has(wall) || wallLength(wall) < 0.2) continue;
    const around = index.near(MAX_BREAK + index.thickest, wall.start, wall.end);
    if (isInLine(wall, around) || touchesCrossing(wall, around)) kept.add(wall);
  }
  return { walls: walls.filter((wall) => kept.has(wall)), piers: split.piers.filter((pier) => !kept.has(pier)) };
}

/** Metres between the pieces of a broken wall. */
const MAX_BREAK = 3;

/** One wall of the same line before it and one after it. */
function isInLine(piece: WallAxis, walls: readonly WallAxis[]): boolean {
  const length = wallLength(piece);
  let before = false;
  let after = false;
  for (const wall of walls) {
    if (wall === piece || Math.abs(wall.thickness - piece.thickness) > 0.035) continue;
    if (angleDiff(wallAngle(wall), wallAngle(piece)) > 0.03) continue;
    if (widestOffset(piece, wall) > 0.03) continue;
    const [from, to] = stretchOn(piece, wall);
    before ||= to <= 0.02 && to >= -MAX_BREAK;
    after ||= from >= length - 0.02 && from <= length + MAX_BREAK;
  }
  return before && after;
}

const touchesCrossing = (piece: WallAxis, walls: readonly WallAxis[]): boolean =>
  walls.some((wall) => {
    const isCrossing = angleDiff(wallAngle(wall), wallAngle(piece)) >= Math.PI / 4;
    return isCrossing && wallLength(wall) >= 0.35 && touches(piece, wall, 0.2);
  });

/** Whether some layer or block of the drawing stands for doors or windows. */
const namesOpenings = ({ roles, blockRoles }: PlanCollection): boolean =>
  [...roles.values(), ...blockRoles.values()].some((role) => role === "door" || role === "window");

function withLooseOpenings(walls: readonly WallAxis[], col: PlanCollection, warnings: string[]): OpeningSymbols {
  const { clusters, arcs } = looseOpenings(walls, col);
  if (clusters.length + arcs.length > 0) {
    const windows = clusters.filter((cluster) => cluster.kind === "window").length;
    warnings.push(
      `Ανοίγματα από γραμμές χωρίς ρόλο layer (π.χ. «PEN_1», «0»): ${windows} παράθυρα/υαλοστάσια στα κενά των τοίχων, ${arcs.length} τόξα πορτών στις παραστάδες.`,
    );
  }
  return { openings: [...col.openings, ...clusters], doorArcs: [...col.doorArcs, ...arcs] };
}

/** Walls read from areas break more often and less evenly than drawn faces: symbols tell which gaps are openings. */
function bridgeRegionWalls(
  walls: readonly WallAxis[],
  { inBody }: RegionWalls,
  inColumn: (p: Point) => boolean,
  { openings, doorArcs }: OpeningSymbols,
  warnings: string[],
): { walls: WallAxis[]; gaps: WallGap[] } {
  const tolerances = { thickness: 0.05, axis: 0.07, recessGuard: true };
  const isCovered = symbolCover(openings);
  const inLine = bridgeGaps(walls, 0.45, 3.6, isCovered, 7, tolerances);
  const evidence = { doorArcs, openings: openings.map((symbol) => symbol.points), inBody, inColumn, isCovered };
  const toWalls = bridgeToWalls(inLine.walls, inLine.gaps, evidence);
  if (toWalls.added > 0) {
    warnings.push(
      `${toWalls.added} ανοίγματα δίπλα σε γωνίες έκλεισαν τους χώρους (τοίχος ως τον επόμενο τοίχο, με άνοιγμα).`,
    );
  }
  const acrossSymbols = wallsAcrossSymbols(toWalls.walls, openings);
  if (acrossSymbols.added > 0) {
    warnings.push(
      `${acrossSymbols.added} υαλοστάσια ανάμεσα σε τοίχους χωρίς δική τους γραμμή τοίχου έγιναν τοίχοι με άνοιγμα.`,
    );
  }
  return withoutInnerPieces(acrossSymbols.walls, toWalls.gaps);
}

/** Once its gaps are bridged, a wall may hold pieces that stood alone before. */
function withoutInnerPieces(
  walls: readonly WallAxis[],
  gaps: readonly WallGap[],
): { walls: WallAxis[]; gaps: WallGap[] } {
  const index = new WallIndex(walls);
  const isInner = (piece: WallAxis) => wallLength(piece) < 1.5 * piece.thickness && isInLonger(piece, index);
  const kept = walls.filter((wall) => !isInner(wall));
  const places = new Map(kept.map((wall, i) => [wall, i]));
  return {
    walls: kept,
    gaps: gaps.flatMap((gap) => {
      const wallIndex = places.get(walls[gap.wallIndex]);
      return wallIndex === undefined ? [] : [{ ...gap, wallIndex }];
    }),
  };
}

/** Whether a longer wall covers all of a piece. */
const isInLonger = (piece: WallAxis, walls: WallIndex<WallAxis>): boolean =>
  walls.near(walls.thickest / 2, wallMiddle(piece)).some((wall) => runsOver(wall, piece));

function runsOver(wall: WallAxis, piece: WallAxis): boolean {
  const length = wallLength(wall);
  const [from, to] = stretchOn(wall, piece);
  const isWithin = from > -0.05 && to < length + 0.05 && isNear(wallMiddle(piece), wall, wall.thickness / 2);
  return length > wallLength(piece) && isWithin;
}

function joinRegionWalls(walls: readonly WallAxis[], { inBody }: RegionWalls, openings: readonly OpeningCluster[]) {
  const joined = joinWalls(walls, 0.15);
  const stepped = stepJoins(joined, inBody, openings);
  return stepped.added > 0 ? stepped.walls : joined;
}
