import { messageOf } from "../../shared/text/messageOf";
import { type AiWork, runAiAction } from "../account/runAiAction";
import { store } from "../store/store";
import { usePlan3D } from "./progress";

interface PlanWorkOptions {
  /** Stands before what went wrong. */
  failure?: string;
  /** Several calls, between which the user can stop it. */
  isLong?: boolean;
}

/**
 * Runs work on the 3D plan that may ask the assistant. Only one runs at a time, and what goes wrong stands in the
 * progress; null then. Who has gone on to something else reads it in the window's error line.
 */
export async function runPlanWork<Result>(
  text: string,
  work: (ai: AiWork) => Promise<Result>,
  { failure = "", isLong = false }: PlanWorkOptions = {},
): Promise<Result | null> {
  if (usePlan3D.getState().busy !== null || store().ui.busy !== null) return null;
  usePlan3D.setState({ busy: text, error: null });
  try {
    return await runAiAction(
      text,
      (ai) => {
        const tell = (busy: string) => {
          usePlan3D.setState({ busy });
          ai.tell(busy);
        };
        return work({ ...ai, tell });
      },
      { isLong },
    );
  } catch (error) {
    const message = failure + messageOf(error);
    usePlan3D.setState({ error: message });
    if (store().ui.stage !== "plan3d") store().setError(message);
    return null;
  } finally {
    usePlan3D.setState({ busy: null });
  }
}
