import { store } from "./store";

let refusal = "";

/** Says why a click has changed nothing. What the last one did is no longer news. */
export function refuse(reason: string): void {
  refusal = reason;
  store().toast(null);
  store().setError(reason);
}

/** Whoever takes another tool or looks elsewhere has read it. */
export function forgetRefusal(): void {
  if (refusal && store().ui.error === refusal) store().setError(null);
}
