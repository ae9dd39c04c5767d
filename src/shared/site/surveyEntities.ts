import { placement, transformBlockCorners } from "../dxf/blocks";
import { placer } from "../dxf/explode";
import { type Blocks, blockOf, type DxfEntity, type DxfModel, type InsertEntity } from "../dxf/model";
import { bboxOfPoints, bboxSize } from "../geometry/box";
import { perRecord } from "../perRecord";

/**
 * What the survey is drawn with. Architects like to insert the surveyor's drawing as one block: such a block is opened,
 * while symbols stay whole, for they tell the heights of their points.
 */
export const surveyEntities = perRecord(({ entities, blocks, bbox }: DxfModel): readonly DxfEntity[] => {
  const side = bbox ? Math.max(...bboxSize(bbox)) : 0;
  return entities.flatMap((entity) =>
    entity.kind === "insert" && sizeOf(entity, blocks) > side / 4 ? opened(entity, blocks) : [entity],
  );
});

function sizeOf(insert: InsertEntity, blocks: Blocks): number {
  const def = blockOf(blocks, insert.name);
  const box = def && bboxOfPoints(transformBlockCorners(insert, def));
  return box ? Math.max(...bboxSize(box)) : 0;
}

function opened(insert: InsertEntity, blocks: Blocks): DxfEntity[] {
  const def = blockOf(blocks, insert.name);
  if (!def) return [];
  const place = placer(insert, def);
  const at = placement(insert, def);
  return def.entities.flatMap((member) => {
    if (member.kind !== "insert" && member.kind !== "point") return place(member) ?? [];
    const layer = member.layer === "0" ? insert.layer : member.layer;
    return [{ ...member, layer, position: at(member.position) }];
  });
}
