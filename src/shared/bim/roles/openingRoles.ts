import { explodeInsert } from "../../dxf/explode";
import type { DxfEntity, DxfModel, InsertEntity } from "../../dxf/model";
import { orientedBBox } from "../../geometry/hull";
import type { Segment } from "../../geometry/segment";
import { dist, dot, norm, perp, sub } from "../../geometry/vector";
import type { BlockAssignment, LayerAssignment, OpeningKind } from "../../interpretation/record";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { withoutLeaves } from "../openings/leaves";
import { swingOf } from "../plan/doorArc";
import { entityToPoints, entityToSegments, type PointMap } from "../plan/flatten";
import type { DoorArc, PlanSegment } from "../plan/types";
import { networks, type Strip, stripsLength, wallStrips } from "./wallStrips";

/** Metres beyond a wall's end: there an opening may lie in its line. */
const WIDEST_OPENING = 3;
const TOUCH = 0.05;
const LEAST_WALL = 4;
/** Of a layer's lines. */
const MOST = 0.7;

/** The wall in whose line something lies: inside it, or in one of its gaps. */
function findWall(walls: readonly Strip[]): (line: Segment) => Strip | undefined {
  const near = findByPlace(walls, ({ a, b }) => boxOfLine(a, b));
  return ({ a, b }) =>
    near(boxOfLine(a, b), WIDEST_OPENING).find((wall) => {
      const along = norm(sub(wall.b, wall.a));
      return [a, b].every((p) => {
        const offset = sub(p, wall.a);
        const position = dot(offset, along);
        return (
          Math.abs(dot(offset, perp(along))) < wall.thickness / 2 + TOUCH &&
          position > -WIDEST_OPENING &&
          position < wall.length + WIDEST_OPENING
        );
      });
    });
}

/**
 * The layers and blocks whose names say nothing, but which hold openings: their lines lie in the line of walls, or are
 * the leaves of doors that swing.
 */
export function openingRoles(
  model: DxfModel,
  toMeters: number,
  layers: readonly LayerAssignment[],
  blocks: readonly BlockAssignment[],
  walls: readonly Strip[],
): { layers: Map<string, OpeningKind>; blocks: Map<string, OpeningKind> } {
  const map: PointMap = ([x, y]) => [x * toMeters, y * toMeters];
  const wallAt = findWall(walls);
  const kindOf = (entities: readonly DxfEntity[]): OpeningKind | null => {
    const swings = entities.map((entity) => swingOf(entity, map, toMeters)).filter((swing) => swing !== null);
    const lines = entities.flatMap((entity) =>
      entity.kind === "line" || entity.kind === "polyline" ? entityToSegments(entity, map) : [],
    );
    return kindOfLines(lines, swings, wallAt);
  };

  const unknownLayers = new Set(layers.filter(isUnknown).map(({ name }) => name));
  const onLayers = new Map<string, DxfEntity[]>();
  for (const entity of model.entities) {
    if (entity.kind === "insert" || !unknownLayers.has(entity.layer)) continue;
    const own = onLayers.get(entity.layer);
    if (own) own.push(entity);
    else onLayers.set(entity.layer, [entity]);
  }
  const unknownBlocks = new Set(blocks.filter(({ role }) => role === "other").map(({ name }) => name));
  const placed = new Map<string, InsertEntity[]>();
  for (const entity of model.entities) {
    if (entity.kind !== "insert" || !unknownBlocks.has(entity.name)) continue;
    const own = placed.get(entity.name);
    if (own) own.push(entity);
    else placed.set(entity.name, [entity]);
  }
  return {
    layers: kindsOf(onLayers, kindOf),
    blocks: kindsOf(placed, ([insert]) => {
      const members = explodeInsert(insert, model.blocks);
      if (members.length > MOST_MEMBERS) return null;
      const { width, height } = orientedBBox(members.flatMap((member) => entityToPoints(member, map)));
      const isSymbol = Math.max(width, height) < LARGEST_SYMBOL;
      // Beams and posts lie in walls, too.
      return isSymbol && kindOf(members.map((member) => ({ ...member, layer: "" }))) === "door" ? "door" : null;
    }),
  };
}

const MOST_MEMBERS = 200;
/** Metres. */
const LARGEST_SYMBOL = 6;

/** The longest layer passes for walls as long as nothing else does. */
const isUnknown = ({ role, confidence }: LayerAssignment): boolean =>
  (role === "ignore" || role === "wall") && confidence <= 0.4;

function kindsOf<T>(things: ReadonlyMap<string, T[]>, kindOf: (of: T[]) => OpeningKind | null) {
  const kinds = new Map<string, OpeningKind>();
  for (const [name, own] of things) {
    const kind = kindOf(own);
    if (kind) kinds.set(name, kind);
  }
  return kinds;
}

function kindOfLines(
  lines: readonly PlanSegment[],
  swings: readonly DoorArc[],
  wallAt: (line: Segment) => Strip | undefined,
): OpeningKind | null {
  const still = withoutLeaves(lines, swings);
  const inWalls = still.flatMap((line) => {
    const wall = wallAt(line);
    return wall ? [{ line, wall }] : [];
  });
  const [all, open, set] = [lines, still, inWalls.map(({ line }) => line)].map((some) =>
    some.reduce((sum, { a, b }) => sum + dist(a, b), 0),
  );
  // Doors that hold nothing but their leaves.
  if (swings.length > 0 && lines.length > still.length && open < (1 - MOST) * all) return "door";
  // Walls of their own turn corners.
  const turning = networks(wallStrips(still)).filter((group) => group.some((strip) => crosses(strip, group[0])));
  if (stripsLength(turning.flat()) > LEAST_WALL) return null;
  const jambs = inWalls.filter(({ line, wall }) => crosses(line, wall)).length;
  return jambs >= 2 && set > MOST * open ? "window" : null;
}

const crosses = ({ a, b }: Segment, wall: Strip): boolean =>
  dist(a, b) > wall.thickness / 2 && Math.abs(dot(norm(sub(b, a)), norm(sub(wall.b, wall.a)))) < 0.1;
