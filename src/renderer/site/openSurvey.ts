import type { ReadSurvey } from "../../shared/site/readSurvey";
import { workWithProgress } from "../models/workWithProgress";
import { attempt } from "../store/attempt";
import { rememberOpened } from "../store/opened";
import { store } from "../store/store";

/** Attaches the surveyor's drawing that the user chooses, in place of an earlier one. */
export const openSurvey = (): Promise<void> =>
  attempt("Σφάλμα ανάγνωσης τοπογραφικού", async () => {
    const isOpen = rememberOpened(store);
    const file = await window.tirva.dxf.open();
    if (!file) return;
    const worker = new Worker(new URL("./surveyWorker.ts", import.meta.url), { type: "module" });
    const survey = await workWithProgress<ReadSurvey>("Ανάγνωση τοπογραφικού", worker, [file.text, file.name]);
    if (!survey) return;
    const { loadSiteModel, toast } = store();
    if (!isOpen()) return toast(`Το «${file.name}» δεν φορτώθηκε, γιατί στο μεταξύ άλλαξε το έργο.`);
    loadSiteModel(survey.dxf, file.name, survey.interpretation);
    toast("Το τοπογραφικό φορτώθηκε.");
  });
