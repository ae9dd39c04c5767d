import { storeyLabel } from "../../bim/storeyLabel";
import type { SheetFeatures } from "../sheets/sheetFeatures";
import { beyondDesign, designOf, foldText, isForTrade, isTypicalStorey, storeyFromText } from "../sheets/sheetWords";
import { byWorth, isDrawnAgain } from "./drawnAgain";
import { plansOfHouse } from "./plansOfHouse";
import type { FolderItem, FolderSheet } from "./records";
import { areMarkedApart, countBasements, countServed, inOrderOfHeight } from "./storeyOrder";

const UNTITLED =
  "Κάτοψη χωρίς τίτλο, ενώ οι άλλες κατόψεις ονομάζουν τον όροφό τους: έμεινε ανενεργή (δώσε όροφο αν χρειάζεται).";
const BY_ORDER = "Όροφος κατά σειρά στο φύλλο: έλεγξέ τον.";
const BESIDE = "Μικρό κτίσμα δίπλα στο σπίτι: μπαίνει στον ίδιο όροφο.";

/** A copy in which one plan for each storey and one site drawing are in use. What the user has set stays. */
export function settle(items: readonly FolderItem[]): FolderItem[] {
  const settled = items.map((item) => ({ ...item, sheet: { ...item.sheet } }));
  const plans = settled.filter(({ sheet }) => sheet.kind === "plan");
  raiseTypical(plans);
  numberPlans(plans);
  leaveOutRepeats(plans);
  stackUnnamed(plans);
  keepOneEach(plans);
  keepOneSite(settled.filter(({ sheet }) => sheet.kind === "site" && sheet.origin === "cad" && sheet.use));
  return settled;
}

/** Whether the user has spoken of a plan: that speaks against none of the others, but for one of the same storey. */
const isUsers = ({ sheet }: FolderItem): boolean => sheet.source === "user";

/** Whether a plan stands beside another one of its storey. */
export const isBeside = ({ sheet }: FolderItem): boolean => sheet.note === BESIDE;

/** Whether a plan has its storey only from its place among the others. */
export const isNumberedByOrder = (plan: FolderItem): boolean =>
  (plan.sheet.note === BY_ORDER || isBeside(plan)) && !isUsers(plan);

/** A typical storey begins above those that have plans of their own. */
function raiseTypical(plans: readonly FolderItem[]): void {
  const isTypical = (plan: FolderItem) => !isUsers(plan) && isTypicalStorey(plan.sheet.title);
  const taken = new Set(plans.flatMap((plan) => (plan.sheet.use && !isTypical(plan) ? (plan.sheet.storey ?? []) : [])));
  for (const plan of plans.filter(isTypical)) {
    const { sheet } = plan;
    if (sheet.storey === null) continue;
    while (taken.has(sheet.storey)) sheet.storey++;
    sheet.storey += countServed(plan) - 1;
  }
}

/** Gives plans without a storey the lowest free ones, unless others name theirs: then they are no plans of storeys. */
function numberPlans(plans: readonly FolderItem[]): void {
  const taken = new Set(plans.flatMap(({ sheet }) => (sheet.use ? (sheet.storey ?? []) : [])));
  const areNamed = plans.some(
    (plan) => plan.sheet.storey !== null && plan.sheet.use && !isUsers(plan) && plan.why?.includes("τίτλος"),
  );
  for (const plan of plans) {
    const { sheet } = plan;
    if (sheet.storey !== null) continue;
    if (areNamed && !isUsers(plan)) {
      if (sheet.use) Object.assign(sheet, { use: false, note: UNTITLED });
      continue;
    }
    if (!sheet.use && sheet.note) continue;
    let storey = 0;
    while (taken.has(storey)) storey++;
    taken.add(storey);
    sheet.storey = storey;
    sheet.note ??= BY_ORDER;
  }
}

/** An office draws a storey again, for another trade or another year. */
function leaveOutRepeats(plans: readonly FolderItem[]): void {
  const used = plans.filter(({ sheet }) => sheet.use);
  /** The plan that serves in the place of each. */
  const known = used.filter((plan) => !isNumberedByOrder(plan) && !isUsers(plan));
  const serving = new Map(known.map((plan) => [plan, plan]));
  // A parking level may have no walls but those of the one below. A roof has none, either, but no doors.
  const areStoreys = (plan: FolderItem, other: FolderItem) =>
    areMarkedApart(plan, other) && [plan, other].every(({ features }) => features?.doorArcs);
  const areSame = (plan: FolderItem, other: FolderItem) =>
    !areStoreys(plan, other) && (isDrawnAgain(plan, other) || isDrawnAgain(other, plan) || areDesigns(plan, other));
  for (const plan of used.filter(isNumberedByOrder).sort(byWorth)) {
    const [, kept = plan] = [...serving].find(([other]) => areSame(plan, other)) ?? [];
    serving.set(plan, kept);
    if (kept !== plan)
      leaveOut([plan], kept, `Δείχνει τους ίδιους χώρους με την «${kept.sheet.title}», που κρατήθηκε.`);
  }
}

/** Whether two titles name one plan as it stands and as it shall be. */
const areDesigns = ({ sheet: { title } }: FolderItem, { sheet: other }: FolderItem): boolean =>
  designOf(title) !== designOf(other.title) && beyondDesign(title) === beyondDesign(other.title);

/**
 * Stacks the plans that nothing names. A sheet may show several houses, or several designs of one: what is no storey of
 * the same house is left out, and what stands beside it belongs to it.
 */
function stackUnnamed(plans: readonly FolderItem[]): void {
  const used = plans.filter(({ sheet }) => sheet.use);
  const [named, unnamed] = [false, true].map((isUnnamed) => used.filter((p) => isNumberedByOrder(p) === isUnnamed));
  if (unnamed.length === 0) return;
  const { house, storeys, beside } = plansOfHouse(
    unnamed,
    named.find((plan) => plan.interpretation && !isUsers(plan)),
  );
  const others = unnamed.filter((plan) => !storeys.includes(plan) && !beside.includes(plan));
  leaveOut(others, house, `Άλλο κτίριο ή άλλη λύση: δεν είναι όροφος της «${house.sheet.title}», που κρατήθηκε.`);
  const taken = new Set(named.map(({ sheet }) => sheet.storey));
  let storey = 0 - countBasements(storeys);
  for (const plan of inOrderOfHeight(storeys)) {
    while (taken.has(storey)) storey++;
    storey += countServed(plan);
    Object.assign(plan.sheet, { storey: storey - 1, note: BY_ORDER });
  }
  for (const { sheet } of beside) Object.assign(sheet, { storey: house.sheet.storey, note: BESIDE });
}

interface NamedPlan {
  sheet: Pick<FolderSheet, "title" | "confidence" | "entities">;
  features?: Pick<SheetFeatures, "doorArcs" | "titles">;
}

/**
 * How well a plan serves among those of one storey: who draws its doors draws the house, and no beams. What names several
 * storeys shows them side by side.
 */
export const scoreOf = ({ sheet: { title, confidence, entities = 0 }, features }: NamedPlan): number =>
  confidence +
  Math.min(0.3, entities / 5000) +
  Math.min(0.3, (features?.doorArcs ?? 0) / 30) -
  (isForTrade(title) ? 0.5 : 0) -
  (designOf(title) === "existing" ? 0.4 : 0) -
  (new Set(features?.titles.map(storeyFromText).filter((storey) => storey !== null)).size > 1 ? 0.4 : 0);

function keepOneEach(plans: readonly FolderItem[]): void {
  const score = (plan: FolderItem) =>
    (isUsers(plan) ? 10 : 0) + scoreOf(plan) + (plan.sheet.origin === "cad" ? 0.5 : 0);
  const used = plans.filter((plan) => plan.sheet.use && !isBeside(plan));
  for (const storey of new Set(used.flatMap(({ sheet }) => sheet.storey ?? []))) {
    const rivals = used.filter(({ sheet }) => sheet.storey === storey);
    const best = highest(rivals, score);
    leaveOut(
      rivals,
      best,
      `Δεύτερη κάτοψη για τον ίδιο όροφο (${storeyLabel(storey)}): κρατήθηκε η «${best.sheet.title}».`,
    );
  }
}

/** Every storey may have its own coverage diagram; else the ground is shown by one drawing. */
function keepOneSite(sites: readonly FolderItem[]): void {
  if (sites.length < 2) return;
  const storeys = new Set(sites.map(({ sheet }) => storeyFromText(sheet.title)));
  if (sites.every(showsCoverage) && storeys.size === sites.length) return;
  const best = highest(
    sites,
    (site) =>
      (isUsers(site) ? 1_000_000 : 0) +
      5 * (site.features?.contours ?? 0) +
      (site.features?.spots ?? 0) +
      (site.features?.gridCoords ? 200 : 0) +
      (site.sheet.entities ?? 0) / 100,
  );
  leaveOut(sites, best, `Δεύτερο σχέδιο οικοπέδου: για το έδαφος κρατήθηκε το «${best.sheet.title}».`);
}

const showsCoverage = ({ sheet, dxf }: FolderItem): boolean =>
  /ΚΑΛΥΨ|KALIPS|KALYPS|COVERAGE/.test(
    foldText([sheet.title, ...(dxf?.layers ?? []).map(({ name }) => name)].join(" ")),
  );

/** The first of equals. */
const highest = (items: readonly FolderItem[], score: (item: FolderItem) => number): FolderItem =>
  items.reduce((best, item) => (score(item) > score(best) ? item : best));

function leaveOut(rivals: readonly FolderItem[], kept: FolderItem, note: string): void {
  for (const item of rivals) if (item !== kept && !isUsers(item)) Object.assign(item.sheet, { use: false, note });
}
