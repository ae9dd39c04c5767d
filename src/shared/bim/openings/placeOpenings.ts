import { type BBox, bboxCenter, bboxOfPoints, bboxSize } from "../../geometry/box";
import { lineSignedDist, projParam } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import type { OpeningKind } from "../../interpretation/record";
import { counted } from "../../text/counted";
import type { OpeningCluster } from "../plan/types";
import { type Axis, distToWall, wallLength } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";

/** Of a plan or of the model. */
type Wall = Axis & Pick<WallAxis, "thickness">;

/** An opening on a wall; lengths are metres along the axis. */
export interface PlacedOpening {
  kind: OpeningKind;
  /** Position in the list of walls. */
  wallIndex: number;
  /** From the wall's start to the near end of the opening. */
  offset: number;
  width: number;
  /** The middle of the symbol, not moved onto the wall: the user's corrections find the opening by it. */
  center: Point;
  sourceIds: number[];
  /** Placed by the user. */
  isManual?: true;
}

export const isManual = (cluster: OpeningCluster): boolean => cluster.blockName?.startsWith("manual:") ?? false;

/** Puts every opening symbol on the nearest wall. Says in a warning how many found none. */
export function placeOpenings(
  clusters: readonly OpeningCluster[],
  walls: readonly WallAxis[],
  warnings: string[],
): PlacedOpening[] {
  const index = new WallIndex(walls);
  const onWall = new Map<number, PlacedOpening[]>();
  let unplaced = 0;
  for (const cluster of clusters) {
    if (cluster.points.length === 0) continue;
    const opening = placeOpening(cluster, index);
    if (!opening) {
      unplaced++;
      continue;
    }
    const others = onWall.get(opening.wallIndex);
    if (others) others.push(opening);
    else onWall.set(opening.wallIndex, [opening]);
  }
  if (unplaced > 0) {
    const left = counted(unplaced, "άνοιγμα δεν αντιστοιχίστηκε", "ανοίγματα δεν αντιστοιχίστηκαν");
    warnings.push(`${left} σε τοίχο (απόσταση μεγάλη ή τοίχος δεν αναγνωρίστηκε).`);
  }
  return [...onWall.values()].flatMap(withoutOverlaps);
}

/** Where one symbol puts its opening; null when no wall is near. */
export function placeOpening(cluster: OpeningCluster, index: WallIndex<Wall>): PlacedOpening | null {
  const box = bboxOfPoints(cluster.points);
  const place = bboxOfPoints(cluster.jambs ?? cluster.points);
  const wallIndex = place ? nearestWall(place, index) : -1;
  if (!box || wallIndex < 0) return null;
  const wall = index.walls[wallIndex];
  const extent = extentOnWall(cluster.jambs ?? cluster.points, wall);
  if (!extent || isStray(cluster, extent)) return null;

  const length = wallLength(wall);
  let width = openingWidth(cluster, extent[1] - extent[0]);
  let offset = Math.max(0.02, (extent[0] + extent[1]) / 2 - width / 2);
  if (offset + width > length - 0.02) offset = Math.max(0.02, length - 0.02 - width);
  // An opening may not fill the whole wall.
  if (width > length - 0.04) {
    width = Math.max(0.4, length - 0.04);
    offset = 0.02;
  }
  return {
    kind: cluster.kind,
    wallIndex,
    offset,
    width,
    center: bboxCenter(box),
    sourceIds: cluster.sourceIds,
    ...(isManual(cluster) && { isManual: true }),
  };
}

/** A single line square to a wall: a step or a handrail before it, or what was left of a jamb in it. */
const isStray = ({ kind, jambs, segLengths }: OpeningCluster, [from, to]: [number, number]): boolean =>
  kind === "window" && !jambs && segLengths.length === 1 && to - from < 0.1;

/** The larger the symbol, the farther its middle may lie from its wall: a door's swing pulls it away. */
function nearestWall(box: BBox, index: WallIndex<Wall>): number {
  const center = bboxCenter(box);
  const reach = Math.max(0.25, Math.min(1.2, 0.6 * Math.max(...bboxSize(box))));
  let nearest = -1;
  let best = Number.POSITIVE_INFINITY;
  for (const place of index.placesNear(reach + index.thickest / 2, center)) {
    const wall = index.walls[place];
    const distance = distToWall(center, wall);
    if (distance < best && distance <= wall.thickness / 2 + reach) {
      best = distance;
      nearest = place;
    }
  }
  return nearest;
}

function extentOnWall(points: readonly Point[], wall: Wall): [number, number] | null {
  let from = Number.POSITIVE_INFINITY;
  let to = Number.NEGATIVE_INFINITY;
  for (const point of points) {
    if (Math.abs(lineSignedDist(wall.start, wall.end, point)) > wall.thickness / 2 + 1.5) continue;
    const position = projParam(wall.start, wall.end, point);
    from = Math.min(from, position);
    to = Math.max(to, position);
  }
  return from <= to ? [from, to] : null;
}

function openingWidth(cluster: OpeningCluster, extent: number): number {
  const isGiven = isManual(cluster) || cluster.blockName?.startsWith("gap:");
  const ownWidth = cluster.jambs ? extent : symbolWidth(cluster, extent);
  const width = isGiven && cluster.segLengths.length > 0 ? cluster.segLengths[0] : ownWidth;
  return Math.min(cluster.jambs ? 60 : cluster.kind === "door" ? 3 : 6, Math.max(0.5, width));
}

/** A door's leaf tells its width better than its symbol, whose frame and handle stick out. */
function symbolWidth({ kind, arcRadii }: OpeningCluster, extent: number): number {
  if (kind !== "door" || arcRadii.length === 0) return extent;
  const leaf = Math.max(...arcRadii);
  const width = arcRadii.length >= 2 ? Math.min(2 * leaf, extent + 0.05) : leaf;
  return width > 0.5 && width < extent + 0.3 ? width : extent;
}

/** Of two openings in one place the wider stays. */
function withoutOverlaps(openings: readonly PlacedOpening[]): PlacedOpening[] {
  const kept: PlacedOpening[] = [];
  for (const opening of openings.toSorted((a, b) => a.offset - b.offset)) {
    const last = kept.at(-1);
    if (!last || !overlap(last, opening)) kept.push(opening);
    else if (opening.width > last.width) kept[kept.length - 1] = opening;
  }
  return kept;
}

export const overlap = (a: PlacedOpening, b: PlacedOpening): boolean =>
  a.wallIndex === b.wallIndex && a.offset < b.offset + b.width - 0.01 && b.offset < a.offset + a.width - 0.01;
