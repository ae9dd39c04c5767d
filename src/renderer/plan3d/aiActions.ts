import { emptyOverrides } from "../../shared/interpretation/record";
import { ownWalls } from "../../shared/plan3d/layerPlan";
import type { Plan3DSheet } from "../../shared/plan3d/types";
import type { FolderItem } from "../../shared/reading/study/records";
import { addEstimates, type CostEstimate, estimateAction } from "../account/estimates";
import { store } from "../store/store";
import { checkSheet } from "./checkSheet";
import { runPlanWork } from "./planWork";
import { usePlan3D } from "./progress";
import { type DrawnItem, type ReadOptions, readSheet } from "./readSheet";
import { commitSheet } from "./sheetActions";

export const estimateCheck = (): CostEstimate => estimateAction("checkPlan");

/** Characters that a text of the drawing takes at most in the question. */
const TEXT_CHARS = 40;
const MOST_TEXTS = 160;

/** What reading these plans costs, with one check for each. */
export function estimateRead(
  items: readonly Pick<FolderItem, "dxf" | "toMeters">[],
  { forceClaude, furniture, check }: ReadOptions,
): CostEstimate {
  const costs = items.flatMap(({ dxf, toMeters }) => {
    if (!dxf) return [];
    const textChars = Math.min(MOST_TEXTS, dxf.texts.length) * TEXT_CHARS;
    const bySight = forceClaude || !ownWalls(dxf, toMeters || 1);
    return [
      ...(bySight ? [estimateAction("tracePlan", { textChars }), estimateAction("reviewWalls")] : []),
      ...(check === false ? [] : [estimateAction("checkPlan")]),
      ...(furniture === false ? [] : [estimateAction("nameFurniture")]),
    ];
  });
  return addEstimates(...costs);
}

const sheetOf = (id: string): Plan3DSheet | undefined =>
  store().project.plan3d?.sheets.find((sheet) => sheet.id === id);

/** Every 3D plan has a sheet of that id: what was asked about one drawing must not land on another. */
export function commitAnswer(
  asked: Plan3DSheet,
  change: Parameters<typeof commitSheet>[1],
  options?: Parameters<typeof commitSheet>[2],
): void {
  if (sheetOf(asked.id)?.src !== asked.src) {
    throw new Error("στο μεταξύ άλλαξε το σχέδιο, και η απάντηση δεν χρησιμοποιήθηκε.");
  }
  commitSheet(asked.id, change, options);
}

/** One more look at a plan, after the user's corrections. */
export async function recheckSheet(sheetId: string): Promise<void> {
  const sheet = sheetOf(sheetId);
  if (!sheet) return;
  const { title, fix } = sheet;
  await runPlanWork(
    `Το Claude ελέγχει το μοντέλο της «${title}» πάνω στο σχέδιο…`,
    async (ai) => {
      const check = await checkSheet(sheet, (fix?.rounds ?? 0) + 1, ai);
      if (!check) throw new Error("δεν υπάρχει μοντέλο για έλεγχο");
      const found = check.step ? "έγιναν διορθώσεις" : "χωρίς διορθώσεις";
      const line = `Έλεγχος του μοντέλου πάνω στο σχέδιο: ${found}. ${check.notes}`.trim();
      commitAnswer(sheet, (now) => ({ ...now, fix: check.over(now.fix), notes: [...now.notes, line] }));
      usePlan3D.setState({ log: [`«${title}»: ${line}`] });
      store().toast(line);
    },
    { failure: "Ο έλεγχος δεν έγινε: " },
  );
}

/** A plan that was built from its layers is read by sight. What the user had changed on it goes. */
export async function rereadWithClaude(sheetId: string): Promise<void> {
  const sheet = sheetOf(sheetId);
  if (!sheet) return;
  const { title } = sheet;
  await runPlanWork(
    `Το Claude διαβάζει την κάτοψη «${title}»…`,
    async (ai) => {
      const read = await readSheet(asItem(sheet), sheetId, { forceClaude: true, withoutLayers: true }, ai);
      commitAnswer(sheet, () => read, { overrides: emptyOverrides });
      usePlan3D.setState({ log: [`«${title}»: ${read.notes.join(" ")}`] });
    },
    { isLong: true },
  );
}

const asItem = ({ id, file, title, isNamed, storey, src, toMeters }: Plan3DSheet): DrawnItem => ({
  sheet: {
    ...{ id, file, title, isNamed, storey },
    ...{ origin: "cad", kind: "plan", facing: null, use: true, confidence: 1, source: "user" },
  },
  fileIndex: 0,
  dxf: src,
  toMeters,
});
