import type { Plan3DSheet } from "../../shared/plan3d/types";
import type { FolderItem } from "../../shared/reading/study/records";
import { messageOf } from "../../shared/text/messageOf";
import { painted } from "../lib/painted";
import { inOneStep } from "../store/steps";
import { store } from "../store/store";
import { usePlan3D } from "./progress";
import { type DrawnItem, type ReadOptions, readSheet } from "./readSheet";
import { assemblyOf } from "./sheetCache";

/** Metres at which a new 3D plan is cut. */
export const DEFAULT_WALL_HEIGHT = 1.1;

/**
 * Reads the chosen plans one after the other and makes the open project their 3D plan. What goes wrong is in the
 * progress; a plan that can't be read leaves the others alone.
 */
export async function createPlan3D(
  items: readonly FolderItem[],
  name: string,
  options: ReadOptions = {},
): Promise<void> {
  const { id } = store().project;
  const plans = inReadingOrder(items.filter((item): item is DrawnItem => item.dxf !== undefined));
  if (plans.length === 0) {
    usePlan3D.setState({ error: "Διάλεξε τουλάχιστον μία κάτοψη." });
    return;
  }
  usePlan3D.setState({ busy: "Ανάγνωση κατόψεων…", error: null, log: [] });
  try {
    const sheets = await readSheets(plans, options);
    const floors = sheets.map((sheet) => assemblyOf(sheet).floor);
    usePlan3D.setState({ busy: "Κατασκευή της 3D κάτοψης…" });
    await painted();
    if (store().project.id !== id) {
      throw new Error("Στο μεταξύ άνοιξε άλλο έργο, γι' αυτό η 3D κάτοψη δεν μπήκε: άνοιξε ξανά το σχέδιο.");
    }
    inOneStep(() => {
      const data = { wallHeight: DEFAULT_WALL_HEIGHT, sheets };
      store().loadPlan3D({ name, floors, activeFloorId: floors[0].id, data });
      if (!store().rebuildBim()) throw new Error(store().ui.error ?? "Η κατασκευή απέτυχε.");
      store().ensureScene();
      for (const stage of ["interpret", "params", "bim"] as const) store().completeStage(stage);
    });
  } catch (error) {
    usePlan3D.setState({ error: messageOf(error) });
  } finally {
    usePlan3D.setState({ busy: null });
  }
}

/** The ground floor and those above it, then the basements from the highest down. */
const inReadingOrder = (plans: readonly DrawnItem[]): DrawnItem[] => {
  const place = ({ sheet: { storey } }: DrawnItem) => ((storey ?? 0) >= 0 ? (storey ?? 0) : 100 - (storey ?? 0));
  return plans.toSorted((a, b) => place(a) - place(b));
};

/** Throws when none can be read. */
async function readSheets(plans: readonly DrawnItem[], options: ReadOptions): Promise<Plan3DSheet[]> {
  const sheets: Plan3DSheet[] = [];
  const log = (line: string) => usePlan3D.setState((now) => ({ log: [...now.log, line] }));
  for (const [i, plan] of plans.entries()) {
    const { title } = plan.sheet;
    usePlan3D.setState({ busy: `Κάτοψη ${i + 1} από ${plans.length}: «${title}»…` });
    await painted();
    try {
      const sheet = await readSheet(plan, `p${i + 1}`, options);
      sheets.push(sheet);
      log(`«${title}»: ${sheet.notes.join(" ")}`);
    } catch (error) {
      log(`«${title}»: δεν διαβάστηκε (${messageOf(error)}).`);
    }
  }
  if (sheets.length === 0) throw new Error(usePlan3D.getState().log.at(-1) ?? "Καμία κάτοψη δεν διαβάστηκε.");
  return sheets;
}
