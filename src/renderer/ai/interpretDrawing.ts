/*
 * Sends the active floor's drawing to the assistant, as a text summary and a raster image, and
 * merges the answer into that floor's interpretation. The merge lets the user's corrections
 * outlive the new reading and weighs the proposed unit against evidence in the drawing. The result
 * is stored under the id of the floor that was read, and the chat then tells the outcome,
 * including a unit that differs from the proposed one.
 */
import { unitEvidence } from "../../shared/bim/doubts";
import type { DxfModel } from "../../shared/dxf/model";
import { judgeUnit } from "../../shared/dxf/unitJudge";
import { unitsFromDimensions } from "../../shared/dxf/units";
import { summarizeDxf } from "../../shared/interpretation/drawingSummary";
import {
  type DrawingUnit,
  type Interpretation,
  UNIT_TO_METERS,
  type UnitGuess,
} from "../../shared/interpretation/record";
import { withOwnPlan } from "../../shared/project/interpretPlan";
import { activeFloorOf } from "../../shared/project/projectRecord";
import { runAiAction } from "../account/runAiAction";
import { painted } from "../lib/painted";
import { rasterizeForClaude } from "../plan2d/rasters";
import { inStepOfItsOwn } from "../store/steps";
import { store } from "../store/store";
import { chatLine } from "./chatLine";

/** Has the assistant read the active floor's drawing. `hints`: what the user knows beyond it. */
export async function runInterpretation(hints: string): Promise<void> {
  // Held from the start: the user may switch floors while the answer is awaited, and the result
  // must still go to this one.
  const floor = activeFloorOf(store().project);
  if (!floor) throw new Error("Δεν υπάρχει DXF.");
  const { id, name, dxf } = floor;
  await runAiAction("Το Claude διαβάζει την κάτοψη…", async (ai) => {
    await ai.ready(painted());
    const { base64: imageBase64 } = rasterizeForClaude(dxf, floor.interpretation);
    const request = { summary: summaryOf(dxf, floor.interpretation), imageBase64, hints: hints || undefined };
    const answer = await ai.answer(window.tirva.claude.interpret(request));
    // Looked up afresh because the record may have changed during the wait. The merge builds on
    // the interpretation of now, not on the one that was sent.
    const now = store().project.floors.find((one) => one.id === id);
    if (!now) throw new Error(`Η ανάγνωση του Claude δεν χρησιμοποιήθηκε: ο όροφος «${name}» έχει αφαιρεθεί.`);
    const read = withOwnPlan(dxf, mergeReading(dxf, now.interpretation, answer));
    // The id is passed explicitly, since the active floor may be another by this time.
    inStepOfItsOwn(() => store().setInterpretation(read, id));
    chatLine({ role: "assistant", stage: "interpret", text: tellReading(dxf, read, answer) });
  });
}

/**
 * Of the prior reading, layers and blocks are given as JSON; its units are used in summarizing the
 * drawing.
 */
function summaryOf(dxf: DxfModel, { units, layers, blocks }: Interpretation): string {
  return `${summarizeDxf(dxf, units)}\n\nHEURISTIC PRIOR (may be wrong):\n${JSON.stringify({ layers, blocks })}`;
}

/** Full confidence is the user's alone. */
const SUREST = 0.99;

/**
 * The assistant's reading over what the floor's record holds by now. The user's corrections stay; a plan that was found
 * for want of roles makes way.
 */
export function mergeReading(dxf: DxfModel, prior: Interpretation, answer: Interpretation): Interpretation {
  const { overrides, corrected, furnitureItems, axisWalls } = prior;
  // A plan marked as found is dropped, so withOwnPlan receives a record without it. Any other plan
  // is carried over.
  const plan = prior.plan?.found ? undefined : prior.plan;
  // Undefined values must go before the spread below, where they would otherwise overwrite what
  // the answer holds under the same keys.
  const kept = Object.entries({ overrides, plan, corrected, furnitureItems, axisWalls }).filter(
    ([, value]) => value !== undefined,
  );
  // An answer of 1 becomes 0.99, while 0.7 stays as it is.
  const read = answer.layers.map((layer) => ({ ...layer, confidence: Math.min(SUREST, layer.confidence) }));
  const layerOf = byName(prior.layers, read);
  const blockOf = byName(prior.blocks, answer.blocks);
  // Order matters: kept values override the answer, and the fields named after them override both.
  // Layers follow the drawing, so a layer name that only the answer knows is dropped, and a layer
  // with content that nobody has read becomes "ignore" at 0.3. Blocks likewise keep to the prior
  // list.
  return {
    ...answer,
    ...Object.fromEntries(kept),
    units: unitsOf(dxf, prior.units, answer.units),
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

/** The user knows the unit best, then doors, then dimensions that agree; only then whoever looks at the drawing. */
function unitsOf(dxf: DxfModel, prior: UnitGuess, read: UnitGuess): UnitGuess {
  if (prior.source === "user" || read.unit === "unknown") return prior;
  const { unit, unsure, why } = judgeUnit(dxf);
  // When the doors confirm the prior unit, the prior is returned whole and keeps its source;
  // otherwise the unit is recorded as inferred.
  if (why === "doors" && !unsure) return unit === prior.unit ? prior : unitOf(unit, "inferred");
  const drawn = unitsFromDimensions(dxf.dimensions);
  // Dimensions overrule the reading only if they disagree with it at a confidence of at least
  // 0.85. At 0.84, or when both name the same unit, the reading stands with its own source.
  if (!drawn || drawn.confidence < 0.85 || drawn.unit === read.unit) return read;
  return unitOf(drawn.unit, "dimensions");
}

/**
 * Takes the factor from the table, so unit and toMeters can't drift apart.
 */
const unitOf = (unit: DrawingUnit, source: UnitGuess["source"]): UnitGuess => ({
  unit,
  toMeters: UNIT_TO_METERS[unit],
  source,
});

function tellReading(dxf: DxfModel, { units }: Interpretation, { notes, units: read }: Interpretation): string {
  const text = notes || "Η ερμηνεία ολοκληρώθηκε.";
  // The unit is mentioned only where the assistant proposed one and another was kept.
  if (read.unit === "unknown" || units.unit === read.unit) return text;
  const proposed = `(το Claude πρότεινε «${read.unit}»)`;
  // The source picks the wording: set from the dimensions, with their number, or else left as it
  // was, with evidence if there is some.
  if (units.source === "dimensions") {
    return `${text}\n\nℹ Οι μονάδες ορίστηκαν σε «${units.unit}» από ${dxf.dimensions.length} διαστάσεις του σχεδίου ${proposed}.`;
  }
  const evidence = unitEvidence(dxf, units);
  return `${text}\n\nℹ Οι μονάδες έμειναν «${units.unit}»${evidence ? `: με αυτές ${evidence.words}` : ""} ${proposed}.`;
}
