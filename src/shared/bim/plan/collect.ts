import { explodeInsert } from "../../dxf/explode";
import type { DxfEntity, DxfModel, InsertEntity, TextEntity } from "../../dxf/model";
import { bboxCenter } from "../../geometry/box";
import type { Point } from "../../geometry/vector";
import { heuristicLayerRole } from "../../interpretation/heuristic";
import { unseenLayers, withoutLayers } from "../../interpretation/hiddenLayers";
import type { LayerRole } from "../../interpretation/layerRoles";
import { parseLevelText } from "../../interpretation/levelText";
import type { AddedOpening, Interpretation, OpeningKind } from "../../interpretation/record";
import { betterLayerRole } from "../roles/foreignNames";
import { clusterByBBox } from "./cluster";
import { cutLines } from "./cutLines";
import { doorArcOf, doorParts, isDoorArc, swingOf, withoutShallowArcs } from "./doorArc";
import { drawnOnce, withoutCrowds } from "./drawnOnce";
import { emptyCollection } from "./emptyCollection";
import {
  entityClosedPolys,
  entityOpenPath,
  entityToPoints,
  entityToSegments,
  makePointMap,
  type PlanTransform,
  type PointMap,
} from "./flatten";
import { doorArcsOf, placeFurniture, placePlan, stairsOf } from "./knownPlan";
import { balconyOutlines, lineOutlines, outermost } from "./lineOutlines";
import { singleDoors } from "./singleDoors";
import type {
  OpeningCluster,
  PlanCollection,
  PlanPath,
  PlanPolygon,
  PlanSegment,
  PlanText,
  StairCluster,
} from "./types";

/**
 * Reads one floor's drawing through its interpretation: brings everything into model metres and sorts it by what its
 * layer or block means. The lists may be shared: don't change them.
 */
export function collect(
  dxf: DxfModel,
  interp: Interpretation,
  placement: Partial<Omit<PlanTransform, "scale">> = {},
): PlanCollection {
  const transform: PlanTransform = {
    scale: interp.units?.toMeters || 1,
    offset: placement.offset ?? [0, 0],
    rotationDeg: placement.rotationDeg ?? 0,
    center: placement.center ?? (dxf.bbox ? bboxCenter(dxf.bbox) : [0, 0]),
  };
  const { plan, corrected, rooms, furnitureItems, overrides } = interp;
  const drawn = drawnIn(dxf, interp, transform);
  const map = makePointMap(transform);
  const angle = (transform.rotationDeg * Math.PI) / 180;
  return {
    ...drawn,
    openings: [...drawn.openings, ...(overrides?.extraOpenings ?? []).map(openingOfUser)],
    roomTexts: rooms.map(({ name, position }) => ({ name, position: map(position) })),
    furnitureItems: furnitureItems ? placeFurniture(furnitureItems, map, transform.scale, angle) : null,
    ...(plan && {
      plan: placePlan(plan, map),
      doorArcs: [...doorArcsOf(plan, map, transform.scale), ...drawn.doorArcs],
      stairs: stairsOf(plan, map) ?? drawn.stairs,
    }),
    ...(corrected && { corrected: { ...placePlan(corrected, map), stairs: stairsOf(corrected, map) } }),
  };
}

interface Reading {
  /** What it rests on beside the drawing. */
  key: readonly unknown[];
  drawn: PlanCollection;
}

/** The latest reading of each drawing: most corrections of a plan ask nothing new of its lines. */
const latest = new WeakMap<DxfModel, Reading>();

/** What the drawing itself shows. */
function drawnIn(dxf: DxfModel, interp: Interpretation, transform: PlanTransform): PlanCollection {
  const { layers, blocks, overrides } = interp;
  const { scale, offset, rotationDeg, center } = transform;
  const ignored = overrides?.ignoredEntityIds ?? [];
  const key = [layers, blocks, scale, ...offset, rotationDeg, ...center, ignored.join()];
  const known = latest.get(dxf);
  if (known?.key.every((part, i) => part === key[i])) return known.drawn;
  const drawn = new Collector(dxf, interp, transform).collect();
  latest.set(dxf, { key, drawn });
  return drawn;
}

/** A layer without an entry means nothing. */
export const roleOfLayer = (roles: ReadonlyMap<string, LayerRole>, layer: string): LayerRole =>
  roles.get(layer) ?? "ignore";

const CLOSED_SHAPES = {
  column: "columnPolys",
  balcony: "balconyPolys",
  kitchen: "kitchenPolys",
  wardrobe: "wardrobePolys",
  pergola: "pergolaPolys",
  chimney: "chimneyPolys",
  skylight: "skylightPolys",
  pool: "poolPolys",
  planter: "planterPolys",
  paving: "pavingPolys",
} as const satisfies Partial<Record<LayerRole, keyof PlanCollection>>;

const PATHS = {
  railing: "railingPaths",
  parapet: "parapetPaths",
  fence: "fencePaths",
} as const satisfies Partial<Record<LayerRole, keyof PlanCollection>>;

const isKeyOf = <T extends object>(role: string, table: T): role is Extract<keyof T, string> =>
  Object.hasOwn(table, role);

/** The confidence of what a layer's name says outright. */
const NAMED = 0.7;

/** The loose lines are only searched for stairs and openings; a drawing with more of them hides none that matter. */
const MAX_LOOSE_SEGMENTS = 80_000;

/** Where the line that fills a gap in a hatch, or the back of a cupboard, is all there is of a wall's face. */
const MAY_HOLD_FACES: ReadonlySet<LayerRole> = new Set([
  "hatch",
  "furniture",
  "fixture",
  "stair",
  "slab_edge",
  "level",
  "dimension",
]);

/** Where arcs are the backs of chairs, basins, plants and winding stairs. */
const NO_DOORS: ReadonlySet<LayerRole> = new Set([
  "furniture",
  "fixture",
  "stair",
  "site",
  "planter",
  "paving",
  "pool",
]);

interface OpeningEntity {
  entity: DxfEntity;
  kind: OpeningKind;
}

class Collector {
  private readonly plan: PlanCollection;
  private readonly map: PointMap;
  private readonly scale: number;
  private readonly rotation: number;
  private readonly ignored: ReadonlySet<number>;
  /** What of the drawing is seen. */
  private readonly dxf: DxfModel;
  /** Layers whose level marks count as little as what else is on them. */
  private readonly unread: ReadonlySet<string>;
  private readonly unlisted = new Map<string, LayerRole>();
  private readonly openingEntities: OpeningEntity[] = [];
  private readonly stairEntities: DxfEntity[] = [];
  /** Of shapes that no single entity closes, by the list of those that one does. */
  private readonly openLines = new Map<PlanPolygon[], PlanSegment[]>();
  private readonly doorArcIds = new Set<number>();
  /** Layers of openings that no name calls windows. */
  private readonly mixedOpenings: ReadonlySet<string>;

  constructor(drawing: DxfModel, interp: Interpretation, transform: PlanTransform) {
    this.map = makePointMap(transform);
    this.scale = transform.scale;
    this.rotation = (transform.rotationDeg * Math.PI) / 180;
    this.ignored = new Set(interp.overrides?.ignoredEntityIds);
    this.mixedOpenings = new Set(
      interp.layers.filter(({ role, confidence }) => role === "window" && confidence < NAMED).map(({ name }) => name),
    );
    this.plan = emptyCollection(interp);
    this.dxf = withoutLayers(drawing, unseenLayers(drawing, this.plan.roles));
    const unread = interp.layers.filter(({ role, confidence }) => role === "ignore" && confidence === 1);
    this.unread = new Set(unread.map(({ name }) => name));
  }

  /** Takes one entity of the drawing itself. */
  private add(entity: DxfEntity): void {
    if (this.ignored.has(entity.id)) return;
    if (entity.kind === "text") this.addText(entity);
    else if (entity.kind === "insert") this.addInsert(entity);
    else {
      const role = roleOfLayer(this.plan.roles, entity.layer);
      for (const part of doorParts(entity, this.scale)) this.addByRole(part, role);
    }
  }

  collect(): PlanCollection {
    const { plan, dxf } = this;
    for (const entity of dxf.entities) this.add(entity);
    const drawn = [plan.wallSegments, plan.partitionSegments];
    const cut = drawn.map(cutLines);
    plan.dashedSegments = drawn.flatMap((lines, i) => (cut[i] === lines ? [] : lines.filter(({ dashed }) => dashed)));
    [plan.wallSegments, plan.partitionSegments] = cut.map((lines) => withoutCrowds(drawnOnce(lines, layerOf)));
    const lines = [plan.wallSegments, plan.partitionSegments, plan.doorLines, plan.glazing, plan.looseSegments];
    plan.swings = withoutShallowArcs(plan.swings, lines.flat());
    append(plan.openings, this.drawnOpenings());
    this.closeOutlines();
    plan.stairs = this.drawnStairs();
    return plan;
  }

  private addText(entity: TextEntity): void {
    const text = this.textOf(entity);
    this.plan.allTexts.push(text);
    const value = this.unread.has(text.layer) ? null : parseLevelText(text.text);
    if (value !== null) this.plan.levels.push({ value, position: text.position, text: text.text.trim() });
  }

  private textOf(entity: TextEntity): PlanText {
    const { text, position, rotation, height, layer } = entity;
    return {
      text,
      position: this.map(position),
      middle: this.map(middleOfText(entity)),
      angle: rotation + this.rotation,
      height: height * this.scale,
      layer,
    };
  }

  private addInsert(insert: InsertEntity): void {
    const { plan } = this;
    const role = plan.blockRoles.get(insert.name) ?? "other";
    const layerRole = roleOfLayer(plan.roles, insert.layer);
    const members = explodeInsert(insert, this.dxf.blocks).flatMap((member) => doorParts(member, this.scale));
    for (const member of members) if (member.kind === "text") plan.allTexts.push(this.textOf(member));
    if (role === "door" || layerRole === "door") this.addOpeningBlock(insert, members, "door");
    else if (role === "window" || layerRole === "window") {
      // A window block with a door's swing is a glazed door.
      const opens = members.some((member) => isDoorArc(member, this.scale));
      this.addOpeningBlock(insert, members, opens ? "door" : "window");
    } else if (isFurniture(role) || isFurniture(layerRole)) {
      const points = this.pointsOf(members);
      const ownRole = role !== "other" ? role : layerRole === "fixture" ? "fixture" : "furniture";
      if (points.length) plan.furniture.push({ name: insert.name, points, ids: idsOf(members), role: ownRole });
    } else if (role === "column") {
      for (const member of members) this.addClosedShapes(member, plan.columnPolys);
    } else if (layerRole === "stair") {
      this.stairEntities.push(...members);
    } else {
      for (const member of members) this.addByRole(member, this.roleOfPart(member));
    }
  }

  /** A layer that holds nothing but parts of blocks is listed nowhere: its name is all that tells of it. */
  private roleOfPart({ layer }: DxfEntity): LayerRole {
    const known = this.plan.roles.get(layer) ?? this.unlisted.get(layer);
    if (known) return known;
    const named = heuristicLayerRole(layer, {});
    const role = betterLayerRole(layer, named.role, named.confidence) ?? named.role;
    this.unlisted.set(layer, role);
    return role;
  }

  private addOpeningBlock(insert: InsertEntity, members: readonly DxfEntity[], kind: OpeningKind): void {
    for (const member of members) {
      this.addDoorArc(member);
      this.addSwing(member);
      if (member.kind !== "arc" && member.kind !== "circle")
        append(kind === "window" ? this.plan.glazing : this.plan.doorLines, entityToSegments(member, this.map));
    }
    const cluster = this.openingOf(kind, members);
    if (cluster.points.length) this.plan.openings.push({ ...cluster, blockName: insert.name });
  }

  private addSwing(entity: DxfEntity, isLoose = false): void {
    const swing = swingOf(entity, this.map, this.scale);
    if (swing) this.plan.swings.push({ ...swing, isLoose });
  }

  private addByRole(entity: DxfEntity, role: LayerRole): void {
    if (!NO_DOORS.has(role)) this.addSwing(entity, role !== "door");
    if (role === "window" && entity.kind !== "arc" && entity.kind !== "circle")
      append(this.plan.glazing, entityToSegments(entity, this.map));
    if (role === "door" && entity.kind !== "arc" && entity.kind !== "circle")
      append(this.plan.doorLines, entityToSegments(entity, this.map));
    if (role === "door" || role === "window") {
      // All placements of a block carry the ids of its definition, so a swing inside a block is listed only once.
      if (!this.doorArcIds.has(entity.id)) this.addDoorArc(entity);
      this.openingEntities.push({ entity, kind: role });
      return;
    }
    if (this.ignored.has(entity.id)) return;
    const { plan, map } = this;
    if (MAY_HOLD_FACES.has(role)) append(plan.otherSegments, entityToSegments(entity, map));
    if (role === "wall" || role === "wall_partition") this.addWall(entity, role === "wall_partition");
    else if (role === "stair") this.stairEntities.push(entity);
    else if (role === "beam") append(plan.beamSegments, entityToSegments(entity, map));
    else if (role === "ignore") this.addLoose(entity);
    else if (isKeyOf(role, CLOSED_SHAPES)) this.addClosedShapes(entity, plan[CLOSED_SHAPES[role]]);
    else if (isKeyOf(role, PATHS)) this.addPath(entity, plan[PATHS[role]]);
  }

  private addWall(entity: DxfEntity, partition: boolean): void {
    const { plan, map, scale, rotation } = this;
    // Doors are often drawn on the layer of their wall.
    if (this.addDoorArc(entity)) return;
    append(partition ? plan.partitionSegments : plan.wallSegments, entityToSegments(entity, map));
    if (entity.kind !== "arc" || entity.radius * scale < 0.3) return;
    plan.wallArcs.push({
      center: map(entity.center),
      radius: entity.radius * scale,
      a0: entity.startAngle + rotation,
      a1: entity.endAngle + rotation,
      id: entity.id,
      partition,
    });
  }

  private addLoose(entity: DxfEntity): void {
    const { looseArcs, looseSegments } = this.plan;
    const arc = doorArcOf(entity, this.map, this.scale);
    if (arc) looseArcs.push(arc);
    if (entity.kind !== "line" && entity.kind !== "polyline") return;
    if (looseSegments.length < MAX_LOOSE_SEGMENTS) append(looseSegments, entityToSegments(entity, this.map));
  }

  /** Answers whether the entity is the swing of a door. */
  private addDoorArc(entity: DxfEntity): boolean {
    const arc = doorArcOf(entity, this.map, this.scale);
    if (!arc) return false;
    this.doorArcIds.add(arc.id);
    this.plan.doorArcs.push(arc);
    return true;
  }

  private addClosedShapes(entity: DxfEntity, polygons: PlanPolygon[]): void {
    const rings = entityClosedPolys(entity, this.map);
    for (const points of rings) polygons.push({ points, ids: [entity.id] });
    if (rings.length > 0) return;
    const lines = this.openLines.get(polygons) ?? [];
    append(lines, entityToSegments(entity, this.map));
    this.openLines.set(polygons, lines);
  }

  private closeOutlines(): void {
    const { plan } = this;
    for (const [polygons, lines] of this.openLines) {
      if (polygons === plan.balconyPolys) {
        const { outlines, edges } = balconyOutlines(lines);
        polygons.push(...outlines);
        plan.balconyEdges.push(...edges);
      } else polygons.push(...lineOutlines(lines));
    }
    // The inner line of a parapet makes no second balcony, nor a sink another counter.
    plan.balconyPolys = outermost(plan.balconyPolys);
    plan.kitchenPolys = outermost(plan.kitchenPolys);
  }

  private addPath(entity: DxfEntity, paths: PlanPath[]): void {
    const path = entityOpenPath(entity, this.map);
    if (path && path.points.length >= 2) paths.push({ ...path, ids: [entity.id] });
  }

  /** What is drawn loose on door and window layers, put together into symbols. */
  private drawnOpenings(): OpeningCluster[] {
    const { openingEntities } = this;
    const points = openingEntities.map(({ entity }) => entityToPoints(entity, this.map));
    const isSameKind = (i: number, j: number) => openingEntities[i].kind === openingEntities[j].kind;
    const symbols = clusterByBBox(points, 0.08, isSameKind).flatMap((group) =>
      singleDoors(
        group.map((i) => {
          const { entity, kind } = openingEntities[i];
          const swing = isDoorArc(entity, this.scale) ? swingOf(entity, this.map, this.scale) : null;
          return { entity, kind, swing, points: points[i] };
        }),
      ),
    );
    return symbols.map((symbol) => {
      const members = symbol.map(({ entity }) => entity);
      const kind = symbol.some(({ swing }) => swing) ? "door" : symbol[0].kind;
      const mayBeDoor = kind === "window" && members.every(({ layer }) => this.mixedOpenings.has(layer));
      return { ...this.openingOf(kind, members), ...(mayBeDoor && { mayBeDoor }) };
    });
  }

  private drawnStairs(): StairCluster[] {
    const points = this.stairEntities.map((entity) => entityToPoints(entity, this.map));
    return clusterByBBox(points, 0.35).map((group) => ({
      segments: group.flatMap((i) => entityToSegments(this.stairEntities[i], this.map)),
      points: group.flatMap((i) => points[i]),
      ids: group.map((i) => this.stairEntities[i].id),
    }));
  }

  private openingOf(kind: OpeningKind, members: readonly DxfEntity[]): OpeningCluster {
    const radii = members.flatMap((member) => (member.kind === "arc" ? [member.radius * this.scale] : []));
    const segments = members.flatMap((member) => entityToSegments(member, this.map));
    return {
      kind,
      points: this.pointsOf(members),
      arcRadii: radii.filter((radius) => radius > 0.3 && radius < 3.5),
      segLengths: segments.map(({ a, b }) => Math.hypot(b[0] - a[0], b[1] - a[1])),
      sourceIds: idsOf(members),
    };
  }

  private pointsOf(entities: readonly DxfEntity[]): Point[] {
    return entities.flatMap((entity) => entityToPoints(entity, this.map));
  }
}

/** The width of a letter, in heights, on the average of common fonts. */
const LETTER = 0.7;

function middleOfText({ text, position: [x, y], height, rotation, align }: TextEntity): Point {
  if (align === "center") return [x, y];
  const longest = Math.max(...text.split("\n").map((line) => line.length));
  const half = ((align === "right" ? -1 : 1) * LETTER * height * longest) / 2;
  return [x + half * Math.cos(rotation), y + half * Math.sin(rotation)];
}

const layerOf = ({ layer }: PlanSegment): string => layer;

const idsOf = (entities: readonly DxfEntity[]): number[] => entities.map((entity) => entity.id);

const isFurniture = (role: string): boolean => role === "furniture" || role === "fixture" || role === "tree";

function append<T>(list: T[], more: readonly T[]): void {
  for (const item of more) list.push(item);
}

/** Placed by the user in the model itself, so its position is in model metres already. */
export function openingOfUser({ id, kind, x, y, width }: AddedOpening): OpeningCluster {
  const half = width / 2;
  return {
    kind,
    points: [
      [x - half, y],
      [x + half, y],
      [x, y - half],
      [x, y + half],
    ],
    arcRadii: [],
    segLengths: [width],
    sourceIds: [],
    blockName: `manual:${id}`,
  };
}
