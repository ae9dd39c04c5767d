import { entityPoints } from "../../shared/dxf/blocks";
import type { DxfEntity, DxfModel } from "../../shared/dxf/model";
import { type BBox, bboxCenter, bboxOfPoints, bboxSize, bboxUnion } from "../../shared/geometry/box";
import { perRecord } from "../../shared/perRecord";

/** Entities that are asked where most of a drawing lies. */
const ASKED = 5000;
/** Of them at either end, and one at least. */
const STRAY = 0.01;
/** What lies within so many times the rest's size beside it belongs to it. */
const BESIDE = 0.5;
/** A view that would become larger by less stays on the whole drawing. */
const WORTH_IT = 2;

/** The part of a drawing that holds nearly all of it: a block lost far away would leave the rest a speck. */
export const mainBox = perRecord(({ bbox, entities, blocks }: DxfModel): BBox | null => {
  if (!bbox || entities.length < 5) return bbox;
  const boxOf = (entity: DxfEntity) => bboxOfPoints(entityPoints(entity, blocks));
  const step = Math.ceil(entities.length / ASKED);
  const middles = entities.filter((_, i) => i % step === 0).flatMap((entity) => centerOf(boxOf(entity)));
  const [[left, right], [low, high]] = [0, 1].map((axis) => {
    const sorted = middles.map((middle) => middle[axis]).sort((a, b) => a - b);
    const cut = Math.max(1, Math.floor(STRAY * sorted.length));
    return [sorted[cut], sorted[sorted.length - 1 - cut]];
  });
  const size = Math.max(right - left, high - low);
  const isLarger = (than: number) => Math.max(...bboxSize(bbox)) > WORTH_IT * than;
  if (!isLarger(size)) return bbox;
  const reach = BESIDE * size;
  const isMain = (box: BBox) => {
    const [x, y] = bboxCenter(box);
    return x >= left - reach && x <= right + reach && y >= low - reach && y <= high + reach;
  };
  const main = entities.reduce<BBox | null>((all, entity) => {
    const box = boxOf(entity);
    return box && isMain(box) ? bboxUnion(all, box) : all;
  }, null);
  return main && isLarger(Math.max(...bboxSize(main))) ? main : bbox;
});

const centerOf = (box: BBox | null) => (box ? [bboxCenter(box)] : []);
