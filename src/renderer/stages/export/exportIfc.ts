/*
 * Writes the building as IFC text and passes it on to be saved. `exportIfc` first has an outdated
 * model rebuilt and then gives the store's project to `saveIfc`, which gathers the options;
 * `ifcText` chooses between this thread and a worker by the amount of imported geometry. Errors
 * pass through `saveIfc` to its caller, and `exportIfc` leaves them to `tellFailure`.
 */
import type { BimModel } from "../../../shared/bim/model";
import { matchSchedule } from "../../../shared/bim/openings/schedule";
import { DEFAULT_PARAMS } from "../../../shared/bim/params";
import { type IfcOptions, writeIfc } from "../../../shared/ifc/write/writeIfc";
import type { Project } from "../../../shared/project/project";
import { safeFileName } from "../../../shared/text/safeFileName";
import { buildModel } from "../../building/buildModel";
import { asWholeBuilding } from "../../building/wholeBuilding";
import { readInWorker } from "../../lib/readInWorker";
import { isOutdated } from "../../store/isOutdated";
import { store } from "../../store/store";
import { tellFailure } from "./tellFailure";

/** Triangles of imported meshes that are written within a blink; more are written beside the page. */
const AT_ONCE = 50_000;

/** Saves the building as IFC4; answers whether it was. */
export async function saveIfc(project: Project): Promise<boolean> {
  const { name, bim, params, schedule, ai } = await asWholeBuilding(project);
  if (!bim) throw new Error("Δεν υπάρχει μοντέλο BIM για εξαγωγή.");
  // An empty schedule is treated like a missing one, so `matchSchedule` runs only when there are
  // rows to match.
  const text = await ifcText(bim, {
    projectName: name,
    author: "Tirva user",
    schedule: schedule?.length ? matchSchedule(bim, schedule) : undefined,
    surroundings: ai.surroundings ?? null,
    northAngleDeg: (params ?? DEFAULT_PARAMS).northAngleDeg,
  });
  const filters = [{ name: "IFC4", extensions: ["ifc"] }];
  const path = await window.tirva.project.exportText(text, `${safeFileName(name)}.ifc`, filters);
  if (path) store().toast(`IFC αποθηκεύτηκε: ${path}`);
  return path !== null;
}

async function ifcText(bim: BimModel, options: IfcOptions): Promise<string> {
  // Meshes of 30,000 and 25,000 triangles add up to 55,000 and go to the worker; exactly 50,000
  // are still written here.
  const triangles = (bim.imported ?? []).reduce((sum, mesh) => sum + mesh.triangles, 0);
  if (triangles <= AT_ONCE) return writeIfc(bim, options);
  const worker = new Worker(new URL("./ifcWorker.ts", import.meta.url), { type: "module" });
  // The worker unpacks this list by position, so its order has to stay that of `writeIfc`'s
  // parameters.
  return (await readInWorker<{ text: string }>(worker, [bim, options])).text;
}

/** From the menu, whatever stage is open. */
export const exportIfc = (): Promise<void> =>
  tellFailure(async () => {
    if (isOutdated(store())) await buildModel();
    // Why it can't be built is said already.
    if (isOutdated(store())) return;
    // Reads the store again, because building may have put a new project there.
    await saveIfc(store().project);
  });
