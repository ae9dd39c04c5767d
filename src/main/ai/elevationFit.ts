/*
 * Asks a model to compare pictures of elevations with the 3D model and returns the corrections of
 * heights that it reads from them. fitElevations picks an effort and a token limit that suit the
 * account, builds one message from the request and asks for a tool call. If the effort is refused
 * or the answer is cut off, it asks once more on other terms. cleanFit then keeps the entries that
 * are complete and plausible. Each call handles a single round: what earlier rounds changed comes
 * in as text within the request.
 */
import { EFFORT_ORDER, type Effort } from "../../shared/ai/effort";
import type { ElevationFit, FitElevationsRequest } from "../../shared/ai/elevationFit";
import type { OpeningKind } from "../../shared/interpretation/record";
import { type Fields, known, listIn, numberIn, oneOf, readAll, shareIn, textIn, textsIn } from "./clean";
import { type Gateway, refusesEffort } from "./gateway";
import {
  type Block,
  imageBlock,
  isCutOff,
  type MessagesAnswer,
  type MessagesRequest,
  textBlock,
  toolInput,
} from "./messages";
import { fixed, lines } from "./planText";
import { choice, flag, integer, listOf, number, record, text } from "./schema";

/** Output tokens that each effort needs: what the model thinks counts as output. */
const EFFORT_TOKENS: Readonly<Record<Effort, number>> = {
  low: 4000,
  medium: 8000,
  high: 8192,
  xhigh: 32000,
  max: 64000,
};
/**
 * A floor under the table's values, not under the cap: with a cap of 2000 tokensFor still gives
 * 2000.
 */
const FEWEST_TOKENS = 4000;
/** Of an account that states no ceiling, or one that no answer fits into. */
const USUAL_CAP = 8192;
/**
 * A cap of 1024 is used as it stands; one of 1000 isn't raised to this limit but replaced by
 * USUAL_CAP.
 */
const LOWEST_CAP = 1024;

/**
 * These limits cut the end off a list after its unusable entries are gone, so the bad ones don't
 * take up places. MAX_ADDED holds for added openings and for wall tops, each list by itself.
 */
const MAX_STOREYS = 40;
const MAX_ADDED = 60;
const MAX_REMAINING = 12;
/** Metres; a drawing that is further off was laid beside the wrong thing. */
const MAX_SHIFT = 20;

/**
 * The directions and the zero level set here give the numbers in the answer their meaning: dx to
 * the right, dz up, levels from the finished ground floor. The schema repeats the directions, and
 * the code that cleans the answer passes the signs on unchanged, so a change here changes what the
 * result means.
 */
const SYSTEM = `You are an architect. You check a 3D model against the drawings of its building permit, so that its
heights match them exactly. Positions and widths come from the floor plans and are right. You fix only what elevations
and sections give: the levels of the floors, the sill and head of every window and door, the tops of walls at gables,
setbacks and parapets, the roof's type, eaves, ridge, overhang and ridge direction, and openings that an elevation
shows and the model lacks, or the reverse. You answer through the tool "submit_elevation_fit".

EACH PICTURE shows one elevation sheet: the drawing in GREY, the model's visible edges in RED, and the model's
openings numbered in BLUE. The grid gives horizontal metres from the model's left edge and absolute levels in metres;
0 is the finished level of the ground floor. Where the drawing's own level marks differ from the grid by a few
centimetres, the marks win.

Rules:
- CHECK THE ALIGNMENT FIRST. When the whole drawing is off, report how far the grey drawing has to move: dx to the
  right, dz up, in metres. When the sheet shows another side of the building, report the number of the picture whose
  red model matches it. Read no heights from a misaligned picture in this round.
- Report only what you can read. Never invent a value.
- Give sill and head of each numbered opening whose outline in the drawing differs by more than about 3 cm. A door's
  sill is its floor's level.
- An opening that is drawn but has no red counterpart: add it with its picture, horizontal extent, sill, head and
  kind. A red opening where nothing is drawn: remove it.
- Wall tops that differ: the picture, the horizontal range and the absolute top.
- storeyLevels: the finished floor level of every storey from the ground floor up, with the top of the roof slab last
  when it can be read.
- Roof: its type, the absolute level of the eaves at the wall's face, the absolute ridge, the overhang, whether the
  ridge runs along the long or the short side, and the height of the parapet of a flat roof.
- Set done when everything that can be judged would match within about 3 cm. Otherwise list under remaining what is
  still off.
- Notes: two or three short sentences in Greek.
- Call the tool exactly once.`;

/**
 * Only done and notes have to be given, since a round may find nothing to correct. The picture and
 * opening numbers that the model returns are the ones that contentOf and viewLines print into the
 * message.
 */
const FIT_TOOL = {
  name: "submit_elevation_fit",
  description: "Corrections of the model's heights, read from the elevations and sections.",
  input_schema: record({
    "alignment?": listOf(
      record({
        view: integer("number of the picture"),
        "showsFacade?": integer("number of the picture whose red model this drawing really shows"),
        "dx?": number("metres that the grey drawing has to move to the right"),
        "dz?": number("metres that it has to move up"),
      }),
    ),
    "storeyLevels?": listOf(number(), "absolute, from the ground floor up"),
    "openings?": listOf(
      record({ n: integer(), sill: number(), head: number() }),
      "absolute levels of numbered openings",
    ),
    "remove?": listOf(integer(), "numbers of openings that the drawings don't have"),
    "add?": listOf(
      record({
        view: integer(),
        u0: number(),
        u1: number(),
        sill: number(),
        head: number(),
        kind: choice(["window", "door"]),
      }),
    ),
    "wallTops?": listOf(record({ view: integer(), u0: number(), u1: number(), top: number() })),
    "roof?": record({
      "type?": choice(["flat", "gable", "hip"]),
      "eaves?": number(),
      "ridge?": number(),
      "overhang?": number(),
      "ridgeAlong?": choice(["long", "short"]),
      "parapet?": number(),
    }),
    done: flag(),
    "confidence?": number(),
    "remaining?": listOf(text()),
    notes: text(),
  }),
};

/** The effort nearest to the wish whose answer fits under the account's ceiling. */
export function effortForCap(wish: unknown, cap: number): { effort: Effort; maxTokens: number; lowered: boolean } {
  // A wish that is missing or not a known effort counts as "high".
  const wished = oneOf(EFFORT_ORDER, wish) ?? "high";
  // With a cap of 10000, "max" needs 64000 and "xhigh" 32000, so the loop goes down to "high" and
  // stops, with 8192 tokens and lowered true. With a cap of 5000, "medium" becomes "low" with 4000
  // tokens, but "high" stays "high" and gets 5000, with lowered false.
  let effort = wished;
  // "high" does well with less than it would like.
  while (effort !== "low" && effort !== "high" && EFFORT_TOKENS[effort] > cap) effort = lower(effort);
  return { effort, maxTokens: tokensFor(effort, cap), lowered: effort !== wished };
}

/**
 * Needs EFFORT_ORDER to run from the least effort up. The first entry has nothing before it and
 * would give undefined, so both callers rule out "low" beforehand.
 */
const lower = (effort: Effort): Effort => EFFORT_ORDER[EFFORT_ORDER.indexOf(effort) - 1];

/**
 * The cap is applied last, so it wins over both the floor and the effort's own need.
 */
const tokensFor = (effort: Effort, cap: number): number =>
  Math.min(cap, Math.max(FEWEST_TOKENS, EFFORT_TOKENS[effort]));

/**
 * Asks at most twice: a refused effort leads to one request without it, a cut-off answer to one
 * with less effort, and the first path closes the second. Other errors, and those of the second
 * request, reach the caller.
 */
export async function fitElevations(gateway: Gateway, request: FitElevationsRequest): Promise<ElevationFit> {
  const client = gateway.client();
  const model = request.model || gateway.getModels().interpretModel;
  const { maxTokensCap = 0 } = request;
  // A request without a cap counts as 0 and so gets USUAL_CAP as well.
  const cap = maxTokensCap >= LOWEST_CAP ? maxTokensCap : USUAL_CAP;
  const chosen = effortForCap(request.effort, cap);

  const messages: MessagesRequest["messages"] = [{ role: "user", content: contentOf(request) }];
  // Both attempts send the same messages; only the token limit and the effort differ. Without an
  // effort, output_config is left out altogether.
  const ask = (max_tokens: number, effort?: Effort): Promise<MessagesAnswer> => {
    const body = { model, max_tokens, system: SYSTEM, tools: [FIT_TOOL], messages };
    return gateway.createWithTool(client, effort ? { ...body, output_config: { effort } } : body, FIT_TOOL.name);
  };

  let effort: Effort | undefined = chosen.effort;
  let answer = await ask(chosen.maxTokens, effort).catch((error: unknown) => {
    if (!refusesEffort(error)) throw error;
    // Cleared before asking again, so that the result names no effort and the retry with less
    // effort below is skipped.
    effort = undefined;
    return ask(Math.min(cap, USUAL_CAP));
  });
  // Thinking uses up the same output tokens as the tool call, so less effort leaves more room for
  // the call. After "high" under a cap of 8192 comes "medium" with 8000. At "low" there is nothing
  // further to try, and the cut-off ends in the error below.
  if (!toolInput(answer, FIT_TOOL.name) && isCutOff(answer) && effort && effort !== "low") {
    effort = lower(effort);
    answer = await ask(tokensFor(effort, cap), effort);
  }
  // Read anew, because the second request may have replaced the answer.
  const input = toolInput(answer, FIT_TOOL.name);
  if (input) return cleanFit(input, model, effort);
  throw new Error(
    isCutOff(answer)
      ? "Η προσαρμογή στις όψεις κόπηκε (όριο απάντησης) — δοκίμασε χαμηλότερο effort ή λιγότερες όψεις."
      : "Το Claude δεν επέστρεψε προσαρμογή (χωρίς tool call).",
  );
}

function contentOf(request: FitElevationsRequest): Block[] {
  const { round, maxRounds, views, references, modelText, previous, hints } = request;
  // Each picture follows directly on the text with its number, which ties the two together for the
  // model. The opening tables come later, in the closing text, and refer back to the pictures by
  // that number. An alignFit of 0.874 is shown as 87 %.
  return [
    ...views.flatMap(({ n, sheetTitle, label, alignFit, gridStepM, imageBase64 }) => [
      textBlock(
        `PICTURE ${n} — «${sheetTitle}», compared with the model's ${label} (alignment score ${Math.round(alignFit * 100)} %). Grid every ${gridStepM} m.`,
      ),
      imageBlock(imageBase64),
    ]),
    ...references.flatMap(({ kind, title, note, imageBase64 }) => [
      textBlock(`REFERENCE — ${kind === "section" ? "section" : "roof plan"} «${title}»: ${note}`),
      imageBlock(imageBase64),
    ]),
    textBlock(
      lines(
        `ROUND ${round} of at most ${maxRounds}.`,
        `MODEL:\n${modelText}`,
        ...views.flatMap(viewLines),
        previous && `EARLIER ROUNDS CHANGED:\n${previous}`,
        hints && `KNOWN FACTS: ${hints}`,
        "Call submit_elevation_fit.",
      ),
    ),
  ];
}

function viewLines({ n, openings, levelMarks }: FitElevationsRequest["views"][number]): string[] {
  // One row for each opening, in the columns that the heading below names. The number in front is
  // what the model has to return as n to correct or remove it.
  const told = openings.map((opening) => {
    const [u0, u1, sill, head] = [opening.u0, opening.u1, opening.sill, opening.head].map((value) => fixed(value, 2));
    return `${opening.n} | ${opening.kind} | ${opening.storey} | ${u0}–${u1} | ${sill} → ${head}`;
  });
  const marks = levelMarks.map(({ value, z }) => `${fixed(value, 2)} @ ${fixed(z, 2)}`).join(", ");
  // A view without openings says so outright, while one without level marks leaves their line out.
  return [
    `PICTURE ${n} openings (n | kind | storey | u0–u1 m | sill → head, absolute m):`,
    ...(told.length > 0 ? told : ["(none visible)"]),
    ...(marks ? [`PICTURE ${n} level marks of the drawing (value @ grid level after alignment): ${marks}`] : []),
  ];
}

/**
 * Stricter than listedNumber: the text "3" isn't accepted, and neither is 2.5.
 */
const integerIn = (value: unknown): number | undefined => (Number.isInteger(value) ? (value as number) : undefined);

/**
 * Works without the request, so picture and opening numbers are checked for being integers, not
 * for having been sent. Lists that are missing come out empty, but storeyLevels, roof and effort
 * are left out when not given. done counts only when it is exactly true, so an unclear answer
 * doesn't pass for a finished one.
 */
export function cleanFit(input: Fields, model: string, effort?: Effort): ElevationFit {
  return {
    alignment: readAll(input.alignment, alignmentIn),
    ...(Array.isArray(input.storeyLevels) && { storeyLevels: numbersIn(input.storeyLevels).slice(0, MAX_STOREYS) }),
    openings: readAll(input.openings, (fields) => {
      const n = integerIn(fields.n);
      // A correction needs both sill and head: with only one of them the entry is dropped, not
      // half applied.
      const span = spanIn(fields);
      return n !== undefined && span ? { n, ...span } : null;
    }),
    remove: listIn(input.remove)
      .map(integerIn)
      .filter((n) => n !== undefined),
    add: readAll(input.add, (fields) => {
      const [range, span] = [rangeIn(fields), spanIn(fields)];
      // Whatever isn't "door" becomes a window, so an unclear kind doesn't cost the opening.
      const kind: OpeningKind = fields.kind === "door" ? "door" : "window";
      return range && span ? { ...range, ...span, kind } : null;
    }).slice(0, MAX_ADDED),
    wallTops: readAll(input.wallTops, (fields) => {
      const [range, top] = [rangeIn(fields), numberIn(fields.top)];
      return range && top !== undefined ? { ...range, top } : null;
    }).slice(0, MAX_ADDED),
    ...roofIn(input.roof),
    done: input.done === true,
    confidence: shareIn(input.confidence, 0.5),
    remaining: textsIn(input.remaining).slice(0, MAX_REMAINING),
    notes: textIn(input.notes),
    model,
    ...(effort && { effort }),
  };
}

const numbersIn = (value: unknown): number[] =>
  listIn(value)
    .map(numberIn)
    .filter((number) => number !== undefined);

function alignmentIn(fields: Fields): ElevationFit["alignment"][number] | null {
  const view = integerIn(fields.view);
  const given = { showsFacade: integerIn(fields.showsFacade), dx: numberIn(fields.dx), dz: numberIn(fields.dz) };
  // A missing shift counts as 0 here. A dx of -19.9 passes, while 20 rejects the whole entry,
  // along with its showsFacade.
  const isFar = [given.dx, given.dz].some((shift = 0) => Math.abs(shift) >= MAX_SHIFT);
  // An entry with nothing but its view is still kept; known removes the keys without a value.
  return view === undefined || isFar ? null : { view, ...known(given) };
}

/** Where on a view something stands, metres from its left edge. */
function rangeIn(fields: Fields): { view: number; u0: number; u1: number } | null {
  const [view, u0, u1] = [integerIn(fields.view), numberIn(fields.u0), numberIn(fields.u1)];
  return view === undefined || u0 === undefined || u1 === undefined ? null : { view, u0, u1 };
}

function spanIn(fields: Fields): { sill: number; head: number } | null {
  const [sill, head] = [numberIn(fields.sill), numberIn(fields.head)];
  // Sill 0.9 with head 2.1 passes; equal or reversed levels would give an opening without height
  // and are dropped.
  return sill === undefined || head === undefined || head <= sill ? null : { sill, head };
}

/**
 * Fields are judged singly: an unlisted type with a ridge of 7.2 gives a roof with just the ridge.
 * What isn't a record gives {}, so spreading it adds no roof key.
 */
function roofIn(value: unknown): Pick<ElevationFit, "roof"> {
  const [roof] = readAll([value], (fields) => ({
    type: oneOf(["flat", "gable", "hip"], fields.type),
    eaves: numberIn(fields.eaves),
    ridge: numberIn(fields.ridge),
    overhang: numberIn(fields.overhang),
    ridgeAlong: oneOf(["long", "short"], fields.ridgeAlong),
    parapet: numberIn(fields.parapet),
  }));
  return roof ? { roof: known(roof) } : {};
}
