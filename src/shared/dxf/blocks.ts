import { type BBox, bboxOfPoints, bboxUnion } from "../geometry/box";
import { arcPoints, bulgePolyline } from "../geometry/curve";
import type { Point } from "../geometry/vector";
import { type BlockDef, type Blocks, blockOf, type DxfEntity, type InsertEntity } from "./model";

/** The points that stand for an entity's extent. */
export function entityPoints(entity: DxfEntity, blocks: Blocks = {}): Point[] {
  switch (entity.kind) {
    case "line":
      return [entity.a, entity.b];
    case "polyline":
      return bulgePolyline(entity.points, entity.bulges, entity.closed);
    case "arc":
      return arcPoints(entity.center, entity.radius, entity.startAngle, entity.endAngle, 16);
    case "circle":
      return arcPoints(entity.center, entity.radius, 0, 2 * Math.PI, 16);
    case "hatch":
      return entity.loops.flat();
    case "insert": {
      const def = blockOf(blocks, entity.name);
      return def ? transformBlockCorners(entity, def) : [entity.position];
    }
    case "text":
    case "point":
      return [entity.position];
    case "dimension":
    case "other":
      return [];
  }
}

/** Where an insertion puts a point of its block. */
export const transformBlockPoint = (p: Readonly<Point>, insert: InsertEntity, def: BlockDef): Point =>
  placement(insert, def)(p);

/** The corners of the block's extent as inserted; the insertion point for a block without extent. */
export function transformBlockCorners(insert: InsertEntity, def: BlockDef): Point[] {
  if (!def.bbox) return [insert.position];
  const { minX, minY, maxX, maxY } = def.bbox;
  const corners: Point[] = [
    [minX, minY],
    [maxX, minY],
    [maxX, maxY],
    [minX, maxY],
  ];
  return corners.map(placement(insert, def));
}

export function placement(insert: InsertEntity, def: BlockDef): (p: Readonly<Point>) => Point {
  const [baseX, baseY] = def.basePoint;
  const [scaleX, scaleY] = insert.scale;
  const [x, y] = insert.position;
  const cos = Math.cos(insert.rotation);
  const sin = Math.sin(insert.rotation);
  return (p) => {
    const px = (p[0] - baseX) * scaleX;
    const py = (p[1] - baseY) * scaleY;
    return [x + px * cos - py * sin, y + px * sin + py * cos];
  };
}

/**
 * Fills in the extents and layers of all definitions. An insertion takes the extent that its block has so far, so
 * three passes are exact for blocks nested three deep, in whatever order they stand.
 */
export function measureBlocks(blocks: Blocks): void {
  const definitions = Object.values(blocks).map((def) => {
    const inserts = def.entities.filter((entity) => entity.kind === "insert");
    const own = extentOf(def.entities.filter((entity) => entity.kind !== "insert"));
    def.layersUsed = [...new Set(def.entities.map((entity) => entity.layer))];
    return { def, own, inserts };
  });
  for (let pass = 0; pass < 3; pass++) {
    for (const { def, own, inserts } of definitions) def.bbox = bboxUnion(own, extentOf(inserts, blocks));
  }
}

function extentOf(entities: readonly DxfEntity[], blocks?: Blocks): BBox | null {
  let extent: BBox | null = null;
  for (const entity of entities) extent = bboxUnion(extent, bboxOfPoints(entityPoints(entity, blocks)));
  return extent;
}
