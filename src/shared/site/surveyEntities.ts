import { entityPoints, placement, transformBlockCorners } from "../dxf/blocks";
import { placer } from "../dxf/explode";
import { type Blocks, blockOf, type DxfEntity, type DxfModel, type InsertEntity } from "../dxf/model";
import { type BBox, bboxOfPoints, bboxSize } from "../geometry/box";
import { perRecord } from "../perRecord";

/**
 * What the survey is drawn with. Architects like to insert the surveyor's drawing as one block: such a block is opened,
 * while symbols stay whole, for they tell the heights of their points.
 */
export const surveyEntities = perRecord(({ entities, blocks, bbox }: DxfModel): readonly DxfEntity[] => {
  const side = sideOf(bbox);
  // The sheet's frame may lie at the origin, hundreds of kilometres from the survey.
  const rest = sideOf(
    bboxOfPoints(entities.flatMap((entity) => (entity.kind === "insert" ? [] : entityPoints(entity)))),
  );
  const isSurvey = (insert: InsertEntity) => {
    const def = blockOf(blocks, insert.name);
    const size = def ? sideOf(bboxOfPoints(transformBlockCorners(insert, def))) : 0;
    return size > side / 4 || (size > rest && def !== undefined && def.entities.length >= MORE_THAN_A_SYMBOL);
  };
  // A survey is inserted once, or sheet by sheet; what comes again and again is a hatch of symbols.
  let left = MOST_TIMES * Math.max(entities.length, ...Object.values(blocks).map((def) => def.entities.length));
  return entities.flatMap((entity) => {
    if (entity.kind !== "insert" || left < 0 || !isSurvey(entity)) return [entity];
    const members = opened(entity, blocks);
    left -= members.length;
    return members;
  });
});

/** As many entities as the largest block has, or the drawing itself. */
const MOST_TIMES = 20;

/** Entities. */
const MORE_THAN_A_SYMBOL = 50;

const sideOf = (box: BBox | null): number => (box ? Math.max(...bboxSize(box)) : 0);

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
