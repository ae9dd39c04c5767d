/**
 * What a plain browser window lacks of a desktop window, and the page draws in its place: the menu bar and the
 * dialogs that choose paths. Both halves of the Chromium shell speak in these records.
 */
export interface WindowMenu {
  label: string;
  entries: readonly WindowMenuEntry[];
}

export type WindowMenuEntry =
  | "separator"
  | { label: string; role: string }
  /** `id` names what the host runs. */
  | { label: string; accelerator?: string; id: number };

export type WindowAction = "quit" | "reload" | "toggleDevTools" | "togglefullscreen";

export interface WindowAbout {
  name: string;
  version: string;
  rights: string;
  website: string;
}

export interface PathFilter {
  name: string;
  extensions: readonly string[];
}

/** A question for a path; `id` comes back with the answer. */
export interface PathQuestion {
  id: number;
  title: string;
  what: "file" | "files" | "folder" | "save";
  filters: readonly PathFilter[];
  mayCreateFolder: boolean;
  defaultName: string;
  /** Where to begin. */
  folder: string;
}

export interface FolderView {
  path: string;
  /** From the root down to the folder itself. */
  trail: readonly { name: string; path: string }[];
  entries: readonly FolderEntry[];
}

export interface FolderEntry {
  name: string;
  path: string;
  isFolder: boolean;
  size: number;
  /** Milliseconds since 1970. */
  changedAt: number;
}

/** What a typed path leads to. */
export interface PathTest {
  path: string;
  is: "file" | "folder" | "nothing";
}

export interface WindowRequests {
  /** `isOurBrowser`: the host has started it and can steer it. */
  "window:menu"(): { menus: readonly WindowMenu[]; about: WindowAbout; isOurBrowser: boolean };
  "window:run"(entry: number): void;
  /** What the page can't do with its own window. */
  "window:control"(action: WindowAction): void;
  "window:openInBrowser"(address: string): void;
  "window:places"(): { name: string; path: string }[];
  "window:folder"(path: string): FolderView;
  "window:test"(folder: string, name: string): PathTest;
  "window:makeFolder"(folder: string, name: string): string;
  "window:chosen"(question: number, paths: readonly string[]): void;
}

export interface WindowPushes {
  "window:choose": PathQuestion;
}
