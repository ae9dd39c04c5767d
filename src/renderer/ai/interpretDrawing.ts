import type { DimensionRecord, DxfModel } from "../../shared/dxf/model";
import { unitsFromDimensions } from "../../shared/dxf/units";
import { summarizeDxf } from "../../shared/interpretation/drawingSummary";
import { type Interpretation, UNIT_TO_METERS, type UnitGuess } from "../../shared/interpretation/record";
import { activeFloorOf } from "../../shared/project/projectRecord";
import { runAiAction } from "../account/runAiAction";
import { painted } from "../lib/painted";
import { rasterizeForClaude } from "../plan2d/rasters";
import { inStepOfItsOwn } from "../store/steps";
import { store } from "../store/store";
import { chatLine } from "./chatLine";

/** Has the assistant read the active floor's drawing. `hints`: what the user knows beyond it. */
export async function runInterpretation(hints: string): Promise<void> {
  const floor = activeFloorOf(store().project);
  if (!floor) throw new Error("Δεν υπάρχει DXF.");
  const { id, name, dxf } = floor;
  await runAiAction("Το Claude διαβάζει την κάτοψη…", async (ai) => {
    await ai.ready(painted());
    const { base64: imageBase64 } = rasterizeForClaude(dxf, floor.interpretation);
    const request = { summary: summaryOf(dxf, floor.interpretation), imageBase64, hints: hints || undefined };
    const answer = await ai.answer(window.tirva.claude.interpret(request));
    const now = store().project.floors.find((one) => one.id === id);
    if (!now) throw new Error(`Η ανάγνωση του Claude δεν χρησιμοποιήθηκε: ο όροφος «${name}» έχει αφαιρεθεί.`);
    const read = mergeReading(dxf, now.interpretation, answer);
    inStepOfItsOwn(() => store().setInterpretation(read, id));
    chatLine({ role: "assistant", stage: "interpret", text: tellReading(read, answer, dxf.dimensions) });
  });
}

function summaryOf(dxf: DxfModel, { layers, blocks }: Interpretation): string {
  return `${summarizeDxf(dxf)}\n\nHEURISTIC PRIOR (may be wrong):\n${JSON.stringify({ layers, blocks })}`;
}

/** The assistant's reading over what the floor's record holds by now. The user's corrections stay. */
export function mergeReading(dxf: DxfModel, prior: Interpretation, answer: Interpretation): Interpretation {
  const { overrides, plan, furnitureItems, axisWalls } = prior;
  const kept = Object.entries({ overrides, plan, furnitureItems, axisWalls }).filter(
    ([, value]) => value !== undefined,
  );
  const layerOf = byName(prior.layers, answer.layers);
  const blockOf = byName(prior.blocks, answer.blocks);
  return {
    ...answer,
    ...Object.fromEntries(kept),
    units: unitsOf(dxf, answer.units.unit === "unknown" ? prior.units : answer.units),
    layers: dxf.layers
      .filter(({ total }) => total > 0)
      .map(({ name }) => layerOf.get(name) ?? { name, role: "ignore", confidence: 0.3 }),
    blocks: prior.blocks.map((block) => blockOf.get(block.name) ?? block),
    rooms: answer.rooms.length > 0 ? answer.rooms : prior.rooms,
  };
}

/** Of two entries of one name that of the later list; of one list the first. */
const byName = <Entry extends { name: string }>(...lists: readonly (readonly Entry[])[]): Map<string, Entry> =>
  new Map(lists.flatMap((list) => list.toReversed().map((entry) => [entry.name, entry] as const)));

/** Dimensions that agree know better than anybody who looks at the drawing. */
function unitsOf({ dimensions }: DxfModel, read: UnitGuess): UnitGuess {
  const drawn = unitsFromDimensions(dimensions);
  if (!drawn || drawn.confidence < 0.85 || drawn.unit === read.unit) return read;
  return { unit: drawn.unit, toMeters: UNIT_TO_METERS[drawn.unit], source: "dimensions" };
}

function tellReading(
  { units }: Interpretation,
  answer: Interpretation,
  dimensions: readonly DimensionRecord[],
): string {
  const text = answer.notes || "Η ερμηνεία ολοκληρώθηκε.";
  const isOverruled = answer.units.unit !== "unknown" && units.unit !== answer.units.unit;
  if (!isOverruled) return text;
  return `${text}\n\nℹ Οι μονάδες ορίστηκαν σε «${units.unit}» από ${dimensions.length} διαστάσεις του σχεδίου (το Claude πρότεινε «${answer.units.unit}»).`;
}
