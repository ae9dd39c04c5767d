/*
 * Condenses a parsed DXF drawing into a short text: units and extent, then layers, inserted blocks
 * and distinct short texts. `summarizeDxf` joins the lines that its helpers return in a fixed
 * order. The helpers for blocks and texts return nothing when they have nothing to list, so their
 * headings go too. Fixed limits keep these two sections short for large drawings.
 */
import type { BlockDef, DxfModel, LayerInfo } from "../dxf/model";
import { guessUnits, type UnitGuess } from "../dxf/units";
import { type BBox, bboxSize } from "../geometry/box";
import { round } from "../geometry/vector";

const MOST_BLOCKS = 60;
const MOST_TEXTS = 120;
/**
 * In characters; a longer text is left out whole, not cut.
 */
const LONGEST_TEXT = 40;

/** The drawing in a few lines of English, for the AI that interprets it. `units`: what is known of them. */
export function summarizeDxf(model: DxfModel, units: UnitGuess = guessUnits(model)): string {
  const { stats } = model;
  return [
    `FILE: ${model.fileName}  DXF version: ${model.version ?? "?"}`,
    ...measureLines(model, units),
    `ENTITIES: ${stats.entityCount}, LAYERS: ${stats.layerCount}, BLOCK DEFS: ${stats.blockCount}`,
    "",
    "LAYERS (name | color | counts | total length | bbox size | sample texts):",
    ...model.layers.filter((layer) => layer.total > 0).map(layerLine),
    ...blockLines(Object.values(model.blocks)),
    ...textLines(model),
  ].join("\n");
}

function measureLines(model: DxfModel, { unit, toMeters, source }: UnitGuess): string[] {
  const guess = `${unit} (×${toMeters} → m, ${source})`;
  const units = `$INSUNITS=${model.insUnits} → guess: ${guess}; linear dimensions: ${model.dimensions.length}`;
  // Without a box there is no extent to tell, so the line on units stands alone.
  if (!model.bbox) return [units];
  const { minX, minY, maxX, maxY } = model.bbox;
  const [width, height] = bboxSize(model.bbox);
  const place = `x ${short(minX)}…${short(maxX)}, y ${short(minY)}…${short(maxY)}`;
  // Only as good as the guessed factor: a width of 12000 at 0.001 gives 12 m.
  const meters = `${short(width * toMeters)} × ${short(height * toMeters)} m if guess is right`;
  return [units, `EXTENT (drawing units): ${place}  size ${short(width)} × ${short(height)}  (≈ ${meters})`];
}

function layerLine(layer: LayerInfo): string {
  // These five follow the order of the heading in `summarizeDxf`; the parts below are added only
  // where they apply.
  const parts = [
    `- "${layer.name}"`,
    `aci ${layer.colorIndex}`,
    countsText(Object.entries(layer.counts)),
    `len ${short(layer.length)}`,
    sizeText(layer.bbox),
  ];
  if (layer.frozen) parts.push("FROZEN");
  if (layer.sampleTexts.length > 0) parts.push(`texts: ${layer.sampleTexts.slice(0, 6).map(oneLine).join(" / ")}`);
  return parts.join(" | ");
}

function blockLines(blocks: readonly BlockDef[]): string[] {
  // `filter` makes a new array, so sorting leaves the model's blocks as they were. Equal counts
  // keep their order.
  const placed = blocks.filter((def) => def.insertCount > 0).sort((a, b) => b.insertCount - a.insertCount);
  if (placed.length === 0) return [];
  const lines = placed.slice(0, MOST_BLOCKS).map((def) => {
    const counts = new Map<string, number>();
    // Kinds appear in the order they are first met: two lines and a circle give "line:2 circle:1".
    for (const { kind } of def.entities) counts.set(kind, (counts.get(kind) ?? 0) + 1);
    const parts = [sizeText(def.bbox), countsText([...counts]), def.layersUsed.slice(0, 5).join(",")];
    return `- "${def.name}" ×${def.insertCount} | ${parts.join(" | ")}`;
  });
  return ["", "BLOCKS (name | inserts | size | entity kinds | layers inside):", ...lines];
}

function textLines(model: DxfModel): string[] {
  // Repeats count once. The heading tells the number of all that remain, even when fewer are
  // shown.
  const texts = [...new Set(model.texts.map(({ text }) => text))].filter((text) => text.length <= LONGEST_TEXT);
  if (texts.length === 0) return [];
  return [
    "",
    `TEXTS (${texts.length} unique, first ${MOST_TEXTS}):`,
    texts.slice(0, MOST_TEXTS).map(oneLine).join(" | "),
  ];
}

/**
 * Each row of the summary stands for one item or list, which a line break within a name would tear
 * apart.
 */
const oneLine = (text: string) =>
  text
    .split("\n")
    .map((row) => row.trim())
    .join(" ");
const short = (value: number) => String(round(value, 2));
const countsText = (counts: readonly [string, number][]) => counts.map(([kind, n]) => `${kind}:${n}`).join(" ");

/**
 * In drawing units, not metres.
 */
function sizeText(bbox: BBox | null): string {
  if (!bbox) return "-";
  const [width, height] = bboxSize(bbox);
  return `${short(width)}×${short(height)}`;
}
