import { useStore } from "./store";

/** What the window keeps beside the store, for one project alone, begins anew with each one that is opened. */
export function whenOpened(begin: () => void): void {
  useStore.subscribe(({ ui }, { ui: before }) => {
    if (ui.opened !== before.opened) begin();
  });
}
