/*
 * Sends a render with the scene setup and a summary of the model to the assistant, attaches the
 * judgement to that render in the store and repeats it in the chat.
 */
import { summarizeBim } from "../../shared/bim/summarizeBim";
import type { Critique, RenderRecord } from "../../shared/project/project";
import { runAiAction } from "../account/runAiAction";
import { NO_SCENE } from "../graphics/frame/types";
import { base64Of } from "../lib/dataUrl";
import { inStepOfItsOwn } from "../store/steps";
import { store } from "../store/store";
import { chatLine } from "./chatLine";

/** Has the assistant judge a render, and propose changes of the scene. */
export async function runCritique({ id, dataUrl }: RenderRecord): Promise<Critique> {
  // Read once, before the wait: the request describes the project as it was at the call. Without a
  // model or a scene it fails here, before the assistant is asked.
  const { bim, scene: setup, params } = store().project;
  if (!bim || !setup) throw new Error(NO_SCENE);
  return runAiAction("Το Claude αξιολογεί το render…", async (ai) => {
    const request = { imageBase64: base64Of(dataUrl), setup, bimSummary: summarizeBim(bim, params ?? undefined) };
    const critique = await ai.answer(window.tirva.claude.critique(request));
    inStepOfItsOwn(() => store().attachCritique(id, critique));
    const { score, summary, issues } = critique;
    const lines = issues.map(({ description }) => `\n• ${description}`);
    const text = `Αξιολόγηση render (${score}/10): ${summary}${lines.join("")}`;
    chatLine({ role: "assistant", stage: "render", text });
    return critique;
  });
}
