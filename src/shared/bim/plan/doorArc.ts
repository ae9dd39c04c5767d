import type { ArcEntity, DxfEntity } from "../../dxf/model";
import type { PointMap } from "./flatten";
import type { DoorArc } from "./types";

/** Whether the entity is an arc that a door leaf could draw: 55 cm to 1.3 m wide, opening by 60° to 126°. */
export function isDoorArc(entity: DxfEntity, scale: number): boolean {
  if (entity.kind !== "arc") return false;
  const radius = entity.radius * scale;
  const sweep = sweepOf(entity);
  return radius >= 0.55 && radius <= 1.3 && sweep > Math.PI / 3 && sweep < 0.7 * Math.PI;
}

export function doorArcOf(entity: DxfEntity, map: PointMap, scale: number): DoorArc | null {
  if (entity.kind !== "arc" || !isDoorArc(entity, scale)) return null;
  const { center, radius, startAngle, id } = entity;
  const middle = startAngle + sweepOf(entity) / 2;
  return {
    center: map(center),
    radius: radius * scale,
    id,
    mid: map([center[0] + radius * Math.cos(middle), center[1] + radius * Math.sin(middle)]),
  };
}

function sweepOf({ startAngle, endAngle }: ArcEntity): number {
  const sweep = (endAngle - startAngle) % (2 * Math.PI);
  return sweep > 0 ? sweep : sweep + 2 * Math.PI;
}
