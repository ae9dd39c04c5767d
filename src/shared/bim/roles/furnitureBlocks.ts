import type { BlockDef, DxfEntity, DxfModel } from "../../dxf/model";
import { doorLeaves } from "../../dxf/sizes/doorLeaves";
import { bboxSize } from "../../geometry/box";
import type { BlockAssignment } from "../../interpretation/record";

/** Metres. A table with its chairs, or a car, is longer; it has so many lines that nothing else of its size has. */
const LARGEST = 3.5;
const LONGEST = 7.5;
const MANY_LINES = 100;
/** Windows, sills and panels are thinner. */
const THINNEST = 0.42;
const FEWEST_LINES = 8;

/** Signs on the drawing, whatever they are drawn of. */
const SIGNS = /callout|(^|[^a-z])(section|elevation|level|grid|room|door|window)[ _-]*(head|tag|mark|bubble)|north/i;

/**
 * Blocks whose name says nothing, but which are drawn like furniture: of its size, in many small lines or curves, and
 * without a door's swing.
 */
export function withFurniture(
  blocks: readonly BlockAssignment[],
  { blocks: definitions, entities }: DxfModel,
  toMeters: number,
): BlockAssignment[] {
  const scales = new Map<string, number>();
  for (const entity of entities) {
    if (entity.kind !== "insert") continue;
    const scale = Math.max(Math.abs(entity.scale[0]), Math.abs(entity.scale[1])) * toMeters;
    scales.set(entity.name, Math.max(scale, scales.get(entity.name) ?? 0));
  }
  return blocks.map((block) => {
    const scale = scales.get(block.name);
    const definition = Object.hasOwn(definitions, block.name) ? definitions[block.name] : undefined;
    const isFurniture =
      block.role === "other" &&
      !SIGNS.test(block.name) &&
      scale &&
      definition &&
      looksLikeFurniture(definition, definitions, scale);
    return isFurniture ? { ...block, role: "furniture", note: "από το σχήμα του" } : block;
  });
}

function looksLikeFurniture(definition: BlockDef, definitions: DxfModel["blocks"], scale: number): boolean {
  if (!definition.bbox) return false;
  const [width, height] = bboxSize(definition.bbox).map((side) => side * scale);
  const [narrow, long] = [Math.min(width, height), Math.max(width, height)];
  if (narrow < THINNEST || narrow > LARGEST || long > LONGEST) return false;
  const members = withNested(definition, definitions);
  if (members.some(({ kind }) => kind === "text" || kind === "hatch")) return false;
  // The backs of chairs are as round as a door's swing, but have no leaf.
  const doors = doorLeaves({ ...definition, blocks: definitions });
  if (doors.some((door) => door.width * scale > 0.5 && door.width * scale < 1.5)) return false;
  const lines = members.reduce((sum, member) => sum + linesOf(member), 0);
  return lines >= (long > LARGEST ? MANY_LINES : FEWEST_LINES);
}

function withNested(definition: BlockDef, definitions: DxfModel["blocks"], depth = 0): DxfEntity[] {
  return definition.entities.flatMap((entity) => {
    if (entity.kind !== "insert") return [entity];
    const inner = Object.hasOwn(definitions, entity.name) ? definitions[entity.name] : undefined;
    return inner && depth < 3 ? withNested(inner, definitions, depth + 1) : [];
  });
}

const linesOf = (entity: DxfEntity): number => {
  if (entity.kind === "polyline") return entity.points.length;
  return entity.kind === "arc" || entity.kind === "circle" ? 4 : 1;
};
