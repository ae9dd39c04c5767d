/*
 * Asks the assistant for materials and light and puts the answer into the scene. The answer passes
 * through the material library, then the sun's place, then the sky's image, and only the outcome
 * is written to the store. Because the user can go on working during the waits, it is merged at
 * the end with the scene as it then stands, using the scene that was sent as the measure of what
 * changed.
 */
import { defaultParams } from "../../shared/bim/params";
import { summarizeBim } from "../../shared/bim/summarizeBim";
import type { MaterialDef } from "../../shared/scene/material";
import type { SceneSetup } from "../../shared/scene/setup";
import { recomputeSun } from "../../shared/scene/sun";
import { runAiAction } from "../account/runAiAction";
import { settleLibrary } from "../store/libraryChoices";
import { services } from "../store/services";
import { inStepOfItsOwn } from "../store/steps";
import { store } from "../store/store";
import { chatLine } from "./chatLine";
import { isSame, takeOver } from "./takeOver";

/** Has the assistant choose materials and light. `style`: what the user wishes for, in his own words. */
export async function runArtDirection(style: string): Promise<void> {
  const { bim, params, folder } = store().project;
  if (!bim) throw new Error("Δεν υπάρχει μοντέλο BIM.");
  const scene = store().ensureScene();
  if (!scene) throw new Error("Δεν υπάρχει σκηνή.");
  const current = { ...scene, style };
  const finishes = folder?.study?.building?.finishes;
  // A style of blanks only becomes an empty string, which the filter below removes along with
  // absent finishes.
  const brief = [
    style.trim() && style,
    finishes &&
      `FINISHES NAMED IN THE PROJECT'S OWN DOCUMENTS (follow them unless the brief above says otherwise): ${finishes}`,
  ];
  await runAiAction("Το Claude στήνει υλικά και φωτισμό…", async (ai) => {
    const request = {
      bimSummary: summarizeBim(bim, params ?? undefined),
      style: brief.filter(Boolean).join("\n"),
      current,
    };
    const answer = await ai.answer(window.tirva.claude.artDirect(request));
    const looks = {
      materials: changedIn(current.materials, answer.materials),
      spaceFloorOverrides: changedIn(current.spaceFloorOverrides, answer.spaceFloorOverrides),
    };
    // The user's own wish replaces whatever style the answer carries.
    const { setup, missing } = settleLibrary({ ...answer, style }, looks, services);
    // The sun stands where the time says, or the sky's image, also where only its turn has changed.
    const timed = recomputeSun(setup, store().project.params ?? defaultParams());
    const lit = await ai.answer(services.syncSunWithHdri(timed));
    inStepOfItsOwn(() => store().setScene(overScene(current, lit)));
    // Started only once the scene is in the store.
    if (missing.length > 0) services.installMissingLibrary(missing);
    const told = answer.notes || "Τα υλικά και ο φωτισμός ενημερώθηκαν.";
    store().tieChat([chatLine({ role: "assistant", stage: "scene", text: `Art direction: ${told}` })]);
  });
}

/**
 * Walks the answer alone, so a name that it leaves out is not reported as changed.
 */
const changedIn = <Materials extends Record<string, MaterialDef>>(before: Materials, after: Materials) =>
  Object.fromEntries(Object.entries(after).filter(([name, material]) => !isSame(material, before[name]))) as Materials;

/** What the user has changed in the scene meanwhile stays, unless the answer changes the same thing. */
function overScene(sent: SceneSetup, answered: SceneSetup): SceneSetup {
  // Read anew, since the project may have changed since the request. If the scene is gone by now,
  // the answer is taken whole.
  const { scene } = store().project;
  return scene ? { ...takeOver(sent, answered, scene), style: answered.style } : answered;
}
