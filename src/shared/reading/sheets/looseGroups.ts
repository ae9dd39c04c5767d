import { BoxIndex } from "../../bim/geometry/boxIndex";
import { entityPoints } from "../../dxf/blocks";
import type { DxfModel } from "../../dxf/model";
import { type BBox, bboxCenter, bboxOfPoints, bboxUnion } from "../../geometry/box";
import { counted } from "../../text/counted";
import { borderOf, followsBox, isBetween, MOST_ON_BORDER, shareOnBorder } from "./borderLines";
import { bboxArea, bboxGap, bboxInside, bboxSide, inRows } from "./boxes";
import type { EntityGroup } from "./footprints";
import { openSheets } from "./sheetBorders";
import { isSubstantial, type Sheet } from "./takeApart";

/** The lines that a border has at most; a grid has more. */
const MOST_BORDER_LINES = 200;

/** Heights of its letters between a title and its drawing, at most. */
const LETTERS_AWAY = 6;

/** The groups of a drawing on their way to its regions. */
export class LooseGroups {
  readonly sheets: BBox[] = [];
  dropped = 0;
  private groups: EntityGroup[] = [];

  constructor(
    private readonly dxf: DxfModel,
    private readonly sheet: Sheet,
    comps: readonly EntityGroup[],
    private readonly cell: number,
    private readonly metre: number,
    private readonly notes: string[],
  ) {
    for (const group of comps) {
      if (group.sheets) {
        this.sheets.push(...group.sheets);
        this.dropped += group.ids.length;
      } else this.groups.push({ ...group, ids: [...group.ids] });
    }
  }

  private isSubstantial = (group: EntityGroup): boolean => isSubstantial(group, this.metre);

  /** Takes the rectangle round several drawings out of the group that it belongs to; the rest comes apart without it. */
  dropFrameLines(): void {
    const { sheet, cell } = this;
    const substantial = this.groups.filter(this.isSubstantial);
    this.groups = this.groups.flatMap((group) => {
      if (group.ids.length < 3) return [group];
      const frame = group.ids.find((i) => this.surrounds(i, group.bbox));
      if (frame === undefined) return [group];
      const inner = substantial.filter((other) => other !== group && bboxInside(other.bbox, group.bbox, cell / 2));
      if (inner.length < 2) return [group];
      this.sheets.push(group.bbox);
      this.dropped++;
      this.notes.push("Πλαίσιο φύλλου (ορθογώνιο γύρω από τα σχέδια) αγνοήθηκε.");
      return sheet.prints.groups(group.ids.filter((i) => i !== frame));
    });
  }

  private isLine = (i: number): boolean => ["line", "polyline"].includes(this.dxf.entities[i].kind);

  private surrounds(i: number, bbox: BBox): boolean {
    const entity = this.dxf.entities[i];
    if (entity.kind !== "polyline") return false;
    const box = bboxOfPoints(entity.points);
    return (
      box !== null &&
      box.maxX - box.minX >= 0.95 * (bbox.maxX - bbox.minX) &&
      box.maxY - box.minY >= 0.95 * (bbox.maxY - bbox.minY) &&
      followsBox(entity, box)
    );
  }

  private extent(ids: readonly number[]): BBox | null {
    let extent: BBox | null = null;
    for (const i of ids) extent = bboxUnion(extent, bboxOfPoints(entityPoints(this.dxf.entities[i], this.dxf.blocks)));
    return extent;
  }

  /** Drops what only runs round several drawings, and joins a drawing with the things in it. */
  dropFrames(): void {
    const { groups, cell, sheet } = this;
    const index = new BoxIndex(
      groups.map(({ bbox }) => bbox),
      cell / 2,
    );
    const isGone = new Set<number>();
    const waiting = [...groups.keys()].sort((a, b) => bboxSide(groups[b].bbox) - bboxSide(groups[a].bbox));
    for (const at of waiting) {
      const group = groups[at];
      // What is small itself holds no drawing, nor does what is hidden.
      if (isGone.has(at) || group.drawn === 0 || bboxSide(group.bbox) < 3 * this.metre) continue;
      const inner = index
        .near(group.bbox)
        .filter((i) => i !== at && !isGone.has(i) && bboxInside(groups[i].bbox, group.bbox, cell / 2));
      if (inner.length === 0) continue;
      const drawings = inner.filter((i) => this.isSubstantial(groups[i]));
      const frame = this.frameRound(
        group,
        drawings.map((i) => groups[i]),
      );
      if (frame) {
        isGone.add(at);
        this.sheets.push(group.bbox);
        this.dropped += frame.border.length;
        sheet.parting.push(...frame.parting);
        this.notes.push(
          `Πλαίσιο/υπόμνημα φύλλου αγνοήθηκε (${counted(frame.border.length, "οντότητα", "οντότητες")} γύρω από ${counted(frame.drawings, "σχέδιο", "σχέδια")}).`,
        );
        for (const part of frame.rest) {
          if (part.sheets) {
            this.dropped += part.ids.length;
            continue;
          }
          index.put(groups.length, part.bbox);
          waiting.push(groups.length);
          groups.push(part);
        }
        continue;
      }
      const area = ((group.bbox.maxX - group.bbox.minX) / cell) * ((group.bbox.maxY - group.bbox.minY) / cell);
      const fill = group.cells / Math.max(1, area);
      // Two specks far apart surround nothing.
      if (fill < 0.005) continue;
      const isSparse = fill < 0.15 || this.isFrame(group);
      const isOwn = (i: number) => isSparse || this.encloses(group, groups[i].bbox);
      // Beside a drawing that stays by itself, the small things wait for the nearest.
      const joinsAll = drawings.every(isOwn);
      for (const i of inner) {
        if (!joinsAll && !(this.isSubstantial(groups[i]) && isOwn(i))) continue;
        for (const id of groups[i].ids) group.ids.push(id);
        group.cells += groups[i].cells;
        group.drawn += groups[i].drawn;
        isGone.add(i);
      }
    }
    this.groups = groups.filter((_, i) => !isGone.has(i));
  }

  /** What a group is made of when it is the frame of the drawings in it. */
  private frameRound(
    group: EntityGroup,
    inner: readonly EntityGroup[],
  ): { border: number[]; rest: EntityGroup[]; drawings: number; parting: BBox[] } | null {
    const { sheet } = this;
    if (inner.length === 0) return null;
    if (inner.length >= 2 && this.isFrame(group)) {
      return { border: group.ids, rest: [], drawings: inner.length, parting: [] };
    }
    // A length that is measured beside the border widens its group.
    const edges = this.extent(group.ids.filter(this.isLine)) ?? group.bbox;
    // What surrounds others without touching them is no house: its border may be open on one side.
    const found = borderOf(sheet, group.ids, edges, 3);
    if (!found || found.border.length > MOST_BORDER_LINES) return null;
    const held = [...found.rest, ...inner.flatMap(({ ids }) => ids)];
    if (shareOnBorder(sheet, found.border, held) > MOST_ON_BORDER) return null;
    const own = sheet.prints.group(found.rest);
    const rest = sheet.prints.groups(found.rest).flatMap((part) => openSheets(sheet, part, 1));
    const drawings = inner.length + rest.filter((part) => !part.sheets && this.isSubstantial(part)).length;
    const isTitled = own !== null && bboxArea(own.bbox) <= 0.3 * bboxArea(group.bbox);
    return drawings >= 2 || isTitled ? { ...found, rest, drawings } : null;
  }

  /** Whether something is drawn on all four sides of a box. */
  private encloses({ ids }: EntityGroup, { minX, minY, maxX, maxY }: BBox): boolean {
    const sides = [false, false, false, false];
    for (const i of ids) {
      const own = this.sheet.prints.box(i);
      if (!own) continue;
      if (own.minX <= maxX && own.maxX >= minX) {
        if (own.maxY >= maxY) sides[0] = true;
        if (own.minY <= minY) sides[1] = true;
      }
      if (own.minY <= maxY && own.maxY >= minY) {
        if (own.maxX >= maxX) sides[2] = true;
        if (own.minX <= minX) sides[3] = true;
      }
    }
    return sides.every(Boolean);
  }

  /** Whether nothing of a group lies within the edges of its box. */
  private isFrame({ ids, bbox }: EntityGroup): boolean {
    return ids.every((i) => {
      const entity = this.dxf.entities[i];
      const points = entityPoints(entity, this.dxf.blocks);
      return (entity.kind === "line" || entity.kind === "polyline") && points.every((p) => onEdge(p[0], p[1], bbox));
    });
  }

  /** The groups that are drawings, each with the small ones near it, in reading order. */
  drawings(): EntityGroup[] {
    const small: EntityGroup[] = [];
    let drawings: EntityGroup[] = [];
    for (const group of this.groups) (this.isSmall(group) ? small : drawings).push(group);
    if (drawings.length === 0) {
      const most = small.reduce((count, { ids }) => Math.max(count, ids.length), 0);
      drawings = small.splice(
        small.findIndex(({ ids }) => ids.length === most),
        1,
      );
    }
    // The nearest first: a note beside a plan leads to the title below it.
    const boxes = drawings.map(({ bbox }) => bbox);
    const waiting = small
      .map((group) => ({
        group,
        distance: boxes.reduce((least, box) => Math.min(least, bboxGap(group.bbox, box)), Number.POSITIVE_INFINITY),
      }))
      .sort((a, b) => a.distance - b.distance);
    // Of several that hold it, the smallest gets it.
    const bySize = drawings.toSorted((a, b) => bboxArea(a.bbox) - bboxArea(b.bbox));
    const bodies = bySize.map(({ bbox }) => bbox);
    for (const { group } of waiting) {
      const [x, y] = bboxCenter(group.bbox);
      const middle = { minX: x, minY: y, maxX: x, maxY: y };
      // What was gathered round a drawing may reach over the next one.
      let nearest: EntityGroup | undefined = bySize[bodies.findIndex((body) => bboxGap(middle, body) === 0)];
      let distance = nearest ? 0 : Number.POSITIVE_INFINITY;
      const reach = this.reachOf(group);
      for (const drawing of bySize) {
        const gap = bboxGap(middle, drawing.bbox);
        const isNear = gap < distance && bboxGap(group.bbox, drawing.bbox) <= reach;
        const isParted = () => this.sheet.parting.some((line) => isBetween(line, group.bbox, drawing.bbox));
        if (isNear && !isParted()) [nearest, distance] = [drawing, gap];
      }
      if (!nearest) {
        this.dropped += group.ids.length;
        continue;
      }
      for (const id of group.ids) nearest.ids.push(id);
      if (group.drawn > 0) nearest.bbox = bboxUnion(nearest.bbox, group.bbox) ?? nearest.bbox;
    }
    return inRows(drawings, 0.6);
  }

  /** How far something small may stand from its drawing: a title in large letters is seen from afar. */
  private reachOf({ ids }: EntityGroup): number {
    const heights = ids.map((i) => {
      const entity = this.dxf.entities[i];
      return entity.kind === "text" ? entity.height : 0;
    });
    return Math.max(6 * this.metre, LETTERS_AWAY * Math.max(...heights));
  }

  private isSmall({ ids, bbox, cells, drawn }: EntityGroup): boolean {
    const { metre } = this;
    const { entities } = this.dxf;
    if (drawn === 0 || bboxSide(bbox) < 3 * metre || (drawn < 4 && cells < 12)) return true;
    if (ids.every((i) => entities[i].kind === "text")) return true;
    // The mark of a title or a section: it belongs to the drawing beside it.
    if (drawn < 10 && ids.some((i) => entities[i].kind === "circle")) return true;
    if (drawn > 80) return false;
    const core = this.extent(ids.filter((i) => entities[i].kind !== "dimension" && entities[i].kind !== "text"));
    if (!core || bboxSide(core) < 3 * metre) return true;
    return Math.min(core.maxX - core.minX, core.maxY - core.minY) < 0.8 * metre;
  }
}

const onEdge = (x: number, y: number, box: BBox): boolean =>
  Math.min(x - box.minX, box.maxX - x) <= 0.01 * (box.maxX - box.minX) ||
  Math.min(y - box.minY, box.maxY - y) <= 0.01 * (box.maxY - box.minY);
