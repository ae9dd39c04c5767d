import { bboxOfPoints } from "../../geometry/box";
import { ccw, cleanRing, pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../../geometry/polygon";
import { dist, type Point, round } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanarFace } from "../geometry/planarFaces";
import type { PlanCollection } from "../plan/types";
import type { WallAxis } from "../walls/wallAxis";
import { faceRing } from "./faceRing";
import { givenNames, nameOfRoom, roomLabels } from "./roomLabels";
import type { FaceSpace } from "./types";

/** Names, areas and clear outlines of the closed rooms between the walls. */
export function findRooms(
  faces: readonly PlanarFace<number>[],
  axes: readonly WallAxis[],
  { roomTexts, allTexts }: Pick<PlanCollection, "roomTexts" | "allTexts">,
  interiorThickness: number,
): FaceSpace[] {
  const rooms = faces
    .filter((face) => face.area >= 1)
    .map(({ ring, refs }) => {
      const boundary = ccw(cleanRing(ring));
      const walls = refs.map((wall) => axes[wall]);
      const inner = faceRing(boundary, walls, interiorThickness, "inside");
      // A room that its walls fill up keeps the ring on their axes.
      return { walls, boundary, polygon: polygonArea(inner) > 0.3 ? inner : boundary };
    });
  const around = roomsAround(rooms);
  const areas = rooms.map(({ polygon }) => polygonArea(polygon));
  rooms.forEach(({ boundary, walls }, i) => {
    // What stands in a room takes up some of its floor, with its walls.
    if (around[i] >= 0) areas[around[i]] -= polygonArea(faceRing(boundary, walls, interiorThickness, "outside"));
  });
  return nameRooms(
    rooms.map(({ boundary, polygon }, i) => ({ boundary, polygon, area: areas[i] })),
    { roomTexts, allTexts },
  );
}

/** For each room the smallest one that it stands free in; -1 for most. */
function roomsAround(rooms: readonly Pick<FaceSpace, "polygon" | "boundary">[]): number[] {
  const placed = rooms.map(({ polygon }, i) => ({
    i,
    polygon,
    box: bboxOfPoints(polygon),
    size: polygonArea(polygon),
  }));
  const near = findByPlace(placed, ({ box }) => box);
  return rooms.map(({ boundary }, i) => {
    const holders = near(boxOfLine(boundary[0])).filter(
      (other) => other.i !== i && boundary.every((p) => pointInPolygon(p, other.polygon)),
    );
    return holders.sort((p, q) => p.size - q.size).at(0)?.i ?? -1;
  });
}

/**
 * Names rooms by the names that were given to them, else by what is written in them, else by number. Of a room inside
 * another one only the inner one has the text.
 */
function roomNamer(
  boundaries: readonly Ring[],
  texts: Pick<PlanCollection, "roomTexts" | "allTexts">,
): (boundary: Ring) => string {
  const given = findInside(givenNames(texts), boundaries);
  const labels = findInside(roomLabels(texts.allTexts), boundaries);
  let unnamed = 0;
  return (boundary) => {
    const middle = polygonCentroid(boundary);
    const [nearest] = given(boundary).toSorted((a, b) => dist(a.position, middle) - dist(b.position, middle));
    return nearest?.name ?? nameOfRoom(labels(boundary), boundary) ?? `Χώρος ${++unnamed}`;
  };
}

/** Tells which of many texts stand in a ring, and in no smaller one. */
function findInside<Text extends { position: Point }>(
  texts: readonly Text[],
  rings: readonly Ring[],
): (ring: Ring) => Text[] {
  const near = findByPlace(texts, ({ position }) => boxOfLine(position));
  const inside = new Map<Ring, Text[]>();
  const taken = new Set<Text>();
  for (const ring of rings.toSorted((p, q) => polygonArea(p) - polygonArea(q))) {
    const found = near(bboxOfPoints(ring)).filter((text) => !taken.has(text) && pointInPolygon(text.position, ring));
    for (const text of found) taken.add(text);
    inside.set(ring, found);
  }
  return (ring) => inside.get(ring) ?? [];
}

export function nameRooms(
  rooms: readonly Pick<FaceSpace, "polygon" | "boundary" | "area">[],
  texts: Pick<PlanCollection, "roomTexts" | "allTexts">,
): FaceSpace[] {
  const nameRoom = roomNamer(
    rooms.map(({ boundary }) => boundary),
    texts,
  );
  return rooms.map(({ polygon, boundary, area }) => ({
    name: nameRoom(boundary),
    polygon,
    boundary,
    area: round(area, 2),
    centroid: polygonCentroid(polygon),
  }));
}

/** Whether the plan tells no name for it. */
export const isNameless = ({ name }: Pick<FaceSpace, "name">): boolean => /^Χώρος \d+$/.test(name);
