/*
 * Asks the model what surrounds a plot, from a satellite image, photographs and the items already
 * known, and cleans the answer into a list of surroundings by compass direction. Both kinds of
 * picture are sent with a text right behind them that says how to read them, mainly which
 * direction they show. Known items travel to the model as text and come back through its answer;
 * nothing is merged here. What the model leaves out is therefore absent from the result.
 */
import type { AnalyseSiteRequest, SiteContext } from "../../shared/ai/site";
import { COMPASS8 } from "../../shared/scene/compass";
import { CONTEXT_KIND_GR, type ContextKind, type SurroundingItem } from "../../shared/scene/surroundings";
import { type Fields, numberIn, oneOf, readAll } from "./clean";
import { type Block, imageBlock, textBlock } from "./messages";
import { lines } from "./planText";
import { choice, listOf, number, record, text } from "./schema";
import type { ToolOperation } from "./toolOperation";

/**
 * Photographs after the eighth aren't sent, so the order in the request decides which ones count.
 */
const MAX_PHOTOS = 8;

/** What can lie around a plot. */
export const SITE_KINDS = Object.keys(CONTEXT_KIND_GR) as ContextKind[];

/**
 * The kinds named here are to be words of SITE_KINDS, from which the schema takes its choices. One
 * that isn't in that list would come out of itemIn as "other".
 */
const SYSTEM = `You are a site analyst for architectural visualisation. For each compass direction you record what
really surrounds the plot, from a satellite image (north up, the building's footprint outlined) and from photographs
of the site. Every rendered view, and every view out of a window, will then show the real neighbours, streets and
landscape in the right direction, at the right distance and height.

- Be concrete and visual: what a building looks like, how wide a street is, what kind of trees.
- Estimate storeys from the length of shadows and the form of roofs.
- "neighbour": every built volume within about 60 m, with its distance and height.
- "road": every street that touches the plot.
- "trees", "garden" or "open": land without buildings.
- "sea" or "mountain": distant views, only when they are visible or strongly implied.
- Texts in Greek, kinds in English.
- Always call the tool.`;

/** One thing that stands or lies beside the plot. */
export const SURROUNDING_ITEM = record({
  dir: choice(COMPASS8),
  kind: choice(SITE_KINDS),
  text: text("in Greek and concrete: what the building or street looks like, widths, distances"),
  "distance?": number("metres from the building's centre, from the scale bar or the size of the footprint"),
  "height?": number("metres: buildings about 3 m per storey, trees their crown's height"),
});

/**
 * All three fields are required, so the model has to state in the notes what it merely estimated.
 * Within an item, distance and height may be missing, since a road or open land often has no
 * useful number.
 */
const SITE_TOOL = {
  name: "submit_site_context",
  description: "What surrounds the plot in each compass direction.",
  input_schema: record({
    neighbourhood: text("in Greek: one sentence on the character of the area"),
    items: listOf(
      SURROUNDING_ITEM,
      'one entry per distinct element per direction; a direction may have several. Cover all eight directions that the image shows, and say "open" or "garden" explicitly where nothing is built.',
    ),
    notes: text("in Greek: what is certain from the image, what was estimated, what can't be seen"),
  }),
};

/**
 * With neither cutOff nor wantsWholeAnswer, a call is used as soon as it came, and an answer
 * without one ends in the noCall sentence.
 */
export const analyseSite: ToolOperation<AnalyseSiteRequest, SiteContext> = {
  tool: SITE_TOOL,
  system: SYSTEM,
  model: "model",
  maxTokens: 3000,
  noCall: "Το Claude δεν επέστρεψε ανάλυση περιβάλλοντος.",
  content: contentOf,
  clean: cleanSiteContext,
};

/**
 * The order of the blocks matters: the text about the satellite image says "above", and each
 * photograph is followed by its own caption. Moving the images together would separate them from
 * the directions that the captions give.
 */
function contentOf({ overlayBase64, photos, buildingText, locationName, existing }: AnalyseSiteRequest): Block[] {
  // Without an overlay the explanation goes too, so the model isn't told of coloured outlines that
  // it can't see.
  const overlay = overlayBase64
    ? [
        imageBlock(overlayBase64),
        textBlock(
          "SATELLITE IMAGE above: north is UP (compass letters at the edges). The ORANGE outline is the building being designed (its footprint), the CYAN outline (if any) the plot boundary, the white bar the scale. Everything else is real: read what lies in each of the 8 compass directions around the orange footprint — streets (width, parked cars), neighbouring buildings (footprint, roof type/colour, estimated storeys from shadows and roof form), trees/vegetation, open land, sea, slopes, pools, fences — with distances from the footprint centre using the scale.",
        ),
      ]
    : [];
  // Picks the fields that the model needs, so anything else an item carries stays out of the
  // prompt. A missing distance or height is undefined here and vanishes in JSON.stringify. The
  // source goes along to show where an entry came from.
  const items = (existing?.items ?? []).map(({ dir, kind, text, distance, height, source }) => {
    return { dir, kind, text, distance, height, source };
  });
  return [
    ...overlay,
    ...photos
      .slice(0, MAX_PHOTOS)
      .flatMap((photo, index) => [
        imageBlock(photo.imageBase64, "image/jpeg"),
        textBlock(`SITE PHOTO ${index + 1}: ${photoText(photo)}`),
      ]),
    textBlock(
      lines(
        `BUILDING: ${buildingText}`,
        locationName && `LOCATION: ${locationName}`,
        items.length > 0 &&
          `EXISTING SHEET (from the survey / the user — keep what is consistent with the images, correct what is not, add what is missing):\n${JSON.stringify(items)}`,
        "Call submit_site_context.",
      ),
    ),
  ];
}

/**
 * The same direction means two things. With north, an outward photograph shows what lies to the
 * north of the plot; any other was taken from the north towards the plot and shows the facade that
 * faces north. Aerial pictures are told apart first, because their direction names no side.
 */
function photoText({ direction, kind, label }: AnalyseSiteRequest["photos"][number]): string {
  const where =
    direction === "aerial"
      ? "aerial/drone photo of the plot"
      : kind === "outward"
        ? `taken ON the plot looking ${direction} (this is the real view in that direction)`
        : `taken from the ${direction}, looking at the plot (shows the real context in front of the facade that faces ${direction})`;
  return `${where}${label ? ` — ${label}` : ""}. Use it to refine materials, heights, vegetation and atmosphere for that direction.`;
}

/**
 * The request isn't needed, because existing items were part of the question and the answer is
 * meant to be the complete new list. Missing texts become empty ones instead of failing the whole
 * analysis.
 */
export function cleanSiteContext(input: Fields, _request: AnalyseSiteRequest, model: string): SiteContext {
  return {
    neighbourhood: typeof input.neighbourhood === "string" ? input.neighbourhood : "",
    items: readAll(input.items, itemIn),
    notes: typeof input.notes === "string" ? input.notes : "",
    model,
  };
}

/**
 * Direction and text are what make an entry usable; without either it is given up. An unknown kind
 * is no reason for that and becomes "other".
 */
function itemIn({ dir, kind, text, distance, height }: Fields): SurroundingItem | null {
  const side = oneOf(COMPASS8, dir);
  if (!side || typeof text !== "string") return null;
  const [away, high] = [numberIn(distance), numberIn(height)];
  // Distances are kept to the metre and heights to 10 cm: 12.6 becomes 13, and 7.26 becomes 7.3.
  // Comparing with undefined lets a distance of 0 through. The source is set to "claude" also for
  // entries that the model took over from the existing sheet.
  return {
    dir: side,
    kind: oneOf(SITE_KINDS, kind) ?? "other",
    text,
    ...(away !== undefined && { distance: Math.round(away) }),
    ...(high !== undefined && { height: Math.round(high * 10) / 10 }),
    source: "claude",
  };
}
