/*
 * Makes an AI image for each given camera in turn, once the project has room and the credits
 * suffice. A camera passes through view, prompt, image, critique, at most one remake and a
 * consistency sheet, with the whole loop inside one AI action. The desk's `isBatchStopped` is the
 * shared stop signal; it is read between steps, so a step that has begun runs to its end and its
 * image still counts.
 */
import type { Camera } from "../../../shared/scene/camera";
import { counted } from "../../../shared/text/counted";
import { greekNumber } from "../../../shared/text/greekNumber";
import { useBilling } from "../../account/billingStore";
import { type CostEstimate, cannotAfford } from "../../account/estimates";
import { type AiWork, runAiAction } from "../../account/runAiAction";
import { chatLine } from "../../ai/chatLine";
import { MAX_COUNT } from "../../store/actions/pictureRoom";
import { store } from "../../store/store";
import { captureView, nextShot } from "./captureView";
import { contradictionsIn, inStage, judgeQuietly, keepSheet, makeAnew, makeOnce, writePrompt } from "./imageFlow";
import type { Studio } from "./studio";

interface Made {
  name: string;
  score?: number;
}

/** One image after the other, each kept as soon as it is there. Who stops it still gets what is on its way. */
export async function runBatch(studio: Studio, cameras: readonly Camera[], cost: CostEstimate): Promise<void> {
  if (cameras.length === 0) return store().toast("Δεν υπάρχουν κάμερες για batch.");
  // Counts distinct views, not images: 3 cameras of which one already has an image, beside 2 other
  // pictured cameras, make 5.
  const views = new Set(cameras.map(({ id }) => id));
  for (const { cameraId, excluded } of store().project.aiImages) if (!excluded) views.add(cameraId);
  if (views.size > MAX_COUNT) throw new Error(fullText(cameras.length, views.size - MAX_COUNT));
  if (cannotAfford(cost)) throw new Error(shortText(cameras.length, cost));
  const { desk } = studio.getState();
  const made: Made[] = [];
  // A stop left over from an earlier batch would otherwise end the loop before its first camera.
  desk.setState({ isBatchStopped: false });
  try {
    await inStage(() =>
      runAiAction("AI εικόνες για πολλές κάμερες…", async (ai) => {
        for (const [index, camera] of cameras.entries()) {
          if (isStopped(studio)) break;
          desk.setState({ batch: { position: index + 1, count: cameras.length, name: camera.name } });
          const one = await makeFor(studio, camera, ai);
          if (one) made.push(one);
        }
      }),
    );
  } finally {
    desk.setState({ batch: null });
  }
  // Also reached when `inStage` swallows a cancellation halfway, so the images made until then are
  // still told. Other errors skip it.
  if (made.length > 0) tellResult(made, cameras.length);
}

const isStopped = (studio: Studio): boolean => studio.getState().desk.getState().isBatchStopped;

async function makeFor(studio: Studio, { id, name }: Camera, ai: AiWork): Promise<Made | null> {
  // Up to the prompt a stop yields null and the camera isn't counted; from `makeOnce` on there is
  // an image, so the stop only skips what would follow it.
  const capture = await captureView(studio, nextShot(studio, id));
  if (isStopped(studio)) return null;
  await writePrompt(studio, capture);
  if (isStopped(studio)) return null;
  let image = await makeOnce(studio, capture);
  let critique = isStopped(studio) ? null : await judgeQuietly(ai, image);
  const isWrong = critique !== null && contradictionsIn(critique).length > 0;
  if (critique && isWrong && store().project.ai.autoFix !== false && !isStopped(studio)) {
    // A failed remake becomes null and the batch goes on. By then `makeAnew` has already excluded
    // the first image, so `keepSheet` below passes it over.
    const next = await ai.answer(makeAnew(studio, capture, image, critique).catch(() => null));
    if (next) {
      image = next;
      // Judged again for its score alone: a second contradiction starts no third attempt.
      critique = isStopped(studio) ? null : await judgeQuietly(ai, next);
    }
  }
  if (!isStopped(studio)) await keepSheet(ai, image);
  return { name, score: critique?.score };
}

function tellResult(made: readonly Made[], count: number): void {
  const scores = made.map(({ name, score }) => (score === undefined ? name : `${name} ${score}/10`)).join(" · ");
  const text = `Batch ολοκληρώθηκε (${made.length}/${count}): ${scores}. Οι χαμηλότερες βαθμολογίες αξίζουν «Βελτίωση».`;
  chatLine({ role: "assistant", stage: "ai", text });
  store().toast(`Batch: ${counted(made.length, "εικόνα", "εικόνες")}.`);
}

const fullText = (count: number, excess: number): string =>
  `Το έργο κρατά έως ${MAX_COUNT} AI εικόνες: με ${count} νέες θα χάνονταν ${excess} θέες. Σβήσε ή βγάλε από τις αναφορές όσες δεν χρειάζεσαι, ή τρέξε λιγότερες κάμερες. Δεν χρεώθηκε τίποτα.`;

function shortText(count: number, { credits }: CostEstimate): string {
  const balance = greekNumber(useBilling.getState().balance ?? 0);
  return `Ανεπαρκή credits για batch ${count} καμερών: χρειάζονται ≈ ${greekNumber(Math.ceil(credits))} cr., υπόλοιπο ${balance} cr. Αγόρασε πακέτο (Ρυθμίσεις → Credits) ή τρέξε λιγότερες κάμερες.`;
}
