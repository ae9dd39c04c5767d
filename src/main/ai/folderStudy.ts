/*
 * Asks the model what every drawing and document of a building folder is and what the building is
 * like, then turns its tool call into a FolderStudy. studyFolder holds the question: the system
 * prompt, the tool's schema, and the content, which lays out documents first, then sheets, then
 * the closing instruction. cleanStudy takes the answer as untyped fields and rebuilds it part by
 * part, checking choices against the same lists that the schema offers. Ids tie the two halves
 * together, since an entry of the answer finds its sheet in the request by id.
 */
import type { StudyFolderRequest } from "../../shared/ai/folderStudy";
import { FOLDER_SHEET_KINDS } from "../../shared/interpretation/sheetKinds";
import type { StudyBuilding } from "../../shared/reading/heights/studyBuilding";
import type { FolderSheet, FolderStudy } from "../../shared/reading/study/records";
import { COMPASS8 } from "../../shared/scene/compass";
import type { SurroundingItem } from "../../shared/scene/surroundings";
import {
  type Fields,
  known,
  listIn,
  numberIn,
  numIn,
  oneOf,
  readAll,
  recordsIn,
  shareIn,
  storeyIn,
  textIn,
  textsIn,
  wordsIn,
} from "./clean";
import { type Block, imageBlock, pdfBlock, textBlock } from "./messages";
import { lines } from "./planText";
import { questionsIn, questionsSchema } from "./questions";
import { choice, flag, integer, listOf, number, orNull, record, text } from "./schema";
import { SITE_KINDS, SURROUNDING_ITEM } from "./siteAnalysis";
import type { ToolOperation } from "./toolOperation";

/**
 * The schema's description of the questions says "at most 6" in its own words, so a change here
 * needs the same change there.
 */
const MAX_QUESTIONS = 6;
const SEVERITIES = ["low", "medium", "high"] as const;
const ROOFS = ["flat", "hip", "gable"] as const;

/**
 * Code relies on parts of this text. The tool's name must agree with FOLDER_TOOL and with the last
 * line of content, and "doc:" ids are the only ones that sheetIn accepts besides the request's
 * own. The ban on typical values matters because buildingIn can't tell a guessed door of 2.2 m
 * from one that was read: both lie within its bounds.
 */
const FOLDER_SYSTEM = `You are a senior architect and BIM coordinator. You open the whole folder of a Greek building
project for a civil engineer. The application has already cut each CAD file into its drawings (sheets), each with a
picture, a summary and the application's guess of what it is. PDFs, photographs and texts may come too. You answer
through the tool "submit_folder_study".

Every sheet's picture carries a blue metric grid with numbers on its edges: metres of that drawing's own frame, with
the origin at the lower left, x to the right and y up. Use it to measure heights in sections and elevations: a
storey's height between two floor lines, a sill from the floor line. Written level marks and dimensions win; the grid
checks them.

Five tasks:
1. SHEETS. Say what each sheet is, and whether the model is built from it. Exactly ONE architectural plan of each
   storey gets use true. Structural and services variants, furniture layouts and duplicates get false, with a note.
   The plan of a typical floor is storey 1. The survey or coverage diagram, elevations and sections get true. What is
   drawn wins over the application's guess, and a title over the file's name.
2. BUILDING. Storeys, floor-to-floor heights, levels, slab, heights of doors and windows, sills, roof, north angle and
   finishes, read from marks, dimensions, measurements on the grid and the documents. Give a value only when there is
   evidence for it, with one line of evidence for each. Never fill in typical values: the application has its own
   defaults, and tells the user which values were not found.
3. CONFLICTS AND MISSING DATA, found by comparing the drawings with each other.
4. SURROUNDINGS, only from evidence: the survey, the site plan, photographs.
5. PDF PAGES AND PICTURES THAT ARE DRAWINGS are listed as sheets too, with the "doc:" ids. A plan that exists only as
   a PDF or picture gets use true and a note that it will be traced approximately.

All free text is Greek, concise, and without em dashes.`;

/**
 * Keys that end in "?" are read back without it: "facing?" here is fields.facing in sheetIn. A key
 * renamed on one side only would reach the cleaning code as undefined and look like something the
 * model never found.
 */
const FOLDER_TOOL = {
  name: "submit_folder_study",
  description:
    "What every drawing and document of the folder is, what the building is as a whole, and what is contradictory or missing.",
  input_schema: record({
    sheets: listOf(
      record({
        id: text(),
        kind: choice(FOLDER_SHEET_KINDS),
        storey: orNull(integer("plans only: 0 ground floor, 1 first floor, -1 basement; null otherwise")),
        title: text("short title in Greek"),
        "facing?": orNull(choice(COMPASS8, "elevations: the side shown, when stated or derivable")),
        use: flag(
          "true when the model is built from it: one architectural plan per storey, the survey or site plan, and the elevations and sections that give heights",
        ),
        confidence: number(undefined, { minimum: 0, maximum: 1 }),
        "note?": text("one phrase in Greek: why, or what needs care"),
      }),
      'one entry for EVERY sheet id given, plus one for each useful PDF page or image that shows a drawing, with the ids "doc:<document name>:p<page>" for PDF pages and "doc:<document name>" for images',
    ),
    building: record(
      {
        "storeys?": integer("storeys above ground"),
        "storeyHeights?": listOf(
          number(),
          "floor-to-floor height of each storey above ground, the ground floor first, from level marks and dimensions",
        ),
        "floorLevels?": listOf(number(), "finished floor level of each storey; the ground floor is 0"),
        "slabThickness?": number(),
        "doorHeight?": number("typical height of doors, metres"),
        "windowSill?": number("typical sill above the floor, metres"),
        "windowHeight?": number("typical height of windows, metres"),
        "roof?": record({
          "type?": choice(ROOFS),
          "pitchDeg?": number(),
          "overhang?": number(),
          "parapet?": number("height of a flat roof's parapet, metres"),
        }),
        "northAngleDeg?": number(
          "clockwise from the plans' up direction to true north, when a north arrow or the survey shows it",
        ),
        "buildingType?": text(),
        "locationName?": text(),
        "finishes?": text("in Greek: materials and finishes named in the drawings or documents"),
        "evidence?": listOf(text(), "in Greek: one line for each value, saying where it came from"),
      },
      "only values that the material really shows; leave out the rest",
    ),
    conflicts: listOf(
      record({ severity: choice(SEVERITIES), text: text("concrete, in Greek") }),
      "contradictions between drawings: a level that the plan contradicts, an opening missing from the plan, outlines that differ between floors without a setback, scales that disagree",
    ),
    missing: listOf(text(), "in Greek: what a complete model lacks"),
    questions: questionsSchema(
      "at most 6 questions to the engineer, in Greek, only for what the folder can't answer and the model needs",
    ),
    "surroundings?": record(
      {
        "neighbourhood?": text(),
        "items?": listOf(SURROUNDING_ITEM),
      },
      "what surrounds the plot in each compass direction, only when the survey, a site plan or photographs show it",
    ),
    notes: text(
      "in Greek, three to six sentences to the engineer: what was found, how the model will be set up, what is uncertain",
    ),
  }),
};

export const studyFolder: ToolOperation<StudyFolderRequest, FolderStudy> = {
  tool: FOLDER_TOOL,
  system: FOLDER_SYSTEM,
  model: "interpretModel",
  maxTokens: 16000,
  effort: "medium",
  noCall: "Το Claude δεν επέστρεψε μελέτη φακέλου (χωρίς tool call).",
  cutOff: "Η μελέτη του φακέλου κόπηκε (πολύ μεγάλη απάντηση) — δοκίμασε με λιγότερα αρχεία.",
  // Each label follows its picture, because it says "above", and the demand for every SHEET id
  // comes after all the ids it refers to. An absent otherFiles counts as an empty list.
  content: ({ documents, sheets, otherFiles = [], hints }) => [
    ...documents.flatMap(documentBlocks),
    ...sheets.flatMap(sheetBlocks),
    textBlock(
      lines(
        otherFiles.length > 0 && `OTHER FILES in the folder that were not sent (names only): ${otherFiles.join(", ")}`,
        hints && `USER HINTS: ${hints}`,
        'Study the whole folder and call submit_folder_study. Every SHEET id above must appear in "sheets".',
      ),
    ),
  ],
  clean: cleanStudy,
};

/**
 * A document without content gives no blocks, not even its name. The name in the label is what the
 * model is to put into a "doc:" id, and sheetIn compares it with document.name, so the label must
 * carry it unchanged.
 */
function documentBlocks({ kind, name, data, mediaType, text }: StudyFolderRequest["documents"][number]): Block[] {
  if (kind === "text") return text ? [textBlock(`TEXT DOCUMENT "${name}":\n${text}`)] : [];
  if (!data) return [];
  if (kind === "pdf") return [pdfBlock(name, data), textBlock(`DOCUMENT "${name}" (PDF above).`)];
  return [
    imageBlock(data, mediaType || "image/jpeg"),
    textBlock(`IMAGE "${name}" (above): a photograph of the site/building, or a scanned drawing.`),
  ];
}

function sheetBlocks(sheet: StudyFolderRequest["sheets"][number]): Block[] {
  const { id, imageBase64, file, kindGuess, storeyGuess, title, summary } = sheet;
  const picture = imageBase64 ? " (image above)" : " (no image: over the image budget)";
  // Compared with null and not by truthiness, since the ground floor is 0: a guess of 0 must still
  // give ", storey 0".
  const storey = storeyGuess === null ? "" : `, storey ${storeyGuess}`;
  const told = textBlock(
    `SHEET ${id}${picture} — file "${file}"; app's guess: ${kindGuess}${storey}; title candidate «${title}».\n${summary}`,
  );
  return imageBase64 ? [imageBlock(imageBase64), told] : [told];
}

/**
 * Every part of the input goes through a helper that takes unknown values, and an entry that can't
 * be used becomes null for readAll. The request is needed only to match sheet ids. A question
 * without an id is named by its index, such as "folder_2".
 */
export function cleanStudy(input: Fields, request: StudyFolderRequest, model: string): FolderStudy {
  const [building = {}] = recordsIn([input.building]);
  return {
    sheets: readAll(input.sheets, (fields) => sheetIn(fields, request)),
    building: buildingIn(building),
    conflicts: readAll(input.conflicts, ({ severity, text }) => {
      // A conflict stands by its text: with an unknown severity it is kept as "medium", but
      // without words it is given up.
      const words = wordsIn(text);
      return words ? { severity: oneOf(SEVERITIES, severity) ?? "medium", text: words } : null;
    }),
    missing: textsIn(input.missing).filter(isNotBlank),
    questions: questionsIn(input.questions, MAX_QUESTIONS, (id, index) => `folder_${id || index}`).filter(({ label }) =>
      isNotBlank(label),
    ),
    ...surroundingsIn(input.surroundings),
    notes: textIn(input.notes),
    source: "claude",
    model,
    at: new Date().toISOString(),
  };
}

const isNotBlank = (text: string) => text.trim() !== "";

/** Of the request, or a page or picture among its documents, whose id says which. */
function sheetIn(fields: Fields, { sheets, documents }: StudyFolderRequest): FolderSheet | null {
  const { id } = fields;
  if (typeof id !== "string") return null;
  const sheet = sheets.find((one) => one.id === id);
  // An id that is neither in the request nor a "doc:" id has no drawing behind it, so the entry is
  // dropped.
  if (!sheet && !id.startsWith("doc:")) return null;
  // "doc:plans.pdf:p3" gives the name "plans.pdf" and the page "3"; "doc:site.jpg" gives
  // "site.jpg" and no page. The lazy group ends only where the rest is a page suffix or nothing,
  // so a colon inside a name stays part of it. The s flag lets a name hold a line break.
  const [, name, page] = /^(?:doc:)?(.*?)(?::p(\d+))?$/s.exec(id) ?? [];
  // A page number marks a PDF by itself; without one, the kind of the document with that name
  // decides.
  const isPdf = page !== undefined || documents.some((document) => document.kind === "pdf" && document.name === name);
  const note = wordsIn(fields.note);
  // A sheet of the request wins over what the id says: it counts as "cad" and brings its own file
  // and size. With || an empty title from the model gives way to the sheet's, and that one to the
  // id.
  return {
    id,
    file: sheet?.file ?? name,
    origin: sheet ? "cad" : isPdf ? "pdf" : "image",
    title: textIn(fields.title) || sheet?.title || id,
    kind: oneOf(FOLDER_SHEET_KINDS, fields.kind) ?? "other",
    storey: storeyIn(fields.storey),
    facing: oneOf(COMPASS8, fields.facing) ?? null,
    use: Boolean(fields.use),
    confidence: shareIn(fields.confidence, 0.5),
    source: "claude",
    ...known({ note, sizeM: sheet?.sizeM, page: page === undefined ? undefined : Number(page) }),
  };
}

/**
 * No defaults are put in here: the prompt tells the model that the application has its own and
 * reports what was not found. The bounds are metres, or degrees for the pitch and the north angle.
 */
function buildingIn(fields: Fields): StudyBuilding {
  const storeys = numberIn(fields.storeys) ?? 0;
  const [given = {}] = recordsIn([fields.roof]);
  const roof = known({
    type: oneOf(ROOFS, given.type),
    pitchDeg: numIn(given.pitchDeg, 3, 60),
    overhang: numIn(given.overhang, 0, 2.5),
    parapet: numIn(given.parapet, 0, 2),
  });
  // The storey count is tested before it is rounded: 2.4 gives 2, while 0.6 and 30.4 are refused.
  // A missing count became 0 above and fails the same test. The roof is set only if one of its own
  // fields was found, so that an empty object doesn't pass for a known roof.
  const found = known({
    storeys: storeys >= 1 && storeys <= 30 ? Math.round(storeys) : undefined,
    storeyHeights: allIn(fields.storeyHeights, 2.2, 8),
    floorLevels: allIn(fields.floorLevels, -12, 100),
    slabThickness: numIn(fields.slabThickness, 0.08, 0.6),
    doorHeight: numIn(fields.doorHeight, 1.8, 3.2),
    windowSill: numIn(fields.windowSill, 0, 2),
    windowHeight: numIn(fields.windowHeight, 0.3, 3),
    roof: Object.keys(roof).length > 0 ? roof : undefined,
    northAngleDeg: numIn(fields.northAngleDeg, -360, 360),
    buildingType: wordsIn(fields.buildingType),
    locationName: wordsIn(fields.locationName),
    finishes: wordsIn(fields.finishes),
  });
  // Unlike the values beside it, evidence is there even when nothing was found, as an empty list.
  return { ...found, evidence: textsIn(fields.evidence).filter(isNotBlank) };
}

/** Storeys are told apart by their place: without one of the values the others would move. */
function allIn(value: unknown, low: number, high: number): number[] | undefined {
  // With heights [3.4, 12, 3] and bounds of 2.2 to 8, the 12 costs the whole list: keeping [3.4,
  // 3] would give storey 1 the height of storey 2. An empty list counts as not found.
  const numbers = listIn(value).map((number) => numIn(number, low, high));
  return numbers.length > 0 && !numbers.includes(undefined) ? (numbers as number[]) : undefined;
}

/**
 * Returns an object to be spread, so that a study without surroundings lacks the key altogether.
 */
function surroundingsIn(value: unknown): Pick<FolderStudy, "surroundings"> {
  const [{ neighbourhood, items: given } = {}] = recordsIn([value]);
  const items = readAll(given, ({ dir, kind, text, distance, height }): SurroundingItem | null => {
    const side = oneOf(COMPASS8, dir);
    if (!side || typeof text !== "string") return null;
    const sizes = known({ distance: numIn(distance, 0, 2000), height: numIn(height, 0, 150) });
    return { dir: side, kind: oneOf(SITE_KINDS, kind) ?? "other", text, ...sizes, source: "claude" };
  });
  const area = typeof neighbourhood === "string" && isNotBlank(neighbourhood) ? neighbourhood : "";
  // Either one is enough: items alone come with an empty neighbourhood, and a neighbourhood alone
  // with an empty list.
  return items.length > 0 || area ? { surroundings: { neighbourhood: area, items } } : {};
}
