/*
 * Makes the record of one plan: walls from the layers or from the assistant's reading, corrections
 * from a check of the model, then the drawn furniture and its names. The order counts, since the
 * check sets the `fix` with which the walls are built, and the search for furniture needs those
 * walls and stairs. Steps hand on a new copy of the sheet but write into one shared list of notes,
 * which is put on the sheet at the end. A failed check or naming leaves a note and keeps what was
 * reached; a plan without walls throws.
 */
import { storeyLabel } from "../../shared/bim/storeyLabel";
import type { DxfModel } from "../../shared/dxf/model";
import type { Point } from "../../shared/geometry/vector";
import {
  drawnPlan,
  interpretationOf,
  notFurniture,
  type OwnWalls,
  ownWalls,
  rolesOf,
  strong,
} from "../../shared/plan3d/layerPlan";
import type { Plan3DSheet } from "../../shared/plan3d/types";
import { labelsOfNames } from "../../shared/reading/furniture/blockNames";
import { furnitureCandidates } from "../../shared/reading/furniture/candidates";
import { buildPlan } from "../../shared/reading/plan/buildPlan";
import type { Wall } from "../../shared/reading/plan/openingsOnWalls";
import type { FixStep } from "../../shared/reading/plan/weldedPlan";
import type { FolderItem } from "../../shared/reading/study/records";
import { counted } from "../../shared/text/counted";
import { messageOf } from "../../shared/text/messageOf";
import { useAccount } from "../account/account";
import { refreshBalance } from "../account/billingStore";
import { cannotAfford, estimateAction } from "../account/estimates";
import type { AiWork } from "../account/runAiAction";
import { knowPlan } from "../building/buildModel";
import { store } from "../store/store";
import { checkSheet } from "./checkSheet";
import { nameSheetFurniture } from "./nameFurniture";
import { type CadPlanReading, readCadPlanParts } from "./readCadPlanParts";
import { assemblyOf, baseOf } from "./sheetCache";

export interface ReadOptions {
  /** Walls are always read by sight. */
  forceClaude?: boolean;
  /** Where that can't be, the plan isn't built from its layers either. */
  withoutLayers?: boolean;
  /** Whether the assistant names the drawn furniture and checks the model; by default it does. */
  furniture?: boolean;
  /**
   * Neither this nor `furniture` has an effect without a key, or after the reading by sight has
   * failed.
   */
  check?: boolean;
}

/**
 * A `FolderItem` may come without its drawing; reading needs one.
 */
export type DrawnItem = FolderItem & { dxf: DxfModel };

/** Reads one plan. Throws when it shows no walls. */
export async function readSheet(item: DrawnItem, id: string, options: ReadOptions, ai: AiWork): Promise<Plan3DSheet> {
  const { dxf: src, sheet: of } = item;
  const toMeters = item.toMeters || 1;
  // Starts as a plan from layers, which is also what the fallback below measures; `mode` changes
  // once a reading has succeeded.
  let sheet: Plan3DSheet = {
    id,
    title: of.title,
    ...(of.isNamed && { isNamed: true }),
    file: of.file,
    storey: of.storey,
    src,
    toMeters,
    mode: "layers",
    wallChoice: {},
    extraWalls: [],
    cands: [],
    labels: {},
    extraFurniture: [],
    notes: [],
  };
  const notes: string[] = [];
  // Settings that aren't there yet count as no key.
  let canAsk = useAccount.getState().settings?.hasKey === true;
  // Awaited first, because `strong` and `ownWalls` below ask about the same layers without
  // waiting.
  await knowLayers(item);
  const probe = strong(src, toMeters);
  let read: CadPlanReading | null = null;
  try {
    // Sight is for plans whose layers give no walls of their own, unless it is forced. The answer
    // may still be null, when credits are short.
    if (canAsk && (options.forceClaude || !ownWalls(src, toMeters))) read = await readBySight(sheet, options, ai);
  } catch (error) {
    // Going on with the layers needs three things: that they are allowed, that the user hasn't
    // stopped the work, and that they give at least one wall. Otherwise the first error is the one
    // to show.
    if (options.withoutLayers || ai.isStopped() || assemblyOf(sheet).walls.length === 0) throw error;
    noteFailure(notes, `Η ανάγνωση των τοίχων από το Claude δεν έγινε (${messageOf(error)}).`);
    // Stops the check and the naming of furniture as well, so one failed request isn't followed by
    // more.
    canAsk = false;
  }
  if (read) sheet = { ...sheet, mode: "claude", reading: read.reading, review: read.review };
  else if (probe) notes.push(layersNote(probe));
  else {
    // Reached without a reading and without strong layers: the walls are used as found, and both
    // the mark and the note say that they need a look.
    sheet = { ...sheet, weakLayers: true };
    notes.push(`${capitalized(FOUND_WALLS)}.`);
  }
  // Before the parts are taken below, so that they are built with the corrections.
  if (canAsk && options.check !== false) sheet = await checked(sheet, notes, ai);

  const { walls, rooms, stairs } = read ? readParts(sheet, read, notes) : layerParts(sheet);
  if (sheet.fix) notes.push(fixNote(sheet.fix));
  const interp = interpretationOf(src, toMeters);
  // The last argument is true just when the walls come from layers that `strong` accepted; with a
  // reading it is false, whatever the layers are like.
  const cands = furnitureCandidates(src, toMeters, { walls, stairs, ...notFurniture(interp, !read && probe !== null) });
  // Names of blocks cost no request. These labels stay if the assistant isn't asked or fails.
  const labels = labelsOfNames(cands);
  const labelled = Object.keys(labels).length;
  sheet = { ...sheet, cands, labels };
  if (cands.length === 0) notes.push("Δεν βρέθηκαν σχεδιασμένα αντικείμενα (έπιπλα) στην κάτοψη.");
  else if (canAsk && options.furniture !== false) sheet = await named(sheet, walls, rooms, notes, ai);
  else if (labelled > 0) {
    notes.push(`Έπιπλα: ${labelled} από τα ${cands.length} αριθμημένα αντικείμενα του σχεδίου, από τα ονόματά τους.`);
  }
  return { ...sheet, notes };
}

/** Null when the credits don't suffice and the layers may do. */
async function readBySight(
  sheet: Plan3DSheet,
  { withoutLayers = false }: ReadOptions,
  ai: AiWork,
): Promise<CadPlanReading | null> {
  const cost = estimateAction("tracePlan");
  // A function, because the balance may change between the two calls. With `withoutLayers` it is
  // false at any balance: there is nothing to fall back on, so the attempt is made and its error
  // reaches the user.
  const isShort = () => !withoutLayers && cannotAfford(cost);
  if (isShort()) return null;
  ai.tell(`Το Claude διαβάζει την κάτοψη «${sheet.title}»…`);
  const storey = storeyLabel(sheet.storey ?? 0);
  const hints = `This is one floor plan (${storey}); it will be shown as a furnished cut-away plan, so every interior partition matters.`;
  try {
    // The await is what lets the `catch` see a failure of the reading.
    return await readCadPlanParts(sheet, hints, ai);
  } catch (error) {
    // The balance known here may be older than the failed request. If the fresh one turns out too
    // low, null leads on to the layers without an error.
    await refreshBalance();
    if (isShort()) return null;
    throw error;
  }
}

const layersNote = ({ walls, rooms }: { walls: number; rooms: number }): string =>
  `Τοίχοι από τα layers του σχεδίου (${counted(walls, "τοίχος", "τοίχοι")}, ${counted(rooms, "κλειστός χώρος", "κλειστοί χώροι")}): ακριβώς όπως είναι σχεδιασμένοι, χωρίς ανάγνωση από το Claude.`;

/** What the user is told of a plan whose layers promise little. */
export const FOUND_WALLS = "τοίχοι όπως βρέθηκαν στο σχέδιο, έλεγξέ τους";

/**
 * Needs at least one character, as `text[0]` of an empty text is undefined.
 */
const capitalized = (text: string): string => text[0].toLocaleUpperCase("el") + text.slice(1);

/**
 * Both ways of reading end in this shape, so the search for furniture needn't know where the walls
 * came from.
 */
interface PlanParts {
  walls: readonly Wall[];
  rooms: readonly { name: string; position: Point }[];
  stairs: Point[][];
}

function layerParts(sheet: Plan3DSheet): PlanParts {
  const { walls, welded } = assemblyOf(sheet);
  if (walls.length === 0) {
    throw new Error("δεν βρέθηκαν τοίχοι· με «Ολόκληρο κτίριο με ορόφους και στέγη…» ορίζεις τι είναι κάθε layer");
  }
  // Rooms stay empty here, so the assistant names furniture without them when the walls come from
  // layers.
  return { walls, rooms: [], stairs: welded.stairs.map(({ polygon }) => polygon) };
}

function readParts(sheet: Plan3DSheet, { reading, review, reviewNote }: CadPlanReading, notes: string[]): PlanParts {
  const { geo, net } = baseOf(sheet);
  if (!net) throw new Error("λείπει η ανάγνωση των τοίχων");
  // Built again from the reading, now with the review and the check's corrections, so the counts
  // in the note are those of the final plan.
  const { runs, trace, welded, stats } = buildPlan(reading, geo, net, review, sheet.fix ?? null);
  const onCad = Math.round(stats.onCad * 100);
  const reviewed = review
    ? `Στον πρώτο έλεγχο δέχτηκε ${stats.accepted}, αφαίρεσε ${stats.struck}, πρόσθεσε ${stats.added}.`
    : reviewNote;
  notes.push(
    `Τοίχοι με ανάγνωση από το Claude: ${stats.walls} τοίχοι, ${onCad} % του μήκους τους πάνω σε γραμμές του CAD. ${reviewed}`.trim(),
  );
  return {
    walls: runs.flatMap(({ pieces }) => pieces),
    rooms: trace.rooms,
    stairs: welded.stairs.map(({ polygon }) => polygon),
  };
}

/** The notes lie folded under the plan: what went wrong has to be seen without them. */
function noteFailure(notes: string[], text: string): void {
  notes.push(text);
  store().setError(text);
}

/**
 * An upper limit: the second round runs when the first one had a step to make.
 */
const ROUNDS = 2;

/** What a finished round has corrected stays when the next one fails. */
async function checked(sheet: Plan3DSheet, notes: string[], ai: AiWork): Promise<Plan3DSheet> {
  let current = sheet;
  try {
    for (let round = 1; round <= ROUNDS; round++) {
      ai.tell(
        `Το Claude ελέγχει το μοντέλο της «${sheet.title}» πάνω στο σχέδιο${round > 1 ? " (δεύτερη ματιά)" : ""}…`,
      );
      const check = await checkSheet(current, round, ai);
      // No check leaves the corrections so far as they are.
      if (!check) break;
      // Taken over even when the check has no step, and before the loop ends: `fixNote` can then
      // tell a check without corrections from none at all.
      current = { ...current, fix: check.over(current.fix) };
      if (!check.step) break;
    }
  } catch (error) {
    noteFailure(notes, `Ο έλεγχος του μοντέλου πάνω στο σχέδιο δεν ολοκληρώθηκε (${messageOf(error)}).`);
  }
  return current;
}

function fixNote({ steps, notes }: NonNullable<Plan3DSheet["fix"]>): string {
  if (steps.length === 0) return `Έλεγχος του μοντέλου πάνω στο σχέδιο: χωρίς διορθώσεις. ${notes}`.trim();
  // Sums one field over the steps of all rounds; a step without that field adds 0.
  const count = (field: keyof FixStep) => steps.reduce((sum, step) => sum + (step[field]?.length ?? 0), 0);
  // Walls leave in two ways, which are added up: 2 added, 1 removed and 2 struck read "+2 / −3".
  const change = (what: "Walls" | "Openings" | "Stairs", struck = 0) =>
    `+${count(`add${what}`)} / −${count(`remove${what}`) + struck}`;
  return `Έλεγχος του μοντέλου πάνω στο σχέδιο: τοίχοι ${change("Walls", count("struckWalls"))}, ανοίγματα ${change("Openings")}, σκάλες ${change("Stairs")}. ${notes}`.trim();
}

async function named(
  sheet: Plan3DSheet,
  walls: PlanParts["walls"],
  rooms: PlanParts["rooms"],
  notes: string[],
  ai: AiWork,
): Promise<Plan3DSheet> {
  const count = sheet.cands.length;
  ai.tell(`Το Claude αναγνωρίζει τα έπιπλα της «${sheet.title}» (${count} αντικείμενα)…`);
  try {
    const { labels, extraFurniture, notes: said } = await nameSheetFurniture(sheet, walls, rooms, ai);
    // "none" and "part" are answers but no furniture: of the labels sofa, part and none, 1 is
    // counted.
    const known = Object.values(labels).filter((label) => label !== "none" && label !== "part").length;
    const extra = extraFurniture.length > 0 ? `, και ${extraFurniture.length} που δεν είχαν πλαίσιο` : "";
    notes.push(`Έπιπλα: ${known} από τα ${count} αριθμημένα αντικείμενα του σχεδίου${extra}. ${said}`.trim());
    return { ...sheet, labels, extraFurniture };
  } catch (error) {
    // Depends on the labels that came from block names, because the sheet returned below still has
    // them.
    const left =
      Object.keys(sheet.labels).length > 0
        ? "έμειναν όσα λένε τα ονόματα του σχεδίου, όρισε τα υπόλοιπα με κλικ στον έλεγχο"
        : "η κάτοψη είναι χωρίς έπιπλα, όρισέ τα με κλικ στον έλεγχο";
    noteFailure(notes, `Η αναγνώριση των επίπλων από το Claude δεν έγινε (${messageOf(error)}): ${left}.`);
    return sheet;
  }
}

/** Finds what a plan's layers give; in large drawings beside the window. */
export async function knowLayers({ dxf, toMeters }: Pick<DrawnItem, "dxf" | "toMeters">): Promise<void> {
  await knowPlan({ id: "plan", dxf, interp: rolesOf(dxf, toMeters || 1) });
  // One in survey coordinates lies elsewhere in its model.
  await knowPlan(drawnPlan(dxf, toMeters || 1));
}

/** What will give a plan its walls as it is drawn. */
export async function askOwnWalls({ dxf, toMeters }: FolderItem): Promise<OwnWalls | null> {
  // A file without a drawing gets the same answer as one whose layers give no walls.
  if (!dxf) return null;
  await knowLayers({ dxf, toMeters });
  return ownWalls(dxf, toMeters || 1);
}
