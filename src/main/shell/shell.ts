/**
 * The desktop that the host runs on, as narrow as the host needs it. Two adapters stand behind it: Electron,
 * and a Chromium window served by this process.
 */
export interface Shell {
  readonly version: string;
  readonly userData: string;
  /** Null when the application isn't packaged. */
  readonly resources: string | null;
  /** Reopened by the shell itself on activation. */
  openWindow(): void;
  /** `isPaid`: an answer that its page didn't live to see is kept for the same question. */
  answer(channel: string, work: (...args: unknown[]) => unknown, isPaid?: boolean): void;
  /** Does nothing without a window. */
  push(channel: string, payload: unknown): void;
  setMenu(menus: readonly Menu[]): void;
  /** [] when cancelled; rejects "no window". */
  choosePaths(request: OpenRequest): Promise<string[]>;
  /** Null when cancelled; rejects "no window". */
  chooseSavePath(request: SaveRequest): Promise<string | null>;
  /** Rejects every address but http, https and mailto. `isSigned`: no other user of this machine may read it. */
  openInBrowser(address: string, isSigned?: boolean): Promise<void>;
  /** The window doesn't close or reload after all, if it was about to: the user has something to read there. */
  stay(): void;
  /** Asked once, on the first request to quit. What it answers is waited for; null lets the application end at once. */
  askBeforeQuit(ask: () => Promise<unknown> | null): void;
  /** Null when this machine has no store that keeps secrets. */
  encrypt(text: string): Promise<Uint8Array | null>;
  decrypt(bytes: Uint8Array): Promise<string | null>;
}

/** Resolves when the shell is ready; the plan is read before its engine starts. */
export type StartShell = (plan: ShellPlan) => Promise<Shell>;

export interface ShellPlan {
  appId: string;
  about: { name: string; version: string; rights: string; website: string };
  /** Null: the shell's own folder. */
  userData: string | null;
  engineSwitches: ReadonlyArray<readonly [name: string, value?: string]>;
  window: { title: string; width: number; height: number; minWidth: number; minHeight: number; background: string };
  page: {
    folder: string;
    /** What the shell itself runs in the page. */
    shellScripts: string;
    /** Serves the page's files instead. */
    devAddress: string | null;
    /** Addresses that the page may load pictures from. */
    pictureSites: readonly string[];
  };
}

export interface Filter {
  name: string;
  extensions: readonly string[];
}

export interface OpenRequest {
  title: string;
  what: "file" | "files" | "folder";
  filters?: readonly Filter[];
  mayCreateFolder?: boolean;
}

export interface SaveRequest {
  title: string;
  defaultName: string;
  filters?: readonly Filter[];
}

export type Role =
  | "about"
  | "services"
  | "hide"
  | "hideOthers"
  | "unhide"
  | "quit"
  | "cut"
  | "copy"
  | "paste"
  | "selectAll"
  | "reload"
  | "toggleDevTools"
  | "resetZoom"
  | "zoomIn"
  | "zoomOut"
  | "togglefullscreen";

export type MenuEntry =
  "separator" | { label: string; role: Role } | { label: string; accelerator?: string; run(): void };

export interface Menu {
  label: string;
  kind?: "window" | "help";
  entries: readonly MenuEntry[];
}
