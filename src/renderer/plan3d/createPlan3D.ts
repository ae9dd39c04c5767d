import { DEFAULT_WALL_HEIGHT, type Plan3DSheet } from "../../shared/plan3d/types";
import type { FolderItem } from "../../shared/reading/study/records";
import { isBeside } from "../../shared/reading/study/settle";
import { messageOf } from "../../shared/text/messageOf";
import type { AiWork } from "../account/runAiAction";
import { fewAtOnce } from "../lib/fewAtOnce";
import { painted } from "../lib/painted";
import { rememberOpened } from "../store/opened";
import { inOneStep } from "../store/steps";
import { store } from "../store/store";
import { titled } from "./choosePlans";
import { runPlanWork } from "./planWork";
import { usePlan3D } from "./progress";
import { type DrawnItem, knowLayers, type ReadOptions, readSheet } from "./readSheet";
import { assemblyOf } from "./sheetCache";

/**
 * Reads the chosen plans and makes the open project their 3D plan. What goes wrong is in the progress; a plan that can't
 * be read leaves the others alone, and who stops the work gets those that were read.
 */
export async function createPlan3D(
  items: readonly FolderItem[],
  name: string,
  options: ReadOptions = {},
): Promise<void> {
  const plans = titled(inReadingOrder(items.filter((item): item is DrawnItem => item.dxf !== undefined)));
  if (plans.length === 0) {
    usePlan3D.setState({ error: "Διάλεξε τουλάχιστον μία κάτοψη." });
    return;
  }
  const isOpen = rememberOpened(store);
  await runPlanWork(
    "Ανάγνωση κατόψεων…",
    async (ai) => {
      usePlan3D.setState({ log: [] });
      const sheets = await readSheets(plans, options, ai);
      const floors = sheets.map((sheet) => assemblyOf(sheet).floor);
      ai.tell("Κατασκευή της 3D κάτοψης…");
      await painted();
      if (!isOpen()) {
        throw new Error("Στο μεταξύ άνοιξε άλλο έργο, γι' αυτό η 3D κάτοψη δεν μπήκε: άνοιξε ξανά το σχέδιο.");
      }
      inOneStep(() => {
        const data = { wallHeight: DEFAULT_WALL_HEIGHT, sheets };
        store().loadPlan3D({ name, floors, activeFloorId: floors[0].id, data });
        if (!store().rebuildBim()) throw new Error(store().ui.error ?? "Η κατασκευή απέτυχε.");
        store().ensureScene();
        for (const stage of ["interpret", "params", "bim"] as const) store().completeStage(stage);
      });
    },
    { isLong: true },
  );
}

/** The ground floor and those above it, then the basements from the highest down; a house before its garage. */
const inReadingOrder = (plans: readonly DrawnItem[]): DrawnItem[] => {
  const place = ({ sheet: { storey } }: DrawnItem) => ((storey ?? 0) >= 0 ? (storey ?? 0) : 100 - (storey ?? 0));
  return plans.toSorted((a, b) => place(a) - place(b) || Number(isBeside(a)) - Number(isBeside(b)));
};

/** Throws when none can be read. */
async function readSheets(plans: readonly DrawnItem[], options: ReadOptions, ai: AiWork): Promise<Plan3DSheet[]> {
  const sheets: Plan3DSheet[] = [];
  // Their walls are found side by side; what goes wrong there is said when it is the plan's turn.
  const known = painted().then(() => fewAtOnce(plans, (plan) => knowLayers(plan).catch(() => {})));
  for (const [i, plan] of plans.entries()) {
    if (ai.isStopped()) break;
    const { title } = plan.sheet;
    const place = `Κάτοψη ${i + 1} από ${plans.length}`;
    ai.tell(`${place}: «${title}»…`);
    await painted();
    await known;
    const tell = (text: string) => ai.tell(plans.length > 1 ? `${place} · ${text}` : text);
    try {
      const sheet = await readSheet(plan, `p${i + 1}`, options, { ...ai, tell });
      sheets.push(sheet);
      log(`«${title}»: ${sheet.notes.join(" ")}`);
    } catch (error) {
      log(`«${title}»: δεν διαβάστηκε (${messageOf(error)}).`);
    }
  }
  if (sheets.length === 0) {
    // The last failure is what the error says.
    const lines = usePlan3D.getState().log;
    usePlan3D.setState({ log: lines.slice(0, -1) });
    throw new Error(lines.at(-1) ?? "Καμία κάτοψη δεν διαβάστηκε.");
  }
  return sheets;
}

const log = (line: string) => usePlan3D.setState((now) => ({ log: [...now.log, line] }));
