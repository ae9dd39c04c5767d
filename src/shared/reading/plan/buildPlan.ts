import { midpoint } from "../../bim/walls/measures";
import { dist, round } from "../../geometry/vector";
import { finalRuns } from "./addedWalls";
import type { CadGeometry } from "./cadGeometry";
import { type StatedPlan, toExplicit } from "./explicitPlan";
import { segsInside } from "./openingsOnWalls";
import type { PlanTrace, WallReview } from "./planTrace";
import { traceToDxf, wallFacesOf } from "./traceToDxf";
import type { WallNetwork } from "./wallNetwork";
import { THINNEST_EXTERIOR, type WallRun } from "./wallRuns";
import type { PlanFix, WeldedPlan, WeldStats } from "./weldedPlan";
import { weldPlan } from "./weldPlan";

/** A plan that was read by sight, brought together with its drawing. */
export interface BuiltPlan {
  /** A clean drawing of the result: DXF text in local metres. */
  dxf: string;
  /** The reading with the final walls and openings. */
  trace: PlanTrace;
  runs: WallRun[];
  welded: WeldedPlan;
  plan: StatedPlan;
  stats: BuiltStats;
}

export interface BuiltStats {
  /** Metres of wall that two lines, one line or nothing in the drawing shows. */
  drawnM: number;
  lineM: number;
  asReadM: number;
  /** The share that the drawing shows. */
  onCad: number;
  walls: number;
  /** What became of the proposals and walls: taken, struck out, added by the review. */
  accepted: number;
  struck: number;
  added: number;
  doors: number;
  windows: number;
  doorsOnArc: number;
  doorsFromArcs: number;
  windowsOnCad: number;
  thicknesses: number[];
  weld: WeldStats;
}

export function buildPlan(
  reading: PlanTrace,
  geo: CadGeometry,
  net: WallNetwork,
  review: WallReview | null,
  fix: PlanFix | null,
): BuiltPlan {
  const { runs, added } = finalRuns(reading, geo, net, review);
  const welded = weldPlan(runs, reading, geo, fix, reading.stairs);
  const trace: PlanTrace = {
    ...reading,
    walls: welded.walls.map(({ a, b, thickness, exterior }) => ({ a, b, thickness, exterior })),
    openings: welded.openings.map(({ kind, a, b }) => {
      const [x, y] = midpoint(a, b);
      return { kind, position: [round(x, 3), round(y, 3)], width: round(dist(a, b), 3) };
    }),
    rooms: reading.rooms.filter(({ name }) => !STAIR_DIRECTION.test(name.trim())).map((room) => ({ ...room })),
  };
  const dxf = traceToDxf(trace, {
    wallFaces: welded.walls.flatMap((wall) =>
      wallFacesOf(wall).map((face) => ({ ...face, partition: wall.thickness < THINNEST_EXTERIOR })),
    ),
    doorArcs: welded.openings.flatMap(({ arc }, opening) => (arc ? [{ opening, arc }] : [])),
    stairLines: trace.stairs.map(({ polygon }) => segsInside(polygon, geo)),
  });
  return {
    dxf,
    trace,
    runs,
    welded,
    plan: toExplicit(welded),
    stats: {
      ...shownLengths(runs),
      walls: welded.walls.length,
      accepted: review ? net.proposals.filter(({ n }) => review.accept.includes(n)).length : sureOnes(net),
      struck: review ? net.runs.filter(({ n }) => review.wrong.includes(n)).length : 0,
      added,
      doors: trace.openings.filter(({ kind }) => kind === "door").length,
      windows: trace.openings.filter(({ kind }) => kind === "window").length,
      doorsOnArc: welded.openings.filter(({ arc }) => arc).length,
      doorsFromArcs: welded.stats.doorsFromArcs,
      windowsOnCad: welded.stats.windowsOnCad,
      thicknesses: net.stats.thicknesses,
      weld: welded.stats,
    },
  };
}

/** Written at the foot or at the head of a stair. */
const STAIR_DIRECTION = /^(ΑΝΟΔΟΣ|ΚΑΘΟΔΟΣ|ΆΝΟΔΟΣ|ΚΆΘΟΔΟΣ|UP|DN|DOWN)$/iu;

const sureOnes = ({ proposals }: WallNetwork): number => proposals.filter(({ sure }) => sure).length;

function shownLengths(runs: readonly WallRun[]): Pick<BuiltStats, "drawnM" | "lineM" | "asReadM" | "onCad"> {
  const lengths = { seen: 0, joined: 0, line: 0, "as-read": 0 };
  for (const { a, b, source } of runs.flatMap(({ pieces }) => pieces)) lengths[source] += dist(a, b);
  const drawnM = round(lengths.seen + lengths.joined, 2);
  const lineM = round(lengths.line, 2);
  const asReadM = round(lengths["as-read"], 2);
  const all = drawnM + lineM + asReadM;
  return { drawnM, lineM, asReadM, onCad: all > 0 ? round((drawnM + lineM) / all, 3) : 0 };
}
