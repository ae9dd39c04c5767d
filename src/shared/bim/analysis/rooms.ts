import { cleanRoomName } from "../../dxf/roomNames";
import { ccw, cleanRing, pointInPolygon, polygonArea, polygonCentroid, type Ring } from "../../geometry/polygon";
import { round } from "../../geometry/vector";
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
  const free = new Map(roomTexts.map((text) => [`${text.position} ${text.name}`, text]));
  const candidates = allTexts
    .map(({ text, position }) => ({ text: text.trim(), position }))
    .filter(({ text }) => text.length <= 30 && !isLabel(text));
  let unnamed = 0;
  return (boundary) => {
    for (const [key, { name, position }] of free) {
      if (!pointInPolygon(position, boundary)) continue;
      free.delete(key);
      return name;
    }
    const found = candidates.find(({ position }) => pointInPolygon(position, boundary));
    return found ? cleanRoomName(found.text) || found.text : `Χώρος ${++unnamed}`;
  };
}

/** Measures, levels ("+3.20 m") and codes ("A12") say nothing about a room. */
const isLabel = (text: string): boolean =>
  /^[+\-±]?\s*[\d.,]+\s*[a-zα-ωά-ώ.]{0,4}\.?$/i.test(text) ||
  /^[a-zα-ω]{1,2}\s?\d+[a-zα-ω]?$/i.test(text) ||
  !/[\p{Script=Latin}\p{Script=Greek}]{2}/u.test(text);
