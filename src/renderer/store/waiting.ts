import { store } from "./store";

interface Wait {
  text: string;
  cancel?: () => void;
}

/** The window shows the last one. */
const waits: Wait[] = [];

/** Tells what the window waits for. Each work ends its own words alone; those of the work around it come back. */
export function startWaiting(text: string, cancel?: () => void) {
  const wait: Wait = { text, cancel };
  waits.push(wait);
  show();
  return {
    /** Of long work: where it is. */
    tell(now: string, stop = cancel): void {
      Object.assign(wait, { text: now, cancel: stop });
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
  store().setBusy(last?.text ?? null, last?.cancel);
}
