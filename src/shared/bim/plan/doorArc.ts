import type { DxfEntity } from "../../dxf/model";
import { sweepAngle } from "../../geometry/curve";
import type { PointMap } from "./flatten";
import type { DoorArc } from "./types";

/** Whether the entity is an arc that a door leaf could draw: 55 cm to 1.3 m wide, opening by 60° to 126°. */
export function isDoorArc(entity: DxfEntity, scale: number): boolean {
  if (entity.kind !== "arc") return false;
  const radius = entity.radius * scale;
  const sweep = sweepAngle(entity.startAngle, entity.endAngle);
  return radius >= 0.55 && radius <= 1.3 && sweep > Math.PI / 3 && sweep < 0.7 * Math.PI;
}

/** As a door's swing, but also of one drawn half open. */
export function swingOf(entity: DxfEntity, map: PointMap, scale: number): DoorArc | null {
  if (entity.kind !== "arc") return null;
  const radius = entity.radius * scale;
  const sweep = sweepAngle(entity.startAngle, entity.endAngle);
  if (radius < 0.4 || radius > 1.5 || sweep < Math.PI / 7 || sweep > 0.7 * Math.PI) return null;
  return arcWithEnds(entity, map, scale);
}

function arcWithEnds(
  { center, radius, startAngle, endAngle, id, layer }: Extract<DxfEntity, { kind: "arc" }>,
  map: PointMap,
  scale: number,
): DoorArc {
  const at = (angle: number) => map([center[0] + radius * Math.cos(angle), center[1] + radius * Math.sin(angle)]);
  return {
    layer,
    center: map(center),
    radius: radius * scale,
    id,
    mid: at(startAngle + sweepAngle(startAngle, endAngle) / 2),
    ends: [at(startAngle), at(endAngle)],
  };
}

export function doorArcOf(entity: DxfEntity, map: PointMap, scale: number): DoorArc | null {
  if (entity.kind !== "arc" || !isDoorArc(entity, scale)) return null;
  const { center, radius, startAngle, endAngle, id } = entity;
  const middle = startAngle + sweepAngle(startAngle, endAngle) / 2;
  return {
    center: map(center),
    radius: radius * scale,
    id,
    mid: map([center[0] + radius * Math.cos(middle), center[1] + radius * Math.sin(middle)]),
  };
}
