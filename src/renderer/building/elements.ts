import type { Annotation } from "../../shared/bim/annotation";
import type { BimModel, Opening, Wall } from "../../shared/bim/model";
import { noteFoot } from "../../shared/bim/noteFoot";
import { spanOf } from "../../shared/bim/openings/openingPlace";
import { outlineOf } from "../../shared/bim/spaces";
import { wallPolygon } from "../../shared/bim/walls/wallAxis";
import { pointInPolygon, polygonArea, type Ring } from "../../shared/geometry/polygon";
import type { Point } from "../../shared/geometry/vector";
import { boxOf, footprint } from "../plan2d/objectEdit";

/** The room that an element of the model takes: a prism over its outline on the plan. Metres. */
export interface ElementBody {
  id: string;
  storey: number;
  outline: Ring;
  bottom: number;
  top: number;
}

export function bodyOf(bim: BimModel, id: string): ElementBody | null {
  const byId = <Element extends { id: string }>(elements: readonly Element[]) => elements.find((one) => one.id === id);
  const wall = byId(bim.walls);
  if (wall) return standing(wall, wallPolygon(wall));
  const opening = byId(bim.openings);
  if (opening) return openingBody(bim, opening);
  const space = byId(bim.spaces);
  if (space) return standing(space, space.polygon);
  const column = byId(bim.columns);
  if (column) return standing(column, column.polygon);
  const slab = byId(bim.slabs);
  if (slab)
    return {
      ...storeyOf(slab),
      outline: outlineOf(slab),
      bottom: slab.elevation - slab.thickness,
      top: slab.elevation,
    };
  const stair = byId(bim.stairs);
  if (!stair) return null;
  const bottom = stair.steps[0]?.elevation ?? 0;
  return { ...storeyOf(stair), outline: stair.polygon, bottom, top: bottom + stair.totalRise };
}

const storeyOf = ({ id, storey }: { id: string; storey: number }) => ({ id, storey });

const standing = (
  element: { id: string; storey: number; elevation: number; height: number },
  outline: Ring,
): ElementBody => ({
  ...storeyOf(element),
  outline,
  bottom: element.elevation,
  top: element.elevation + element.height,
});

/** A note on the model stands on its storey like the rest. */
export function bodyOfNote(bim: BimModel, note: Annotation): ElementBody {
  const bottom = noteFoot(note, bim);
  return { ...storeyOf(note), outline: footprint(boxOf(note)), bottom, top: bottom + note.size.h };
}

function openingBody({ walls }: BimModel, opening: Opening): ElementBody | null {
  const wall = walls.find(({ id }) => id === opening.wallId);
  if (!wall) return null;
  const bottom = wall.elevation + opening.sill;
  return {
    id: opening.id,
    storey: wall.storey,
    outline: wallPolygon(pieceOf(wall, opening)),
    bottom,
    top: bottom + opening.height,
  };
}

function pieceOf(wall: Wall, opening: Opening) {
  const { a, b } = spanOf(opening, wall);
  return { start: a, end: b, thickness: wall.thickness, startExt: 0, endExt: 0 };
}

/** What lies under a point of the plan: the smallest of all, so that a window comes before its wall. */
export function elementAt(bim: BimModel, storey: number, point: Point): ElementBody | null {
  const elements = [bim.openings, bim.walls, bim.columns, bim.stairs, bim.spaces].flat();
  const here = elements
    .map(({ id }) => bodyOf(bim, id))
    .filter((body) => body !== null && body.storey === storey && pointInPolygon(point, body.outline)) as ElementBody[];
  return here.sort((a, b) => areaOf(a) - areaOf(b))[0] ?? null;
}

const areaOf = ({ outline }: ElementBody): number => Math.abs(polygonArea(outline));
