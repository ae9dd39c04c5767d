import { messageOf } from "../../shared/text/messageOf";
import { type AiWork, runAiAction } from "../account/runAiAction";
import { usePlanPicker } from "../drawings/planPicker";
import { store } from "../store/store";
import { usePlan3D } from "./progress";

interface PlanWorkOptions {
  /** Stands before what went wrong. */
  failure?: string;
  /** Several calls, between which the user can stop it. */
  isLong?: boolean;
}

/**
 * Runs work on the 3D plan that may ask the assistant, one at a time. What goes wrong stands among the drawings to choose
 * from, and in the window's error line where they aren't on show; null then.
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
    const { project, ui, setError } = store();
    const isChoosing = ui.stage === "plan3d" && (!project.plan3d || usePlanPicker.getState().isOpen);
    if (isChoosing) usePlan3D.setState({ error: message });
    else setError(message);
    return null;
  } finally {
    usePlan3D.setState({ busy: null });
  }
}
