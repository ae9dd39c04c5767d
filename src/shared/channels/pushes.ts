import type { FetchStatus } from "./library";
import type { ChargeEvent } from "./records";

/**
 * `as const` keeps each word a literal type. Without it `MenuCommand` would widen to `string`, and
 * a mistyped command in a `menu` push would pass the compiler.
 */
const MENU_COMMANDS = [
  "new",
  "open-dxf",
  "open-project",
  "save-project",
  "export-ifc",
  "settings",
  "test-claude",
  "help",
  "guide",
  "history",
  "undo",
  "redo",
] as const;
export type MenuCommand = (typeof MENU_COMMANDS)[number];

/** What the host sends to the page unasked. */
export interface Pushes {
  menu: MenuCommand;
  "account:charge": ChargeEvent;
  "library:fetchProgress": FetchStatus;
  "library:progress": string;
}

export type PushChannel = keyof Pushes;
