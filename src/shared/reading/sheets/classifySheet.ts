import { entityToSegments } from "../../bim/plan/flatten";
import { commonThicknesses, stripsLength, wallStrips } from "../../bim/roles/wallStrips";
import { entityPoints } from "../../dxf/blocks";
import { explodeInsert } from "../../dxf/explode";
import type { DxfModel } from "../../dxf/model";
import { dist, type Point } from "../../geometry/vector";
import { shownDrawing } from "../../interpretation/hiddenLayers";
import type { SheetKind } from "../../interpretation/sheetKinds";
import { type SheetFeatures, sheetFeatures, usualHeight } from "./sheetFeatures";
import {
  beyondDesign,
  designOf,
  FOLDER_KIND_WORD,
  foldText,
  isForTrade,
  isTitleBlockField,
  kindFromText,
  namesStorey,
  storeyFromText,
} from "./sheetWords";

/** What a drawing is taken for. */
export interface SheetGuess {
  kind: SheetKind;
  /** 0 the ground floor; only for plans. */
  storey: number | null;
  title: string;
  confidence: number;
  /** The reason, for the user; one that rests on a title begins with "τίτλος". */
  why: string;
}

export const TITLE_BLOCK = "Πινακίδα σχεδίου";

/** What the layers' names tell of a drawing, the first that fits. */
const LAYER_RX: readonly (readonly [SheetKind, RegExp])[] = [
  ["roofplan", /roof|στεγ|στέγ|steg|dach|toit|δωμα|doma/i],
  ["section", /tom(?:i|h|es)?(?!\w)|τομ(?:η|ή|ες|ών)|section|schnitt|coupe/i],
  ["elevation", /ops(?:i|h|eis)?(?!\w)|οψ(?:η|ει)|όψ|elev|facade|fassade|ansicht/i],
  ["site", /kal[iy]ps|καλυψ|κάλυψ|oikoped|οικοπ|ρυμοτ|rymot|topo|contour|ισοϋψ|ισουψ|plot|boundary/i],
  ["plan", /wall|toix|τοιχ|door|πορτ|window|παραθ|κουφ|furn|επιπλ|stair|σκαλ|κλιμ/i],
];

/** The kind that most of the lines speak for by the names of their layers. */
export function layerVote({ layers }: DxfModel): { kind: SheetKind; share: number } | null {
  const lengths = new Map<SheetKind, number>();
  let total = 0;
  for (const { name, length } of layers) {
    if (!(length > 0)) continue;
    total += length;
    const kind = LAYER_RX.find(([, rx]) => rx.test(name))?.[0];
    if (kind) lengths.set(kind, (lengths.get(kind) ?? 0) + length);
  }
  const [leader, second] = [...lengths].sort((a, b) => b[1] - a[1]);
  if (!leader) return null;
  const share = leader[1] / total;
  return share >= 0.3 && leader[1] >= 1.5 * (second?.[1] ?? 0) ? { kind: leader[0], share } : null;
}

const GROUND_LINE = /ΦΥΣΙΚΟΥ ΕΔΑΦΟΥΣ|ΟΡΙΣΤΙΚΗ ΣΤΑΘΜΗ|ΦΥΣΙΚΟ ΕΔΑΦΟΣ|NATURAL GROUND|GROUND LINE|FINISHED GROUND/;
const SITE_LAYER = /ισου|ισοϋ|contour|υψομ|topo|οικοπ|όρι|ορια|boundary|plot|ρυμοτ|δρόμ|δρομ|road/i;

/** What a drawing is: by its title, its file's name, its layers or what it shows, in this order. */
export function classifySheet(
  drawing: DxfModel,
  toMeters: number,
  fileName: string,
  features: SheetFeatures = sheetFeatures(drawing, toMeters),
): SheetGuess {
  const dxf = shownDrawing(drawing);
  const fields = dxf.texts.filter(({ text }) => isTitleBlockField(text)).length;
  if (fields >= 3 && !features.swings && features.entities <= 800 && dxf.texts.length >= 0.12 * features.entities) {
    const why = `πινακίδα (${fields} πεδία: μελετητές, κλίμακα, θέμα…)`;
    return { kind: "other", storey: null, title: TITLE_BLOCK, confidence: 0.8, why };
  }
  const baseName = fileName.replace(/\.[^.]*$/, "");
  const { title, ...guess } =
    byNames(dxf, fileName, baseName, features) ?? byContents(dxf, toMeters, baseName, features);
  const names = [...(title ? [title] : []), ...features.titles, baseName];
  if (guess.kind !== "plan") return { ...guess, storey: null, title: names[0] };
  // The largest text on a plan may be the name of a room.
  const own = names.find(isTitle) ?? baseName;
  // "(PROPOSED)" often stands in a line of its own, or in another title.
  const tellsDesign = (line: string) => designOf(line) && (isTitle(line) || !beyondDesign(line));
  const design = designOf(own) ? undefined : features.titles.find(tellsDesign);
  return { ...guess, storey: firstOf(names, storeyFromText), title: design ? `${own} ${design}` : own };
}

function isTitle(text: string): boolean {
  const kind = kindFromText(text);
  return (kind !== null && !isUpright(kind)) || namesStorey(text) || isForTrade(text);
}

type Verdict = Pick<SheetGuess, "kind" | "confidence" | "why"> & { title?: string };

function byNames(dxf: DxfModel, fileName: string, baseName: string, features: SheetFeatures): Verdict | null {
  const { titles, doorArcs } = features;
  for (const title of titles) {
    const kind = kindFromText(title);
    const isOthers = kind !== "plan" && doorArcs >= 2 && (isUpright(kind) || isNote(dxf, title));
    if (kind && !isOthers) return { kind, title, confidence: 0.85, why: `τίτλος «${title}»` };
  }
  const storey = titles.find(namesStorey) ?? (doorArcs > 0 ? storeyBelow(dxf) : undefined);
  if (storey) return { kind: "plan", title: storey, confidence: 0.7, why: `τίτλος «${storey}»` };
  const kind = kindFromText(baseName);
  // A plan may lie in the file of a site or of details.
  if (!kind || (kind !== "plan" && doorArcs >= 2)) return null;
  return { kind, title: baseName, confidence: 0.7, why: `όνομα αρχείου «${fileName}»` };
}

/**
 * The name of a storey that is written under a plan, in letters of any size. Within the plan it would be that of a room.
 */
function storeyBelow({ texts, entities, blocks }: DxfModel): string | undefined {
  const drawn = entities.filter(({ kind }) => kind !== "text");
  const isBelow = ([, y]: Readonly<Point>) =>
    drawn.every((entity) => entityPoints(entity, blocks).every((point) => point[1] >= y));
  return texts.find(({ text, position }) => namesStorey(text) && isBelow(position))?.text.trim();
}

/** No such drawing shows a door from above: one with doors shares its place on the sheet with a plan. */
const isUpright = (kind: SheetKind | null): boolean => kind === "section" || kind === "elevation";

/**
 * Whether a text is written no larger than most others: a plan names its section lines, a detail, the edge of its site
 * and what is of reinforced concrete.
 */
function isNote({ texts }: DxfModel, title: string): boolean {
  const height = Math.max(...texts.filter(({ text }) => text.trim() === title).map((text) => text.height));
  return height < 1.2 * usualHeight(texts);
}

function byContents(dxf: DxfModel, toMeters: number, baseName: string, features: SheetFeatures): Verdict {
  const { doorArcs, contours, spots, levels, levelsVertical, gridCoords, sizeM } = features;
  const vote = layerVote(dxf);
  if (vote && vote.kind !== "plan" && doorArcs < 2) {
    const why = `layers ${FOLDER_KIND_WORD[vote.kind]} (${Math.round(100 * vote.share)} % των γραμμών)`;
    return { kind: vote.kind, confidence: 0.6, why };
  }
  if (!doorArcs && dxf.texts.some(({ text }) => GROUND_LINE.test(foldText(text)))) {
    const why = "γραμμή εδάφους (φυσικό / οριστικό έδαφος)";
    return { kind: levelsVertical ? "elevation" : "section", confidence: 0.55, why };
  }
  const siteLayers = dxf.layers.filter(({ name }) => SITE_LAYER.test(name)).length;
  const heights = new Set(dxf.entities.map((entity) => (entity.kind === "polyline" ? entity.elevation : undefined)));
  const isLand = contours >= 5 && heights.size > 3;
  if ((doorArcs < 2 && (isLand || gridCoords || spots >= 8)) || (siteLayers >= 2 && !doorArcs)) {
    const evidence = isLand ? `${contours} ισοϋψείς` : "υψόμετρα/layers οικοπέδου";
    return { kind: "site", confidence: 0.65, why: gridCoords ? "συντεταγμένες ΕΓΣΑ87" : evidence };
  }
  if (levelsVertical && doorArcs <= 1) {
    return { kind: "elevation", confidence: 0.55, why: `${levels.length} στάθμες η μία πάνω από την άλλη` };
  }
  // What has a door may be a cabin; the wings of a window alone are smaller.
  const smallest = doorArcs > 0 ? 2 : 4;
  const isRoomy = sizeM.every((side) => side > smallest);
  if (doorArcs >= 2 && isRoomy) return { kind: "plan", confidence: 0.6, why: `${doorArcs} τόξα πορτών` };
  // A cellar may be four walls and a stair, the ground floor a hall between columns.
  const isDense = lineCount(dxf) >= 30 || doorArcs > 0 || namesStorey(baseName);
  if (isDense && isRoomy && sizeM.every((side) => side < 120) && showsWalls(dxf, toMeters)) {
    return { kind: "plan", confidence: 0.35, why: "μέγεθος και πυκνότητα κάτοψης" };
  }
  return { kind: "other", confidence: 0.3, why: "χωρίς αναγνωρίσιμα στοιχεία" };
}

/** A house may be drawn in a few outlines. */
const lineCount = ({ entities }: DxfModel): number =>
  entities.reduce((sum, entity) => sum + (entity.kind === "polyline" ? entity.points.length : 1), 0);

/** The longest lines tell enough. */
const MOST_LINES = 1500;
/** In plans a third of all lines and more are faces of walls. */
const FACES = 0.15;

/** Whether enough of what is drawn runs in pairs a wall's thickness apart. */
function showsWalls({ entities, blocks }: DxfModel, toMeters: number): boolean {
  const lines = entities
    .flatMap((entity) => (entity.kind === "insert" ? explodeInsert(entity, blocks) : [entity]))
    .flatMap((entity) => entityToSegments(entity, ([x, y]) => [x * toMeters, y * toMeters]))
    .sort((p, q) => dist(q.a, q.b) - dist(p.a, p.b))
    .slice(0, MOST_LINES);
  const length = lines.reduce((sum, { a, b }) => sum + dist(a, b), 0);
  const strips = wallStrips(lines);
  return 2 * stripsLength(strips.filter(commonThicknesses(strips))) >= FACES * length;
}

function firstOf<Value>(names: readonly string[], read: (name: string) => Value | null): Value | null {
  for (const name of names) {
    const value = read(name);
    if (value !== null) return value;
  }
  return null;
}
