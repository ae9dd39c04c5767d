import { boxOfLine } from "../../../shared/bim/geometry/boxIndex";
import type { BimModel, Furniture } from "../../../shared/bim/model";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { type BBox, bboxCenter, bboxSize } from "../../../shared/geometry/box";
import { distPointSeg } from "../../../shared/geometry/segment";
import { add, dist, type Point, rotate, sub } from "../../../shared/geometry/vector";
import { perRecord } from "../../../shared/perRecord";
import { BACK } from "../../../shared/reading/furniture/vocabulary";

/** Where a piece has its back, in its own frame. The others look the same from each side. */
const BACKS = new Map<string, Point>(
  [...BACK, ["chair", "short"] as const].map(([kind, side]) => [kind, side === "short" ? [-1, 0] : [0, 1]]),
);

const TABLES = new Set(["table", "desk", "round_table"]);
/** Metres from the middle of a chair to the edge of its table. */
const AT_TABLE = 0.6;

/** A side that is hardly shorter than the other may be the length of the piece as well. */
const NEARLY_SQUARE = 0.85;

type Place = NonNullable<Furniture["placed"]>;

/**
 * The furniture of a model, each piece the way round that people put it: its back to the nearest wall, a chair to its
 * table. The blocks of a drawing only tell how much room they take; pieces of a furnished plan know their place.
 */
export const turnedFurniture = perRecord((bim: BimModel): readonly Furniture[] => {
  const tables = bim.furniture.filter(({ kind }) => TABLES.has(kind));
  return bim.furniture.map((piece) => {
    const back = BACKS.get(piece.kind);
    if (piece.placed || !back) return piece;
    const center = bboxCenter(piece.bbox);
    const [width, depth] = bboxSize(piece.bbox);
    const places = [0, 1, 2, 3]
      .map(
        (quarters): Place => ({
          center,
          size: quarters % 2 === 0 ? [width, depth] : [depth, width],
          angle: (quarters * Math.PI) / 2,
        }),
      )
      .filter(({ size: [long, deep] }) => long >= NEARLY_SQUARE * deep);
    const table = piece.kind === "chair" ? tables.find((one) => isAt(one, piece)) : undefined;
    const misfit = ({ size, angle }: Place): number => {
      const toBack = rotate([(back[0] * size[0]) / 2, (back[1] * size[1]) / 2], angle);
      return table ? fromBox(sub(center, toBack), table.bbox) : fromWall(add(center, toBack), piece.storey, bim);
    };
    const fits = places.map(misfit);
    return { ...piece, placed: places[fits.indexOf(Math.min(...fits))] };
  });
});

const isAt = (table: Furniture, { bbox, storey }: Furniture): boolean =>
  table.storey === storey && fromBox(bboxCenter(bbox), table.bbox) < AT_TABLE;

const fromBox = (p: Point, { minX, minY, maxX, maxY }: BBox): number =>
  dist(p, [Math.min(maxX, Math.max(minX, p[0])), Math.min(maxY, Math.max(minY, p[1]))]);

/** How far round a piece a wall is looked for, metres. */
const WALL_REACH = 3;

function fromWall(p: Point, storey: number, bim: BimModel): number {
  const walls = modelIndex(bim).wallsNear(storey, boxOfLine(p), WALL_REACH);
  return Math.min(WALL_REACH, ...walls.map(({ start, end, thickness }) => distPointSeg(p, start, end) - thickness / 2));
}
