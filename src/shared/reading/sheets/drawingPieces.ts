import type { DxfModel } from "../../dxf/model";
import { guessUnits } from "../../dxf/units";
import { bboxUnion } from "../../geometry/box";
import { bboxGap, bboxSide, inRows } from "./boxes";
import { components, GAP } from "./components";
import type { EntityGroup } from "./footprints";
import type { DrawingRegion, SplitOptions } from "./splitDrawing";

export interface DrawingPiece extends DrawingRegion {
  /** The number that it is shown with, from 1. */
  n: number;
}

export interface DrawingPieces {
  pieces: DrawingPiece[];
  /** What is too small for a number. */
  loose: DrawingRegion[];
  toMeters: number;
  notes: string[];
}

/** Everything on a sheet that hangs together, numbered in reading order. */
export function drawingPieces(
  dxf: DxfModel,
  { toMeters = guessUnits(dxf).toMeters, gapM = GAP, max = 40 }: SplitOptions & { max?: number } = {},
): DrawingPieces {
  const notes: string[] = [];
  const groups = components(dxf, toMeters, gapM, notes).comps.filter(({ sheets }) => !sheets);
  const smallest = 2 / (toMeters || 1);
  const numbered = new Set(
    groups
      .filter(
        ({ ids, bbox, cells, drawn }) => drawn > 0 && ids.length >= 3 && (bboxSide(bbox) >= smallest || cells >= 8),
      )
      .sort((a, b) => b.cells - a.cells)
      .slice(0, max),
  );
  const region = ({ bbox, ids }: EntityGroup, index: number): DrawingRegion => ({
    index,
    bbox,
    entityIds: ids.map((i) => dxf.entities[i].id),
  });
  return {
    pieces: inRows([...numbered], 0.5).map((group, i) => ({ ...region(group, i), n: i + 1 })),
    loose: groups.filter((group) => !numbered.has(group)).map(region),
    toMeters,
    notes,
  };
}

/** One region for each list of piece numbers; a loose bit joins the region that it is nearest to for its size. */
export function groupPieces(
  pieces: readonly DrawingPiece[],
  loose: readonly DrawingRegion[],
  groups: readonly (readonly number[])[],
  toMeters: number,
  attachM = 6,
): DrawingRegion[] {
  const byNumber = new Map(pieces.map((piece) => [piece.n, piece]));
  const regions: DrawingRegion[] = [];
  for (const numbers of groups) {
    const members = numbers.flatMap((n) => byNumber.get(n) ?? []);
    if (members.length === 0) continue;
    const bbox = members.reduce((box, piece) => bboxUnion(box, piece.bbox) ?? box, members[0].bbox);
    regions.push({ index: regions.length, bbox, entityIds: members.flatMap(({ entityIds }) => entityIds) });
  }
  const near = attachM / (toMeters || 1);
  const reaches = regions.map(({ bbox }) => ({ bbox, reach: Math.max(near, 0.3 * bboxSide(bbox)) }));
  for (const bit of loose) {
    let best = -1;
    let least = Number.POSITIVE_INFINITY;
    reaches.forEach(({ bbox, reach }, i) => {
      const share = bboxGap(bit.bbox, bbox) / reach;
      if (share <= 1 && share < least) [best, least] = [i, share];
    });
    const region = regions[best];
    if (!region) continue;
    for (const id of bit.entityIds) region.entityIds.push(id);
    region.bbox = bboxUnion(region.bbox, bit.bbox) ?? region.bbox;
  }
  return regions;
}
