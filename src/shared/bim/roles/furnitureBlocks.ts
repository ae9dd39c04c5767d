import type { BlockDef, DxfEntity, DxfModel } from "../../dxf/model";
import { doorLeaves } from "../../dxf/sizes/doorLeaves";
import { straightLines } from "../../dxf/sizes/placements";
import { type QuarterArc, quarterArcs } from "../../dxf/sizes/quarterArcs";
import { bboxSize } from "../../geometry/box";
import { joins } from "../../geometry/segment";
import { dist } from "../../geometry/vector";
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
 * without a door's swing. Who saves a door as "DESK4" still draws a leaf and its swing.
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
    const isPiece = block.role === "furniture";
    if (!(isPiece || block.role === "other") || SIGNS.test(block.name) || !scale || !definition) return block;
    const role = looksLikeDoor(definition, scale, isPiece)
      ? "door"
      : !isPiece && looksLikeFurniture(definition, definitions, scale) && "furniture";
    return role ? { ...block, role, note: "από το σχήμα του" } : block;
  });
}

/** A swing that fills the block, whatever its leaf is drawn of. A piece for a corner is as round, but has two straight sides. */
function looksLikeDoor({ bbox, entities }: BlockDef, scale: number, mayBePiece: boolean): boolean {
  if (!bbox) return false;
  const longest = Math.max(...bboxSize(bbox));
  return quarterArcs(entities).some(
    (arc) =>
      isDoorWide(arc.radius * scale) &&
      arc.radius > FILLED * longest &&
      dist(...arc.ends) > SWUNG * arc.radius &&
      (!mayBePiece || sidesOf(arc, entities) === 1),
  );
}

/** To how many ends of an arc a line leads from its middle. */
const sidesOf = ({ center, radius, ends }: QuarterArc, entities: readonly DxfEntity[]): number =>
  ends.filter((end) => straightLines(entities).some((line) => joins(line, center, end, AT_END * radius))).length;

/** Of a door's longer side: what its swing takes up. */
const FILLED = 0.75;
/** Of its width: how far a door's tip is from where it shuts. */
const SWUNG = 1.2;
/** Of its width. */
const AT_END = 0.15;

function looksLikeFurniture(definition: BlockDef, definitions: DxfModel["blocks"], scale: number): boolean {
  if (!definition.bbox) return false;
  const [width, height] = bboxSize(definition.bbox).map((side) => side * scale);
  const [narrow, long] = [Math.min(width, height), Math.max(width, height)];
  if (narrow < THINNEST || narrow > LARGEST || long > LONGEST) return false;
  const members = withNested(definition, definitions);
  if (members.some(({ kind }) => kind === "text" || kind === "hatch")) return false;
  // The backs of chairs are as round as a door's swing, but have no leaf.
  const doors = doorLeaves({ ...definition, blocks: definitions });
  if (doors.some((door) => isDoorWide(door.width * scale))) return false;
  const lines = members.reduce((sum, member) => sum + linesOf(member), 0);
  return lines >= (long > LARGEST ? MANY_LINES : FEWEST_LINES);
}

const isDoorWide = (width: number): boolean => width > 0.5 && width < 1.5;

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
