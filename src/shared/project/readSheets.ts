import { analyzePlan } from "../bim/analysis/analyzePlan";
import { knownAnalysis } from "../bim/analysis/remember";
import { judgedUnit } from "../bim/roles/judgedUnit";
import type { DxfModel } from "../dxf/model";
import { parseDxf } from "../dxf/parse";
import { typicalDoor } from "../dxf/sizes/doorLeaves";
import { judgeUnit } from "../dxf/unitJudge";
import { guessUnits, UNIT_TO_METERS, type UnitGuess, unitsOfScale } from "../dxf/units";
import type { Interpretation } from "../interpretation/record";
import { bboxSide } from "../reading/sheets/boxes";
import { classifySheet, type SheetGuess } from "../reading/sheets/classifySheet";
import { drawingPieces, groupPieces } from "../reading/sheets/drawingPieces";
import { isDoubtful, judgeBesidePlans, judgeByRooms } from "../reading/sheets/judgePlans";
import { openBlock, openFrames } from "../reading/sheets/openBlock";
import { type SheetFeatures, sheetFeatures } from "../reading/sheets/sheetFeatures";
import { findGroundFloor, type SheetPart, titlesFromSheets } from "../reading/sheets/sheetTitles";
import { isTypicalStorey } from "../reading/sheets/sheetWords";
import { type DrawingRegion, type SplitResult, splitDrawing, splitDrawingAuto } from "../reading/sheets/splitDrawing";
import { cutOut } from "../reading/sheets/subDxf";
import { byWorth, isDrawnAgain, type ReadPlan } from "../reading/study/drawnAgain";
import { scoreOf } from "../reading/study/settle";
import { counted } from "../text/counted";
import { interpretPlan, withOwnPlan } from "./interpretPlan";
import { readRoles } from "./readRoles";

/** The drawing of one file, once, and the drawings that lie side by side on it. */
export interface SheetFile {
  dxf: DxfModel;
  sheets: DrawnSheet[];
  /** For the user. */
  notes: string[];
  /** All that stands apart, each for itself; none where everything hangs together. */
  pieces: DrawnSheet[];
  /** What the layers mean, where the drawing is a single plan. */
  interpretation?: Interpretation;
}

export interface DrawnSheet {
  fileName: string;
  /** Of the file's drawing; null for all of it. */
  entityIds: number[] | null;
  /** Metres per drawing unit. */
  toMeters: number;
  features: SheetFeatures;
  guess: SheetGuess;
  /** Lies beside the titled sheets that show the same. */
  isCopy: boolean;
  /** Only of what was taken for a plan. */
  interpretation?: Interpretation;
}

export const readSheets = (text: string, fileName: string): SheetFile => tellSheets(parseDxf(text, fileName));

/** Tells the drawings on a sheet apart, each known for what it is. */
export function tellSheets(drawing: DxfModel): SheetFile {
  const sheet = openBlock(drawing);
  const guessed = unitOf(sheet);
  const dxf = openFrames(sheet, guessed.toMeters);
  const split = guessed.unsure ? splitDrawingAuto(dxf, guessed, unitOf) : splitDrawing(dxf, guessed);
  // The largest drawing may have shown another unit than the whole sheet.
  const units = split.toMeters === guessed.toMeters ? guessed : unitsOfScale(split.toMeters);
  const told = sheetsOf(dxf, units, split);
  const file: SheetFile = { dxf, ...told, pieces: piecesOf(dxf, units, told.sheets) };
  if (!staysWhole(file, split)) return file;
  const [{ entityIds, interpretation }] = file.sheets;
  return { ...file, interpretation: (entityIds === null && interpretation) || interpretPlan(dxf, units) };
}

/** Something lost so far away that the drawing itself would be a speck beside it. */
const FAR = 3;

/** Whether a file holds a single plan. Whoever makes a floor of anything else waits for what its layers mean. */
function staysWhole({ dxf, sheets }: SheetFile, { regions }: SplitResult): boolean {
  if (sheets.length > 1 || sheets[0].guess.kind !== "plan") return false;
  return !dxf.bbox || regions.length === 0 || bboxSide(dxf.bbox) <= FAR * bboxSide(regions[0].bbox);
}

/** The whole drawing as a single sheet. */
export function wholeSheet(dxf: DxfModel): DrawnSheet {
  const units = unitOf(dxf);
  return drawnSheet(readPart(dxf, null, units, dxf.fileName));
}

export const unitOf = (dxf: DxfModel): UnitGuess => judgedUnit(dxf, guessUnits(dxf));

/** A part of a file's drawing that was told apart by other means. Its scale is its own, unless it is known. */
export const sheetOfPart = (
  file: DxfModel,
  { entityIds }: Pick<DrawingRegion, "entityIds">,
  units: UnitGuess,
  name: string,
  toMeters?: number,
): DrawnSheet => drawnSheet(readPart(file, entityIds, units, name, toMeters));

function sheetsOf(dxf: DxfModel, units: UnitGuess, split: SplitResult): Pick<SheetFile, "sheets" | "notes"> {
  const { regions, dropped, sheets = [], notes } = split;
  const isWhole = regions.length === 0 || (regions.length === 1 && dropped === 0);
  const parts = isWhole
    ? [readPart(dxf, null, units, dxf.fileName)]
    : regions.map(({ entityIds }, i) => readPart(dxf, entityIds, units, nameOf(dxf, i, regions.length)));
  const { titled, inSheet, sheetsNamed } = titlesFromSheets(parts, sheets);
  judgeBesidePlans(parts);
  findGroundFloor(parts);
  const copies = new Set(parts.filter((part, i) => titled.size > 0 && !inSheet.has(i) && isCopy(part, parts, inSheet)));
  const interpretations = interpretPlans(
    parts.filter((part) => !copies.has(part)),
    units,
  );
  return {
    sheets: parts.map((part) => {
      const interpretation = interpretations.get(part);
      const sheet = drawnSheet(part, copies.has(part));
      if (!interpretation) return sheet;
      const rooms = part.guess.storey === null ? lookInside(part.dxf, interpretation) : {};
      return { ...sheet, interpretation, features: { ...part.features, ...rooms } };
    }),
    notes: [
      ...(regions.length > 1 ? [`${regions.length} επιμέρους σχέδια στο ίδιο αρχείο.`] : []),
      ...notes,
      ...(dropped > 0
        ? [
            `${counted(dropped, "οντότητα", "οντότητες")} εκτός σχεδίων (πλαίσιο, υπόμνημα, σκόρπια στοιχεία) ${dropped === 1 ? "έμεινε" : "έμειναν"} έξω.`,
          ]
        : []),
      ...(titled.size > 0
        ? [
            `${counted(titled.size, "σχέδιο πήρε τον τίτλο του από την πινακίδα του φύλλου του", "σχέδια πήραν τον τίτλο τους από την πινακίδα του φύλλου τους")} (${counted(sheetsNamed, "φύλλο", "φύλλα")}).`,
          ]
        : []),
      ...(copies.size > 0
        ? [
            copies.size === 1
              ? "1 σχέδιο έξω από τα φύλλα με πινακίδα (αντίγραφο εργασίας, πρόχειρο) έμεινε ανενεργό: ενεργοποίησέ το αν χρειάζεται."
              : `${copies.size} σχέδια έξω από τα φύλλα με πινακίδα (αντίγραφα εργασίας, πρόχειρα) έμειναν ανενεργά: ενεργοποίησέ τα αν χρειάζονται.`,
          ]
        : []),
    ],
  };
}

/** What the layers of the plans mean; those that turn out to be none are plans no longer. */
function interpretPlans(parts: readonly Part[], units: UnitGuess): Map<Part, Interpretation> {
  const plans = parts.flatMap((part): FoundPlan[] => {
    const { dxf, guess, features, toMeters } = part;
    const own = toMeters === units.toMeters ? units : unitsOfScale(toMeters);
    return guess.kind === "plan"
      ? [{ part, dxf, features, units: own, sheet: { ...guess, entities: features.entities } }]
      : [];
  });
  const named = plans.filter(({ sheet }) => sheet.storey !== null);
  const isNamed = named.some(({ sheet }) => sheet.why.startsWith("τίτλος"));
  const storeys = isNamed ? judged(interpretStoreys(named)) : new Map<Part, Interpretation>();
  if ([...storeys.keys()].some(isPlan)) return storeys;
  return judged(interpretUnnamed(plans.filter(({ part }) => isPlan(part))));
}

const isPlan = ({ guess }: SheetPart): boolean => guess.kind === "plan";

function judged(interpretations: Map<Part, Interpretation>): Map<Part, Interpretation> {
  if ([...interpretations.keys()].some((part) => isDoubtful(part, interpretations.size))) {
    const analyses = [...interpretations].map(
      ([part, interp]) => [part, analyzePlan({ id: "found", dxf: part.dxf, interp })] as const,
    );
    judgeByRooms(new Map(analyses));
  }
  return interpretations;
}

interface FoundPlan {
  part: Part;
  dxf: DxfModel;
  features: SheetFeatures;
  units: UnitGuess;
  sheet: SheetGuess & { entities: number };
}

/** Those that others of the same storey make superfluous aren't looked at closely. */
function interpretStoreys(named: readonly FoundPlan[]): Map<Part, Interpretation> {
  const interpretations = new Map<Part, Interpretation>();
  for (const plan of named) {
    const { part, dxf, units, sheet } = plan;
    const rivals = named.filter((other) => other.sheet.storey === sheet.storey && !isTypicalStorey(other.sheet.title));
    const isBeaten = rivals.some((other) => scoreOf(other) > scoreOf(plan)) && !isTypicalStorey(sheet.title);
    if (!isBeaten) interpretations.set(part, interpretPlan(dxf, units));
  }
  return interpretations;
}

function interpretUnnamed(plans: readonly FoundPlan[]): Map<Part, Interpretation> {
  const interpretations = new Map<Part, Interpretation>();
  const known: ReadPlan[] = [];
  for (const { part, dxf, units } of plans.toSorted(byWorth)) {
    const plan = { dxf, interpretation: readRoles(dxf, units) };
    const isAgain = known.some((other) => isDrawnAgain(plan, other));
    if (!isAgain) plan.interpretation = withOwnPlan(dxf, plan.interpretation);
    // Walls that were found by their lines can't be compared with those of a layer.
    if (!isAgain && !plan.interpretation.plan) known.push(plan);
    interpretations.set(part, plan.interpretation);
  }
  return interpretations;
}

/**
 * Everything that hangs together as a sheet of its own, with the small things near it. Most of them are the drawings that
 * are known.
 */
function piecesOf(dxf: DxfModel, units: UnitGuess, sheets: readonly DrawnSheet[]): DrawnSheet[] {
  const { pieces, loose, toMeters } = drawingPieces(dxf, units);
  if (pieces.length < 2) return [];
  const alone = pieces.map(({ n }) => [n]);
  const found = groupPieces(pieces, loose, alone, toMeters).map(({ entityIds }, i, regions) => {
    const fileName = nameOf(dxf, i, regions.length);
    const known = sheets.find((sheet) => sheet.entityIds && holdSame(sheet.entityIds, entityIds));
    return known ? { ...known, fileName, isCopy: false } : readPart(dxf, entityIds, units, fileName);
  });
  const parts = found.filter((piece): piece is Part => "dxf" in piece);
  // They are looked through for a plan only where no sheet is one.
  if (!sheets.some(({ guess }) => guess.kind === "plan")) interpretPlans(parts, units);
  return found.map((piece) => ("dxf" in piece ? drawnSheet(piece) : piece));
}

function holdSame(ids: readonly number[], others: readonly number[]): boolean {
  if (ids.length !== others.length) return false;
  const known = new Set(ids);
  return others.every((id) => known.has(id));
}

const nameOf = ({ fileName }: DxfModel, i: number, count: number): string =>
  count > 1 ? `${fileName} #${i + 1}` : fileName;

interface Part extends SheetPart {
  entityIds: number[] | null;
  toMeters: number;
}

function readPart(
  file: DxfModel,
  entityIds: number[] | null,
  units: UnitGuess,
  name: string,
  knownScale?: number,
): Part {
  const dxf = entityIds ? cutOut(file, entityIds, name) : file;
  const toMeters = knownScale ?? (entityIds ? ownScale(dxf, units) : units.toMeters);
  const features = sheetFeatures(dxf, toMeters);
  const guess = classifySheet(dxf, toMeters, file.fileName, features);
  if (toMeters !== units.toMeters) guess.confidence -= ENLARGED;
  return { dxf, entityIds, toMeters, features, guess };
}

/** How much less a drawing at a scale of its own is trusted: it is a copy for a presentation, or a detail. */
const ENLARGED = 0.1;

/** A detail or a site plan may be drawn at a scale of its own: its doors tell. */
function ownScale(dxf: DxfModel, file: UnitGuess): number {
  if (typicalDoor(dxf) === null) return file.toMeters;
  const { unit, unsure, why } = judgeUnit(dxf, file);
  return why === "doors" && !unsure ? UNIT_TO_METERS[unit] : file.toMeters;
}

const drawnSheet = ({ dxf, entityIds, toMeters, features, guess }: Part, isCopy = false): DrawnSheet => ({
  fileName: dxf.fileName,
  entityIds,
  toMeters,
  features,
  guess,
  isCopy,
});

/** What tells plans apart that nothing names; of copies and of very large plans it isn't worth the time. */
function lookInside(dxf: DxfModel, interp: Interpretation): Pick<SheetFeatures, "floorArea" | "waysOut"> {
  const analysis = knownAnalysis({ id: "found", dxf, interp });
  if (!analysis) return {};
  const { faceSpaces, placed, exteriorRefs, footprintClosed } = analysis;
  const floorArea = faceSpaces.reduce((sum, { area }) => sum + area, 0);
  if (!footprintClosed) return { floorArea };
  return {
    floorArea,
    waysOut: placed.filter(({ kind, wallIndex }) => kind === "door" && exteriorRefs.has(wallIndex)).length,
  };
}

const COPIED: ReadonlySet<string> = new Set(["plan", "elevation", "section", "roofplan", "site"]);

/** Untitled, and of a kind that a framed sheet shows too: a working copy. */
const isCopy = ({ guess }: SheetPart, parts: readonly SheetPart[], inSheet: ReadonlySet<number>): boolean =>
  !guess.why.startsWith("τίτλος") &&
  COPIED.has(guess.kind) &&
  parts.some((other, i) => inSheet.has(i) && other.guess.kind === guess.kind);
