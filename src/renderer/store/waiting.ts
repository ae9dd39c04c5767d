import { store } from "./store";
import { whenOpened } from "./whenOpened";

interface Wait {
  text: string;
  cancel?: () => void;
  stop?: () => void;
}

/** The window shows the last one. */
const waits: Wait[] = [];

/** What can be cancelled works for the open project: whoever opens another one has left it. */
whenOpened(() => {
  for (const { cancel } of [...waits]) cancel?.();
});

/**
 * Tells what the window waits for. Each work ends its own words alone; those of the work around it come back. Who
 * cancels gets nothing; who stops gets what is done until then.
 */
export function startWaiting(text: string, cancel?: () => void, stop?: () => void) {
  const wait: Wait = { text, cancel, stop };
  waits.push(wait);
  show();
  return {
    /** Of long work: where it is. */
    tell(now: string, cancelNow = cancel): void {
      Object.assign(wait, { text: now, cancel: cancelNow });
      show();
    },
    /** It stops as soon as it can: nobody needs to ask again. */
    stopping(): void {
      Object.assign(wait, { text: `${wait.text} (σταματά μετά από αυτό το βήμα)`, stop: undefined });
      show();
    },
    end(): void {
      const place = waits.indexOf(wait);
      if (place < 0) return;
      waits.splice(place, 1);
      show();
    },
  };
}

export type Waiting = ReturnType<typeof startWaiting>;

function show(): void {
  const last = waits.at(-1);
  store().setBusy(last?.text ?? null, last?.cancel, last?.stop);
}
