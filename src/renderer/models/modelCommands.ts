import { defaultParams } from "../../shared/bim/params";
import type { OpenedModel } from "../../shared/channels/records";
import { fileOriginOf } from "../../shared/project/importedPlace";
import { attempt, busyWhile, whileOpen } from "../store/attempt";
import { rememberOpened } from "../store/opened";
import { store } from "../store/store";
import { whenOpened } from "../store/whenOpened";
import { workWithProgress } from "../store/workWithProgress";
import type { ModelImportOptions, ModelImportResult } from "./modelImport";
import type { ModelRequest } from "./modelWorker";

const FAILURE = "Σφάλμα εισαγωγής μοντέλου";

/** Also what is refused: its own sentence says more than a drawing's reader could. */
export const isModel = ({ name }: { name: string }): boolean => /\.(ifc|ifczip|obj|glb|gltf)$/i.test(name);

/** The last file that became the building of the open project: it can be read again in another way. */
let lastFile: OpenedModel | null = null;
whenOpened(() => {
  lastFile = null;
});

/** Lets the user choose a finished model, which replaces what the project holds. */
export const openModel = (options: ModelImportOptions = {}): Promise<void> =>
  attempt(FAILURE, async () => {
    const file = await whileOpen(busyWhile("Άνοιγμα μοντέλου…", () => window.tirva.model.open()));
    if (file) await importModel(file, options);
  });

export const openDroppedModel = (file: File, options: ModelImportOptions = {}): Promise<void> =>
  attempt(FAILURE, () => {
    const ext = file.name.slice(file.name.lastIndexOf(".") + 1).toLowerCase();
    return importModel({ name: file.name, ext, content: file }, options);
  });

export async function reimport(options: ModelImportOptions): Promise<void> {
  const file = lastFile;
  if (file) await attempt(FAILURE, () => importModel(file, options));
  else store().toast("Άνοιξε ξανά το αρχείο για να αλλάξεις μονάδες/υλικά.");
}

async function importModel(file: OpenedModel, options: ModelImportOptions): Promise<void> {
  const isOpen = rememberOpened(store);
  const { project } = store();
  const worker = new Worker(new URL("./modelWorker.ts", import.meta.url), { type: "module" });
  const last = project.bim ? fileOriginOf(project.bim) : undefined;
  const request: ModelRequest = [
    file,
    project.params ?? defaultParams(),
    { ...options, last, lastRooms: project.bim?.spaces },
  ];
  const result = await workWithProgress<ModelImportResult>(`Εισαγωγή ${file.name}`, worker, request);
  if (!isOpen()) {
    return store().toast(`Το «${file.name}» δεν φορτώθηκε, γιατί στο μεταξύ άλλαξε το έργο.`);
  }
  if (!result) return store().toast(`Η εισαγωγή του «${file.name}» ακυρώθηκε.`);
  lastFile = file;
  const { bim, source, params, summary, warnings } = result;
  store().loadModel(bim, source, params, file.name);
  store().toast(summary);
  if (warnings.length === 0) return;
  const text = [`Εισαγωγή ${file.name}: ${summary}`, ...warnings.map((warning) => `• ${warning}`)].join("\n");
  store().pushChat({ role: "system", stage: "import", at: new Date().toISOString(), text });
}
