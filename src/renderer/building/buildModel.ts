import { painted } from "../lib/painted";
import { withoutStep } from "../store/steps";
import { useStore } from "../store/store";

/**
 * Builds the model anew. That holds up the page, for a large plan for seconds: the window says so first. The model
 * follows from what the user did, so that it is no step of its own to take back, and ends no way forward. Once `left`,
 * nobody waits for it any more.
 */
export async function buildModel(left?: AbortSignal): Promise<void> {
  const { setBusy, rebuildBim } = useStore.getState();
  setBusy("Το μοντέλο χτίζεται…");
  await painted();
  if (!left?.aborted) withoutStep(rebuildBim);
  setBusy(null);
}
