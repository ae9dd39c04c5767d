import { messageOf } from "../../../shared/text/messageOf";
import { CANCELLED } from "../../graphics/frame/types";
import { store } from "../../store/store";

/** What the last work told is over; what goes wrong is said, unless nobody waits for it any more. */
export async function tellFailure(work: () => Promise<void>): Promise<void> {
  store().setError(null);
  store().toast(null);
  try {
    await work();
  } catch (error) {
    if (messageOf(error) !== CANCELLED) store().setError(messageOf(error));
  }
}
