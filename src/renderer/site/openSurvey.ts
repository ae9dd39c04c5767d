import type { ReadSurvey } from "../../shared/site/readSurvey";
import { painted } from "../lib/painted";
import { attempt, busyWhile } from "../store/attempt";
import { rememberOpened } from "../store/opened";
import { store } from "../store/store";
import { workWithProgress } from "../store/workWithProgress";

/** Attaches the surveyor's drawing that the user chooses, in place of an earlier one. */
export const openSurvey = (): Promise<void> =>
  attempt("Σφάλμα ανάγνωσης τοπογραφικού", () => busyWhile("Άνοιγμα τοπογραφικού…", chooseAndAttach));

async function chooseAndAttach(): Promise<void> {
  const isOpen = rememberOpened(store);
  const file = await window.tirva.dxf.open();
  if (!file) return;
  const worker = new Worker(new URL("./surveyWorker.ts", import.meta.url), { type: "module" });
  const survey = await workWithProgress<ReadSurvey>("Ανάγνωση τοπογραφικού", worker, [file.text, file.name]);
  // The ground of a large survey takes a moment, in which nothing else is shown.
  if (survey) await painted();
  const { loadSiteModel, toast } = store();
  if (!isOpen()) return toast(`Το «${file.name}» δεν φορτώθηκε, γιατί στο μεταξύ άλλαξε το έργο.`);
  if (!survey) return;
  loadSiteModel(survey.dxf, file.name, survey.interpretation);
  toast("Το τοπογραφικό φορτώθηκε.");
}
