import { round } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { Opening, Wall } from "../model";
import { doorSwing, HINGE_REACH } from "../openings/doorSwing";
import type { PlacedOpening } from "../openings/placeOpenings";
import type { BuildParams } from "../params";
import { along, wallDirection, wallLength } from "../walls/measures";
import { rememberPerPlan } from "./rememberPerPlan";
import { fencePieces, heldStretches, stretchOf } from "./siteWalls";
import { cutHeight, type StoreyPlan } from "./storeys";
import { wallRecord } from "./wallRecord";
import { wayOut } from "./wayOut";

const wallId = (storey: number, index: number): string => `W${storey}-${index}`;

/** The walls of a storey's plan; those in `site` stand in the garden, and only on the ground storey. */
export function storeyWalls(
  level: StoreyPlan,
  openings: readonly Opening[],
  site: ReadonlySet<number>,
  fenceHeight: number,
): Wall[] {
  const { storey, plan, wallHeight } = level;
  const openingsOf = new Map<string, string[]>();
  for (const { id, wallId } of openings) openingsOf.set(wallId, [...(openingsOf.get(wallId) ?? []), id]);
  return plan.axes.flatMap((axis, i) => {
    if (site.has(i)) return level.isGround ? fencePieces(level, i, fenceHeight) : [];
    const stretch = builtStretch(level, i);
    if (!stretch) return [];
    const id = wallId(storey.index, i);
    const place = {
      id,
      storey: storey.index,
      height: wallHeight,
      elevation: storey.elevation,
      isExterior: plan.exteriorRefs.has(i),
      isPartition: axis.partition,
    };
    return wallRecord(stretchOf(axis, ...stretch), place, openingsOf.get(id));
  });
}

/** Metres along the wall; upstairs only what has a floor beside it. */
function builtStretch({ plan, storey }: StoreyPlan, index: number): [from: number, to: number] | null {
  return storey.elevation > 0 ? heldStretches(plan)[index] : [0, wallLength(plan.axes[index])];
}

/** Doors and windows; what stands in a garden wall is a gate and leaves a gap. */
export function storeyOpenings(level: StoreyPlan, site: ReadonlySet<number>, params: BuildParams): Opening[] {
  const { storey, plan, wallHeight } = level;
  const swings = doorSwings(plan);
  return plan.placed.flatMap((placed, k) => {
    const stretch = site.has(placed.wallIndex) ? null : builtStretch(level, placed.wallIndex);
    if (!stretch || placed.offset < stretch[0] || placed.offset + placed.width > stretch[1]) return [];
    const kind = leadsNowhere(placed, level) ? "window" : placed.kind;
    const { sill, height } = sillAndHeight(kind, wallHeight, params);
    const swing = kind === "door" && swings[k];
    return {
      id: `O${storey.index}-${k}`,
      kind,
      wallId: wallId(storey.index, placed.wallIndex),
      offset: round(placed.offset - stretch[0], 3),
      width: round(placed.width, 3),
      sill: round(sill, 3),
      height: round(height, 3),
      center: placed.center,
      sourceIds: placed.sourceIds,
      ...(swing && { swing }),
    };
  });
}

/** Over the front door of a repeated plan there is a window, and under it, too. */
const leadsNowhere = (opening: PlacedOpening, { plan, isGround, showsGarden }: StoreyPlan): boolean =>
  opening.kind === "door" && !isGround && showsGarden && wayOut(opening, plan) !== null;

/** For each placed opening; undefined for windows, and for doors without an arc. */
const doorSwings = rememberPerPlan(({ placed, axes, col }) => {
  const arcsNear = findByPlace(col.doorArcs, ({ center }) => boxOfLine(center));
  return placed.map((opening) => {
    if (opening.kind !== "door") return undefined;
    const wall = axes[opening.wallIndex];
    const start = along(wall.start, wallDirection(wall), opening.offset);
    const end = along(start, wallDirection(wall), opening.width);
    return doorSwing(opening, wall, arcsNear(boxOfLine(start, end), HINGE_REACH));
  });
});

function sillAndHeight(kind: Opening["kind"], wallHeight: number, params: BuildParams) {
  const { doorHeight, windowSill, windowHeight, plan3d } = params;
  const cut = cutHeight(params);
  if (cut !== null) {
    const sill = kind === "door" ? 0 : round(Math.min(windowSill, 0.6 * cut), 2);
    // A cut as high as a room under a ceiling leaves a lintel above the openings.
    const hasLintel = plan3d?.ceiling && cut >= 2.4;
    const head = hasLintel ? Math.min(wallHeight - 0.1, Math.max(doorHeight, windowSill + windowHeight)) : wallHeight;
    return { sill, height: head - sill };
  }
  if (kind === "door") return { sill: 0, height: Math.min(doorHeight, wallHeight - 0.1) };
  const sill = Math.min(windowSill, wallHeight - 0.5);
  return { sill, height: Math.min(windowHeight, wallHeight - sill - 0.1) };
}
