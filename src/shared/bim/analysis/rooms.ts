import { cleanRoomName, isMeasure } from "../../dxf/roomNames";
import { bboxOfPoints } from "../../geometry/box";
import { ccw, cleanRing, pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../../geometry/polygon";
import { type Point, round } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanarFace } from "../geometry/planarFaces";
import type { PlanCollection } from "../plan/types";
import type { WallAxis } from "../walls/wallAxis";
import { faceRing } from "./faceRing";
import type { FaceSpace } from "./types";

/** Names, areas and clear outlines of the closed rooms between the walls. */
export function findRooms(
  faces: readonly PlanarFace<number>[],
  axes: readonly WallAxis[],
  { roomTexts, allTexts }: Pick<PlanCollection, "roomTexts" | "allTexts">,
  interiorThickness: number,
): FaceSpace[] {
  const nameRoom = roomNamer(roomTexts, allTexts);
  return faces
    .filter((face) => face.area >= 1)
    .map(({ ring, refs }) => {
      const boundary = ccw(cleanRing(ring));
      const walls = refs.map((wall) => axes[wall]);
      const inner = faceRing(boundary, walls, interiorThickness, "inside");
      // A room that its walls fill up keeps the ring on their axes.
      const polygon = polygonArea(inner) > 0.3 ? inner : boundary;
      return {
        name: nameRoom(boundary),
        polygon,
        boundary,
        area: round(polygonArea(polygon), 2),
        centroid: polygonCentroid(polygon),
      };
    });
}

/** Names rooms one after another: by the plan's room names, each used once, else by any text in them, else by number. */
function roomNamer(
  roomTexts: PlanCollection["roomTexts"],
  allTexts: PlanCollection["allTexts"],
): (boundary: Ring) => string {
  const free = new Set(new Map(roomTexts.map((text) => [`${text.position} ${text.name}`, text])).values());
  const namesIn = findInside([...free]);
  const textsIn = findInside(
    allTexts
      .map(({ text, position }) => ({ text: text.trim(), position }))
      .filter(({ text }) => text.length <= 30 && !isLabel(text)),
  );
  let unnamed = 0;
  return (boundary) => {
    const label = namesIn(boundary).find((text) => free.has(text));
    if (label) {
      free.delete(label);
      return label.name;
    }
    const [found] = textsIn(boundary);
    return found ? cleanRoomName(found.text) || found.text : `Χώρος ${++unnamed}`;
  };
}

/** Tells which of many texts stand in a ring. */
function findInside<Text extends { position: Point }>(texts: readonly Text[]): (ring: Ring) => Text[] {
  const near = findByPlace(texts, ({ position }) => boxOfLine(position));
  return (ring) => near(bboxOfPoints(ring)).filter(({ position }) => pointInPolygon(position, ring));
}

/** Measures, levels ("+3.20 m"), codes ("A12") and what is noted beside a stair or a wall say nothing about a room. */
const isLabel = (text: string): boolean =>
  /^[+\-±]?\s*[\d.,]+\s*[a-zα-ωά-ώ.]{0,4}\.?$/i.test(text) ||
  /^[a-zα-ω]{1,2}\s?\d+[a-zα-ω]?$/i.test(text) ||
  /^(up|dn|down|άνω|ανω|κάτω|κατω|άνοδος|ανοδος|κάθοδος|καθοδος)\.?$/i.test(text) ||
  isMeasure(text) ||
  // "W.C." and "W.I.C." are names without two letters in a row.
  !/[\p{Script=Latin}\p{Script=Greek}]{2}|^(\p{L}\.){2,}$/u.test(text);

export function nameRooms(
  rooms: readonly Pick<FaceSpace, "polygon" | "boundary" | "area">[],
  { roomTexts, allTexts }: Pick<PlanCollection, "roomTexts" | "allTexts">,
): FaceSpace[] {
  const nameRoom = roomNamer(roomTexts, allTexts);
  return rooms.map(({ polygon, boundary, area }) => ({
    name: nameRoom(boundary),
    polygon,
    boundary,
    area: round(area, 2),
    centroid: polygonCentroid(polygon),
  }));
}
