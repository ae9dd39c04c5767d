/*
 * Asks the model which numbered outlines of a survey are the plot, its building, the neighbours
 * and the roads, and cleans the answer into mark numbers of the request. The picture and the list
 * in the question have to carry the same numbers, as these are the sole link back to the outlines.
 * When an outline is named in several roles, boundary and building go before neighbours, and
 * neighbours before roads. Cleaning follows that order, since each step needs the result of the
 * one before.
 */
import type { ReadSiteRequest, SiteReading } from "../../shared/ai/site";
import { type Fields, listIn, numberIn, readAll, textIn } from "./clean";
import { imageBlock, textBlock } from "./messages";
import { fixed, lines } from "./planText";
import { integer, listOf, number, orNull, record, text } from "./schema";
import type { ToolOperation } from "./toolOperation";

/**
 * Limits the texts listed for one outline, since a plot's outline may enclose most labels of the
 * survey.
 */
const MAX_TEXTS = 8;

/**
 * The advice to leave out an unsure outline works because the answer has room for it: boundary and
 * building may be null, and the lists may be empty. cleanSiteReading accepts all of these without
 * an error.
 */
const SYSTEM = `You are a surveyor and architect. You read a Greek topographic survey or coverage diagram, so that the
plot, its building and its surroundings can be modelled in 3D. There are no layers to go by: read the picture as a
person would. The application has numbered the outlines that it found, the closed ones at their centre, the open ones
along them. You answer through the tool "submit_site_reading".

- THE PLOT BOUNDARY is usually the outline with the vertex numbers or the table of coordinates, the lengths of its
  sides and the stated area of the plot. A survey always shows the plot. So when there is only one closed outline, or
  when the largest closed outline carries the survey's points and their levels at its corners, that outline is the
  boundary, also when nothing names it. A level mark or the label of a point inside it doesn't make it a building.
- THE BUILDING, when it is drawn, lies inside the plot and is smaller.
- ROADS are street edges, kerbs, street axes and the lines along the names of streets.
- Name no sheet borders, title blocks, tables, coordinate grids, boxes of legends, building lines, setback lines or
  dimension lines.
- When you are unsure of an outline, leave it out and say so in the notes.
- Notes in Greek, short.`;

/**
 * boundary and building are required but may be null, so the model has to decide on both. The
 * other optional facts, storeys, text and the north angle, can be left out, and they are then
 * absent from the reading too.
 */
const SITE_READING_TOOL = {
  name: "submit_site_reading",
  description: "Which numbered outlines of the survey are the plot, its building, its neighbours and the roads.",
  input_schema: record({
    boundary: orNull(integer("the plot that is built on; null when the drawing has none")),
    building: orNull(integer("the outline of this plot's building, existing or proposed; null when it isn't drawn")),
    neighbours: listOf(
      record({
        mark: integer(),
        "storeys?": integer(
          "when written on it, in Greek abbreviations of storeys (Ι, ΙΙ, ΙΣ, 2ΟΡ), or when it is evident",
        ),
        "text?": text(),
      }),
      "buildings on other plots",
    ),
    roads: listOf(integer(), "road edges, kerbs, street axes"),
    "northAngleDeg?": number(
      "clockwise from the sheet's up direction to true north, when a north arrow or a coordinate grid shows it; 0 when north is up",
    ),
    notes: text("Στα ελληνικά, 1 έως 3 προτάσεις: τι αναγνωρίστηκε και τι όχι."),
  }),
};

export const readSite: ToolOperation<ReadSiteRequest, SiteReading> = {
  tool: SITE_READING_TOOL,
  system: SYSTEM,
  model: "interpretModel",
  maxTokens: 8000,
  effort: "medium",
  noCall: "Το Claude δεν επέστρεψε ανάγνωση τοπογραφικού (χωρίς tool call).",
  content: (request) => [imageBlock(request.imageBase64), textBlock(questionOf(request))],
  clean: cleanSiteReading,
};

/**
 * The heading names the columns that the lines below fill, so the two have to change together.
 */
function questionOf({ name, sizeM: [width, height], marks, hints }: ReadSiteRequest): string {
  return lines(
    `SURVEY "${name}" (image above), about ${fixed(width, 0)} × ${fixed(height, 0)} m.`,
    "NUMBERED OUTLINES (number | closed/open | area m² or length m | texts inside):",
    ...marks.map(({ n, kind, areaM2 = 0, lengthM = 0, texts = [] }) => {
      // A closed outline is measured by its area, any other by its length. A missing measure is
      // written as 0, which keeps the column filled; the texts come last and can be dropped
      // without shifting anything.
      const size = kind === "closed" ? `${fixed(areaM2, 0)} m²` : `${fixed(lengthM, 0)} m`;
      const inside = texts.slice(0, MAX_TEXTS).join(" / ");
      return [n, kind, size, ...(inside ? [inside] : [])].join(" | ");
    }),
    hints && `USER HINTS: ${hints}`,
    "Call submit_site_reading.",
  );
}

/**
 * Unlike an unreadable call, a reading that recognises nothing isn't an error: it comes back with
 * nulls and empty lists, and the notes can say why.
 */
export function cleanSiteReading(input: Fields, { marks }: ReadSiteRequest, model: string): SiteReading {
  const listed = new Set(marks.map(({ n }) => n));
  // Rounds what the model gave and accepts it only when the request has such a mark: 4.2 counts as
  // 4 if there is a 4. An unreadable value becomes NaN, which isn't listed, and so ends as null
  // like an unknown number.
  const markIn = (value: unknown): number | null => {
    const mark = Math.round(numberIn(value) ?? NaN);
    return listed.has(mark) ? mark : null;
  };
  const [boundary, building] = [markIn(input.boundary), markIn(input.building)];
  // A neighbour that is already the boundary or the building is dropped, since an outline can't
  // stand on another plot and be this one's as well.
  const neighbours = readAll(input.neighbours, ({ mark, storeys, text }) => {
    const own = markIn(mark);
    if (own === null || own === boundary || own === building) return null;
    // Missing storeys become 0 and fall below the range, so the entry stays but has no storeys.
    // The range is tested before rounding: 2.4 gives 2, while 0.8 is left out although it would
    // round to 1.
    const levels = numberIn(storeys) ?? 0;
    const isKnown = levels >= 1 && levels <= 30;
    return { mark: own, ...(isKnown && { storeys: Math.round(levels) }), ...(typeof text === "string" && { text }) };
  });
  // May hold null when there is no boundary or building. That does no harm, because the filter of
  // the roads turns null away by itself.
  const taken = new Set([boundary, building, ...neighbours.map(({ mark }) => mark)]);
  // Angles from -360 to 360 are kept as they come and aren't brought to one form: 350 and -10 mean
  // the same direction and both stay. An angle of 0 is a real answer, north is up, and is kept
  // apart from a missing one.
  const north = numberIn(input.northAngleDeg);
  return {
    boundary,
    building,
    neighbours,
    roads: listIn(input.roads)
      .map(markIn)
      .filter((mark) => mark !== null && !taken.has(mark)) as number[],
    ...(north !== undefined && Math.abs(north) <= 360 && { northAngleDeg: north }),
    notes: textIn(input.notes),
    model,
  };
}
