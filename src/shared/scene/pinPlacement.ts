import type { Annotation } from "../bim/annotation";
import type { BimModel, Space } from "../bim/model";
import { storeyAt } from "../bim/spaces";
import { bboxCenter } from "../geometry/box";
import { closestPointOnSeg, distPointSeg } from "../geometry/segment";
import { round } from "../geometry/vector";
import { bearingOf, COMPASS_EN, type Compass, compassOf } from "./compass";
import { FRAME_ASPECT, frameWords, type Projection, projectToCamera, type View } from "./frameProjection";
import { leftEnd, type RoomEdge, roomEdges } from "./roomEdges";

type Pin = Pick<Annotation, "storey" | "position" | "z" | "placeholder" | "size">;

/** Where a note or object stands, in words that an image model follows. */
export interface PinPlacement {
  text: string;
  /** The wall that it stands against. */
  wall?: Compass;
  /** 0 to 1 from that wall's left end, seen from inside. */
  along?: number;
  distanceToWall?: number;
  projected: Projection;
}

export function describePinPlacement(
  pin: Pin,
  space: Space | null,
  bim: BimModel,
  camera: View,
  northAngleDeg: number,
  aspect = FRAME_ASPECT,
): PinPlacement {
  const [x, y] = pin.position;
  // Tall objects are looked for at eye level, not at half their height.
  const middle = pin.placeholder ? Math.min(pin.size.h, 2.2) / 2 : 0;
  const projected = projectToCamera(camera, [x, y, floorOf(pin, bim, camera) + pin.z + middle], aspect);
  const placed = space ? placeInRoom(pin, roomEdges(space, bim, northAngleDeg)) : placeOutside(pin, bim, northAngleDeg);

  const parts = [placed.text, sizeWords(pin), `in THIS view: ${frameWords(projected)}`].filter(Boolean);
  const away = projected.inFront ? `, ${projected.distance} m from the camera` : "";
  return { ...placed, text: parts.join("; ") + away, projected };
}

function floorOf(pin: Pin, bim: BimModel, camera: View): number {
  const byIndex = (index: number) => bim.storeys.find((storey) => storey.index === index);
  const storey = byIndex(pin.storey) ?? byIndex(storeyAt(bim, camera.position[2])) ?? bim.storeys[0];
  return storey?.elevation ?? 0;
}

type Placed = Omit<PinPlacement, "projected">;

/** Farther from the nearest wall than this, an object stands free in the room, metres. */
const AGAINST_WALL = 1.3;

function placeInRoom(pin: Pin, edges: readonly RoomEdge[]): Placed {
  if (edges.length === 0) return { text: "" };
  const reach = edges.map((edge) => distPointSeg(pin.position, edge.a, edge.b));
  const distance = Math.min(...reach);
  const edge = edges[reach.indexOf(distance)];
  const compass = COMPASS_EN[edge.orientation];
  if (distance > AGAINST_WALL) {
    return { text: `free-standing in the room, ${round(distance, 1)} m from the nearest (${compass}) wall` };
  }
  const { L, R } = leftEnd(edge);
  const { t } = closestPointOnSeg(pin.position, L, R);
  const part = t < 0.33 ? "left part" : t < 0.66 ? "middle" : "right part";
  const wall = `against the ${compass} wall${openingWords(edge.openings)}`;
  const along = `${round(t * edge.len, 1)} m from its left end as seen from inside facing that wall`;
  const off = distance > 0.45 ? `, ${round(distance, 2)} m away from the wall face` : "";
  return {
    text: `${wall}, ${along} (${part} of a ${edge.len} m wall)${off}`,
    wall: edge.orientation,
    along: round(t, 2),
    distanceToWall: round(distance, 2),
  };
}

/** " (the wall with the window and 2 doors)", so that the wall can be told in the picture. */
export function openingWords(openings: RoomEdge["openings"]): string {
  const counted = (kind: "window" | "door") => {
    const count = openings.filter((opening) => opening === kind).length;
    return count > 1 ? `${count} ${kind}s` : count === 1 ? `the ${kind}` : "";
  };
  const words = [counted("window"), counted("door")].filter(Boolean);
  return words.length > 0 ? ` (the wall with ${words.join(" and ")})` : "";
}

function placeOutside(pin: Pin, bim: BimModel, northAngleDeg: number): Placed {
  const [x, y] = pin.position;
  const { minX, minY, maxX, maxY } = bim.bbox;
  const [cx, cy] = bboxCenter(bim.bbox);
  const side = COMPASS_EN[compassOf(bearingOf(x - cx, y - cy, northAngleDeg))];
  const beyond = Math.max(0, minX - x, x - maxX, minY - y, y - maxY);
  return {
    text:
      beyond > 0.2
        ? `outside, ${round(beyond, 1)} m beyond the ${side} side of the building`
        : `at the ${side} part of the building`,
  };
}

function sizeWords({ placeholder, size, z }: Pin): string {
  const above = z > 0.05 ? `${z} m above the floor` : "";
  if (!placeholder) return above;
  const footprint = `footprint ${size.w} × ${size.d} m, ${size.h} m high`;
  return above ? `${footprint}, ${above}` : footprint;
}
