import type { Point } from "../geometry/vector";
import type { DxfEntity } from "./model";
import type { DxfRecords } from "./records";

/** Entities whose points lie in a plane of their own, given by the direction it is seen from. */
const IN_OWN_PLANE: ReadonlySet<string> = new Set([
  "ARC",
  "ATTDEF",
  "CIRCLE",
  "HATCH",
  "INSERT",
  "LWPOLYLINE",
  "POLYLINE",
  "SOLID",
  "TEXT",
  "TRACE",
]);
const POLYLINE_IN_SPACE = 8;

/** Mirroring in a CAD program can leave an entity whose plane is seen from below. */
export const isSeenFromBelow = (record: DxfRecords) => record.number(230, 1) < -0.5;

/** Whether the x axis of the points that the record stores runs to the left. */
export function isMirrored(record: DxfRecords): boolean {
  if (!isSeenFromBelow(record) || !IN_OWN_PLANE.has(record.type)) return false;
  return record.type !== "POLYLINE" || (record.whole(70) & POLYLINE_IN_SPACE) === 0;
}

/** The entity, just read from such a plane, as the drawing shows it from above. */
export function turnOver(entity: DxfEntity): DxfEntity {
  switch (entity.kind) {
    case "polyline":
      return {
        ...entity,
        points: entity.points.map(flip),
        ...(entity.bulges && { bulges: entity.bulges.map((bulge) => 0 - bulge) }),
      };
    case "arc":
      return {
        ...entity,
        center: flip(entity.center),
        startAngle: Math.PI - entity.endAngle,
        endAngle: Math.PI - entity.startAngle,
      };
    case "circle":
      return { ...entity, center: flip(entity.center) };
    case "text":
      return { ...entity, position: flip(entity.position), rotation: Math.PI - entity.rotation };
    case "insert": {
      const [scaleX, scaleY] = entity.scale;
      return {
        ...entity,
        position: flip(entity.position),
        rotation: Math.PI - entity.rotation,
        scale: [scaleX, -scaleY],
      };
    }
    case "hatch":
      return { ...entity, loops: entity.loops.map((loop) => loop.map(flip)) };
    default:
      return entity;
  }
}

const flip = ([x, y]: Point): Point => [0 - x, y];
