import { explodeInsert } from "../../dxf/explode";
import type { DxfEntity, DxfModel } from "../../dxf/model";
import type { Segment } from "../../geometry/segment";
import { dist, dot, norm, type Point, sub } from "../../geometry/vector";
import { hiddenLayers, shownDrawing } from "../../interpretation/hiddenLayers";
import type { LayerRole } from "../../interpretation/layerRoles";
import type { Interpretation, LayerAssignment } from "../../interpretation/record";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { spanOf } from "../openings/symbolPlaces";
import { cutLines } from "../plan/cutLines";
import { isDoorArc } from "../plan/doorArc";
import { withoutCrowds } from "../plan/drawnOnce";
import { entityToPoints, entityToSegments, type PointMap } from "../plan/flatten";
import type { PlanSegment } from "../plan/types";
import { betterBlockRole, betterLayerRole } from "./foreignNames";
import { withFurniture } from "./furnitureBlocks";
import { openingRoles } from "./openingRoles";
import { commonThicknesses, distToStrip, networks, type Strip, stripsLength, wallStrips } from "./wallStrips";

const WALL_ROLES: readonly LayerRole[] = ["wall", "wall_partition"];
/** Roles that rest on no keyword. */
const UNSETTLED = 0.4;
const COMPLETES = 0.5;
/** CAD programs keep the ends of dimensions here. */
const NOT_PRINTED = "defpoints";
const NOTE = "από τις γραμμές του σχεδίου";

/** The record with the roles that the drawing's own lines tell, where names mislead or say nothing. */
export function judgeRoles(drawing: DxfModel, named: Interpretation): Interpretation {
  const hidden = hiddenLayers(drawing);
  const model = shownDrawing(drawing);
  const layers = named.layers.map((layer): LayerAssignment => {
    const role = betterLayerRole(layer.name, layer.role, layer.confidence);
    return role ? { name: layer.name, role, confidence: 0.6 } : layer;
  });
  const blocks = withFurniture(
    named.blocks.map((block) => ({ ...block, role: betterBlockRole(block.name, block.role) })),
    model,
    named.units.toMeters,
  );
  const better = { ...named, layers, blocks };
  const shown = linesOf(model, better);
  const walls = wallLayers(layers, shown, hidden);
  if (!walls) return better;
  const strips = wallStrips([...walls.keys()].flatMap((name) => shown.lines.get(name) ?? []));
  const others = layers.filter(({ name }) => !walls.has(name) && !hidden.has(name));
  const openings = openingRoles(model, named.units.toMeters, others, blocks, strips.filter(commonThicknesses(strips)));
  const isNamed = (kind: LayerRole) => layers.some(({ role, confidence }) => role === kind && confidence > COMPLETES);
  return {
    ...better,
    layers: layers.map((layer): LayerAssignment => {
      const isWall = WALL_ROLES.includes(layer.role);
      const confidence = walls.get(layer.name);
      if (confidence)
        return isWall && layer.confidence >= confidence
          ? layer
          : { name: layer.name, role: "wall", confidence, note: NOTE };
      const opening = openings.layers.get(layer.name);
      if (opening && !isNamed(opening)) return { name: layer.name, role: opening, confidence: COMPLETES, note: NOTE };
      return isWall || hidden.has(layer.name)
        ? { name: layer.name, role: "ignore", confidence: UNSETTLED, note: NOTE }
        : layer;
    }),
    blocks: blocks.map((block) => {
      const role = openings.blocks.get(block.name);
      return role ? { ...block, role, note: NOTE } : block;
    }),
  };
}

interface Measured {
  name: string;
  lines: Segment[];
  length: number;
  strips: Strip[];
  /** Share of its lines that are faces of strips. */
  share: number;
}

/** The names of the layers that hold walls, each with its confidence; null when their lines don't tell. */
function wallLayers(
  layers: readonly LayerAssignment[],
  { lines, openings }: ShownLines,
  hidden: ReadonlySet<string>,
): Map<string, number> | null {
  const shown = layers.filter(({ name }) => !hidden.has(name));
  const measuredOf = (name: string) => measure(name, lines.get(name) ?? []);
  const named = shown.filter(({ role, confidence }) => WALL_ROLES.includes(role) && confidence > UNSETTLED);
  const unsettled = shown
    .filter(({ role, confidence }) => confidence <= UNSETTLED && (role === "ignore" || role === "wall"))
    .filter(({ name }) => name.toLowerCase() !== NOT_PRINTED)
    .map(({ name }) => measuredOf(name));
  const walls = named.map(({ name }) => measuredOf(name));
  const confidences = new Map(named.map(({ name, confidence }) => [name, confidence]));
  if (stripsLength(walls.flatMap(({ strips }) => strips)) < LEAST) {
    // Walls may be drawn as single lines.
    if (walls.reduce((sum, { length }) => sum + length, 0) > SINGLE_LINES) return confidences;
    const best = unsettled.filter(isWallLike).sort((a, b) => weight(b) - weight(a))[0];
    if (!best) return null;
    walls.push(best);
    // There may be frames and furniture among its walls.
    confidences.set(best.name, UNSETTLED);
  }
  const held = jambsIn(walls);
  const free = openings.filter((opening) => held(opening) < 2);
  const known = stripsLength(walls.flatMap(({ strips }) => strips));
  const least = named.length > 0 ? known : LEAST_SHARE * known;
  for (const layer of unsettled) {
    if (walls.includes(layer)) continue;
    const own = jambsIn([layer]);
    // The house may be drawn beside the walls that were named, among other things.
    const isHouse =
      layer.share > 0.45 && stripsLength(layer.strips) > least && free.filter(own).length >= FEWEST_OPENINGS;
    if (!isHouse && !completes(walls, layer)) continue;
    walls.push(layer);
    confidences.set(layer.name, COMPLETES);
  }
  for (const { name } of shown.filter(({ role }) => role === "door" || role === "window"))
    if (holdsWalls(measuredOf(name), walls)) confidences.set(name, COMPLETES);
  return confidences;
}

/** Whether walls were drawn while the layer of the openings was the current one: as thick as the others, and round corners. */
function holdsWalls({ strips }: Measured, walls: readonly Measured[]): boolean {
  const known = walls.flatMap((layer) => layer.strips);
  const turning = networks(strips.filter(commonThicknesses(known))).filter(([first, ...others]) =>
    others.some((strip) => Math.abs(dot(norm(sub(strip.b, strip.a)), norm(sub(first.b, first.a)))) < 0.1),
  );
  return stripsLength(turning.flat()) > LEAST_SHARE * stripsLength(known);
}

const FEWEST_OPENINGS = 3;
/** Of the walls that are known, where no name has told them. */
const LEAST_SHARE = 0.2;

/** How many of an opening's jambs the layers' walls hold. */
function jambsIn(layers: readonly Measured[]): (opening: Segment) => number {
  const strips = layers.flatMap((layer) => layer.strips.filter(commonThicknesses(layer.strips)));
  const near = findByPlace(strips, ({ a, b }) => boxOfLine(a, b));
  const isAtWall = (p: Point) =>
    near(boxOfLine(p), 0.5).some((strip) => distToStrip(p, strip) < strip.thickness / 2 + AT_JAMB);
  return ({ a, b }) => [a, b].filter(isAtWall).length;
}

/** Metres. Hinges stand before the wall, and sills reach beyond the jambs. */
const AT_JAMB = 0.15;

/** Metres of strips below which a layer shows no building. */
const LEAST = 4;

/** Metres of lines on layers named walls that are enough for a house. */
const SINGLE_LINES = 15;

const isWallLike = ({ strips, share }: Measured) => share >= 0.15 && stripsLength(strips) >= LEAST;

/** Walls have few thicknesses. Frames and title blocks are a few long strips that touch nothing else. */
const weight = ({ strips, share }: Measured): number => {
  const walls = networks(strips)
    .filter((network) => network.length > 1 && !isFrame(network))
    .flat();
  const common = stripsLength(walls.filter(commonThicknesses(walls)));
  return common * (share * (common / (stripsLength(walls) || 1))) ** 2;
};

const isFrame = (network: readonly Strip[]) => network.length <= 8 && stripsLength(network) / network.length > 8;

function measure(name: string, lines: Segment[]): Measured {
  const strips = wallStrips(lines);
  const length = lines.reduce((sum, { a, b }) => sum + dist(a, b), 0);
  const faces = new Set(strips.flatMap((strip) => strip.faces));
  const faced = [...faces].reduce((sum, i) => sum + dist(lines[i].a, lines[i].b), 0);
  return { name, lines, length, strips, share: length > 0 ? faced / length : 0 };
}

/** Whether the layer holds the other face of walls that have only one so far. */
function completes(walls: readonly Measured[], layer: Measured): boolean {
  if (layer.length < LEAST) return false;
  const single = walls.flatMap(({ lines, strips }) => {
    const faces = new Set(strips.flatMap((strip) => strip.faces));
    return lines.filter((_, i) => !faces.has(i));
  });
  const isShared = ({ faces: [low, high] }: Strip) => low < single.length !== high < single.length;
  const faced = stripsLength(wallStrips([...single, ...layer.lines]).filter(isShared));
  const all = walls.reduce((sum, { length }) => sum + length, 0);
  return faced >= LEAST && faced >= 0.4 * layer.length && faced >= 0.15 * all;
}

const MOST_LINES = 100_000;

interface ShownLines {
  /** By layer, in metres. */
  lines: Map<string, Segment[]>;
  /** From jamb to jamb; of doors that swing only the hinge. */
  openings: Segment[];
}

/** The straight lines of a drawing; symbols with a meaning of their own are left out. */
function linesOf(model: DxfModel, interp: Interpretation): ShownLines {
  const scale = interp.units.toMeters;
  const map: PointMap = ([x, y]) => [x * scale, y * scale];
  const roles = new Map(interp.blocks.map(({ name, role }) => [name, role]));
  const lines = new Map<string, PlanSegment[]>();
  const openings: Segment[] = [];
  let count = 0;
  const add = (entity: DxfEntity) => {
    if (count > MOST_LINES) return;
    if (entity.kind === "insert") {
      const role = roles.get(entity.name) ?? "other";
      if (role === "other") explodeInsert(entity, model.blocks).forEach(add);
      else if (role === "door") explodeInsert(entity, model.blocks).forEach(addHinge);
      else if (role === "window") {
        const points = explodeInsert(entity, model.blocks).flatMap((member) => entityToPoints(member, map));
        if (points.length > 1) openings.push(spanOf(points));
      }
      return;
    }
    addHinge(entity);
    if (entity.kind !== "line" && entity.kind !== "polyline") return;
    const own = lines.get(entity.layer) ?? [];
    lines.set(entity.layer, own);
    for (const segment of entityToSegments(entity, map)) {
      own.push(segment);
      count++;
    }
  };
  const addHinge = (entity: DxfEntity) => {
    if (!isDoorArc(entity, scale) || entity.kind !== "arc") return;
    const hinge = map(entity.center);
    openings.push({ a: hinge, b: hinge });
  };
  model.entities.forEach(add);
  for (const [layer, own] of lines) lines.set(layer, withoutCrowds(cutLines(own)));
  return { lines, openings };
}
