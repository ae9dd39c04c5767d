import { DEFAULT_PARAMS } from "../../shared/bim/params";
import type { RederivedModel } from "../../shared/meshes/rederive";
import { attempt } from "../store/attempt";
import { store } from "../store/store";
import { workWithProgress } from "../store/workWithProgress";

/** Triangles that are looked through within a blink. */
const AT_ONCE = 100_000;

/** Reads storeys and rooms of an imported model anew from its faces, and tells what was found. */
export const rederive = (): Promise<void> =>
  attempt("Σφάλμα ανάγνωσης ορόφων", async () => {
    const { bim, source, params } = store().project;
    let read: RederivedModel | undefined;
    if (bim && source !== "dxf" && (bim.stats.importedTriangles ?? 0) > AT_ONCE) {
      const worker = new Worker(new URL("./rederiveWorker.ts", import.meta.url), { type: "module" });
      const request = [bim, params?.storeyHeight ?? DEFAULT_PARAMS.storeyHeight];
      const answer = await workWithProgress<RederivedModel>("Όροφοι & χώροι από τη γεωμετρία", worker, request);
      if (!answer) return;
      // It would undo what was changed.
      if (store().project.bim !== bim)
        return store().toast("Οι όροφοι έμειναν όπως ήταν, γιατί στο μεταξύ άλλαξε το μοντέλο.");
      read = answer;
    }
    const notes = store().rederiveImported(read);
    store().toast(`Όροφοι & χώροι από τη γεωμετρία: ${notes.join(" · ")}`);
  });
