/*
 * Runs the rounds in which the assistant compares the model with its elevation drawings. A round
 * lays the drawings over the model, sends the pictures with the model in words, lays the answer
 * over the stored fit and rebuilds, so the next round sees the corrected model. Between rounds the
 * state lives in the project, in the sheets with their alignment and in one growing log, which is
 * also sent as what was done before. The corrections can be taken off again while the drawings
 * stay.
 */
import type { ElevationFit, FitElevationsRequest } from "../../../shared/ai/elevationFit";
import { type FittedRound, fitFromAnswer, type Realignment } from "../../../shared/bim/elevations/fitFromAnswer";
import { addedIndex, EMPTY_FIT, type FitSheet, type StoredFit } from "../../../shared/bim/elevations/storedFit";
import type { BimModel } from "../../../shared/bim/model";
import { type BuildParams, DEFAULT_PARAMS } from "../../../shared/bim/params";
import { counted } from "../../../shared/text/counted";
import { useBilling } from "../../account/billingStore";
import { type AiWork, runAiAction } from "../../account/runAiAction";
import { knowPlans } from "../../building/buildModel";
import { painted } from "../../lib/painted";
import { type FitSettings, loadFitSettings } from "../../settings/fitSettings";
import { rememberOpened } from "../../store/opened";
import { inOneStep, inStepOfItsOwn, rememberProject, withoutStep } from "../../store/steps";
import { store } from "../../store/store";
import { chatLine } from "../chatLine";
import { availableFitSheets } from "./fitSheets";
import { modelText } from "./modelText";
import { type Shown, showModel } from "./showModel";

/**
 * Settings left out are loaded, and sheets left out are taken from those available.
 */
export interface FitRunOptions {
  settings?: FitSettings;
  sheets?: readonly FitSheet[];
  /** In place of the window's own words. */
  onProgress?(text: string): void;
  /** What is known of the building beyond its drawings. */
  hints?: string;
  /** Without a line in the conversation. */
  quiet?: boolean;
}

const NO_MODEL = "Χρειάζεται μοντέλο BIM (στάδιο «Μοντέλο BIM»).";
const NOT_DRAWN = "Η προσαρμογή στις όψεις αφορά μοντέλα που χτίστηκαν από κατόψεις (όχι εισαγόμενα IFC / OBJ / GLB).";
const NO_ELEVATIONS = "Δεν υπάρχουν όψεις: άνοιξέ τες σε DXF / DWG μαζί με τις κατόψεις στην «3D κάτοψη».";
const NOT_BUILT = "Το BIM δεν χτίστηκε.";
const STOPPED = "Η προσαρμογή σταμάτησε: οι γύροι που έγιναν έμειναν στο μοντέλο.";

/**
 * Has the assistant compare the model with its elevation drawings, round by round, and takes what it corrects. Each round
 * is one step back. Answers what was done, for the user.
 */
export async function runElevationFit(options: FitRunOptions = {}): Promise<string[]> {
  const { bim, source } = store().project;
  if (!bim) throw new Error(NO_MODEL);
  if (source !== "dxf") throw new Error(NOT_DRAWN);
  // Remembered before the first wait, so that the end of the run can tell whether this project is
  // still the open one. Without it the lines could land in another project's conversation.
  const isOpen = rememberOpened(store);
  return runAiAction(
    "Ανάγνωση των όψεων…",
    async (ai) => {
      const settings = options.settings ?? (await ai.ready(loadFitSettings()));
      await ai.ready(painted());
      const sheets = options.sheets ?? availableFitSheets();
      // Sections and roof plans alone don't do: the pictures to compare are made from elevations.
      if (!sheets.some(({ kind }) => kind === "elevation")) throw new Error(NO_ELEVATIONS);
      await ai.ready(knowPlans());
      // Handed to fitInRounds to be filled, not returned by it, so the lines of finished rounds
      // are still here when a later one throws.
      const log: string[] = [];
      try {
        await fitInRounds(ai, { ...options, settings, sheets }, log);
        // Read anew, because the rounds have rebuilt the model since the run began.
        const { bim: fitted } = store().project;
        if (fitted) log.push(tellModel(fitted));
        return log;
      } finally {
        // Rounds before one that failed stand, and were paid for.
        if (log.length > 0 && isOpen() && !options.quiet)
          chatLine({ role: "system", stage: "bim", text: chatText(log) });
      }
    },
    { isLong: true },
  );
}

/** Forgets what the elevations have corrected, and keeps their drawings for another fit. */
export function clearElevationFit(): void {
  const { fit } = store().project;
  if (!fit) return;
  // A sheet without align counts as never laid: the next fit searches its place afresh, and the
  // marks byClaude and viewFixed go with it.
  const sheets = fit.sheets.map(({ align: _, ...sheet }) => sheet);
  inOneStep(() => {
    store().setFit({ ...EMPTY_FIT(), sheets });
    store().rebuildBim();
  });
}

/**
 * These two are functions because a round changes both the fit and the parameters; a value read
 * once would be outdated in the next round.
 */
const fitNow = (): StoredFit => store().project.fit ?? EMPTY_FIT();
const paramsNow = (): BuildParams => store().project.params ?? DEFAULT_PARAMS;

type FitRun = FitRunOptions & Required<Pick<FitRunOptions, "settings" | "sheets">>;

/**
 * A finished fit returns from inside the loop. Leaving the loop by break means that the user has
 * stopped it, which the line after the loop then tells.
 */
async function fitInRounds(ai: AiWork, { settings, hints, onProgress, ...run }: FitRun, log: string[]): Promise<void> {
  const { model, effort, rounds } = settings;
  const tell = onProgress ?? ai.tell;
  const pause = () => ai.ready(painted());
  const maxTokensCap = useBilling.getState().maxTokensCap ?? 8192;
  let { sheets } = run;
  for (let round = 1; round <= rounds; round++) {
    const step = `(γύρος ${round}/${rounds})…`;
    tell(`Όψεις του μοντέλου και ευθυγράμμιση με τα σχέδια ${step}`);
    // A press of stop can only arrive while this code waits, so it is checked right after a pause:
    // once before the drawing work and once more before the question is sent.
    await pause();
    if (ai.isStopped()) break;
    // From the second round on this is the model that the round before has built.
    const bim = store().project.bim ?? store().rebuildBim();
    if (!bim) throw new Error(store().ui.error ?? NOT_BUILT);
    // The corrections come from the project, but the sheets from this run: they carry the places
    // found so far, and in the first round the project may not know them yet.
    const shown = await showModel(bim, { ...fitNow(), sheets: [...sheets] }, paramsNow().northAngleDeg, pause);
    await pause();
    if (ai.isStopped()) break;
    const { views, references, fit } = shown;
    tell(`Το Claude συγκρίνει ${counted(views.length, "όψη", "όψεις")} με το μοντέλο ${step}`);
    const request: FitElevationsRequest = {
      ...{ round, maxRounds: rounds, views, references, model, effort, maxTokensCap },
      modelText: modelText(bim, paramsNow(), fit),
      ...(log.length > 0 && { previous: log.join("\n") }),
      ...(hints && { hints }),
    };
    const answer = await ai.answer(window.tirva.claude.fitElevations(request));
    const taken = takeAnswer(answer, shown);
    // The next round starts from the places as the answer has corrected them.
    sheets = taken.fit.sheets;
    log.push(...tellRound(round, answer, taken));
    // Told once, in the first round, when the effort that was used differs from the wished one.
    if (round === 1 && answer.effort !== effort) log.push(tellEffort(answer, effort, maxTokensCap));
    // A drawing that lay wrong was not read yet: it is in the next round.
    const isOver = answer.done || (taken.changes === 0 && taken.align.length === 0);
    const open = answer.remaining.join("; ");
    if (isOver || round === rounds) {
      // Points that remain are told only when the answer isn't done. The longer wording is for a
      // run that used up its rounds while there was still something to correct.
      if (open && !answer.done) log.push(`  ${isOver ? "Ανοιχτά" : "Ανοιχτά μετά τον τελευταίο γύρο"}: ${open}`);
      return;
    }
  }
  log.push(STOPPED);
}

/** Lays an answer over the project as it is by now, and builds the model anew, all in one step back. */
function takeAnswer(answer: ElevationFit, { bim, fit: shown, sheets, pictures, openings }: Shown) {
  // The answer speaks of the fit as it was pictured, so that one goes along as shown, while the
  // corrections are laid over the fit that the project holds by now.
  const context = { bim, shown, params: paramsNow(), pictures, openings };
  const taken = fitFromAnswer({ ...fitNow(), sheets }, answer, context);
  const fit = { ...taken.fit, sheets: sheets.map((sheet) => realigned(sheet, taken.align)) };
  // Must come before anything is set, so that a failed rebuild can take back the fit and the
  // parameters together.
  const takeBack = rememberProject();
  // A moved drawing counts here as well: no corrections and one move still make a step of their
  // own. Only a round with neither goes without a step.
  const hasChanged = taken.changes + taken.align.length > 0;
  const isBuilt = (hasChanged ? inStepOfItsOwn : withoutStep)(() => {
    // The fit and the parameters are set before the rebuild, which has to work from both. Its null
    // means failure and leads to the take-back below.
    store().setFit(fit);
    if (Object.keys(taken.params).length > 0) store().updateParams(taken.params);
    return store().rebuildBim() !== null;
  });
  // The last spread must stay last: it replaces log and changes by what the rebuilt model really
  // holds.
  if (isBuilt) return { ...taken, fit, ...withoutUnplaced(taken) };
  takeBack();
  throw new Error(store().ui.error ?? NOT_BUILT);
}

/** Openings that found no room in their wall aren't told as added. */
function withoutUnplaced({ fit, log, changes, additions }: FittedRound): Pick<FittedRound, "log" | "changes"> {
  // The built model shows which additions found a place: addedIndex leads from an opening's id to
  // its index in fit.added.
  const placed = new Set(store().project.bim?.openings.map(({ id }) => addedIndex(id)));
  // Additions pair an opening with the index of its log line. If the one at index 2 of three
  // changes found no room, that line is reworded and 3 changes become 2. The opening is looked up
  // by identity, so it must be the same object as in fit.added.
  const lost = new Set(
    [...additions].flatMap(([opening, line]) => (placed.has(fit.added.indexOf(opening)) ? [] : [line])),
  );
  // Depends on the word that the log line holds: a line without it stays as it is.
  const told = (line: string) => line.replace("Προστέθηκε", "Δεν χώρεσε στον τοίχο του:");
  return { log: log.map((line, i) => (lost.has(i) ? told(line) : line)), changes: changes - lost.size };
}

function realigned(sheet: FitSheet, moves: readonly Realignment[]): FitSheet {
  const move = moves.find(({ sheetId }) => sheetId === sheet.id);
  // A sheet that isn't moved, or was never laid, comes back as the same object.
  if (!move || !sheet.align) return sheet;
  // The old mark goes first. When only the side changes, the old shift means nothing there, and
  // laidOver searches a new one only for a sheet without byClaude.
  const { byClaude: _, ...align } = sheet.align;
  if (move.view !== undefined) return { ...sheet, align: { ...align, view: move.view, viewFixed: true } };
  const { moveX = 0, moveZ = 0 } = move;
  // The offset is what is subtracted from the drawing to reach the model, so a move to the right
  // makes it smaller: dx 2 with moveX 0.5 becomes 1.5, and a point drawn at 5 goes from 3 to 3.5.
  return { ...sheet, align: { ...align, dx: align.dx - moveX, dz: align.dz - moveZ, byClaude: true } };
}

function tellRound(round: number, answer: ElevationFit, taken: ReturnType<typeof takeAnswer>): string[] {
  const { model, effort, done, notes } = answer;
  const by = effort ? `${model}, effort ${effort}` : model;
  const changes = taken.changes > 0 ? counted(taken.changes, "διόρθωση", "διορθώσεις") : "καμία διόρθωση";
  // The two leading spaces are more than looks: chatText knows by them which lines belong under a
  // bullet and which get their own.
  const details = [...taken.log, ...(notes ? [notes] : [])].map((line) => `  ${line}`);
  return [`Γύρος ${round} (${by}): ${changes}${done ? " — οι όψεις ταιριάζουν" : ""}.`, ...details];
}

const tellEffort = ({ effort }: ElevationFit, wished: string, cap: number): string =>
  `  Σημείωση: χρησιμοποιήθηκε effort «${effort ?? "—"}» αντί για «${wished}» λόγω του ορίου απάντησης του server (${cap.toLocaleString("el-GR")} tokens).`;

function tellModel({ openings, bbox3 }: BimModel): string {
  // Whatever isn't a door is told as a window. The height is the highest point of the bounding
  // box, not the sum of the storeys.
  const doors = openings.filter(({ kind }) => kind === "door").length;
  return `BIM: ${doors} πόρτες, ${openings.length - doors} παράθυρα, ύψος ${bbox3.max[2].toFixed(2)} m.`;
}

const chatText = (log: readonly string[]): string =>
  [
    "📐 Προσαρμογή στις όψεις & τομές:",
    ...log.map((line) => (line.startsWith("  ") ? `   ${line.trim()}` : `• ${line}`)),
  ].join("\n");
