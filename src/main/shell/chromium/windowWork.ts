/*
 * Keeps the state behind the menu and the path dialogs that the page draws. A menu goes out as
 * plain data with numbers in place of functions, and the page sends a number back to run an entry.
 * A path question goes out under its own id, and its promise stays open until the page answers
 * with that id or leaves.
 */
import { dirname } from "node:path";
import type {
  PathQuestion,
  WindowAction,
  WindowMenu,
  WindowPushes,
  WindowRequests,
} from "../../../shared/channels/window";
import { withFileErrors } from "../../errors/fileErrors";
import type { Handlers } from "../handlers";
import type { Menu, OpenRequest, SaveRequest, ShellPlan } from "../shell";
import { type LastFolder, makeFolder, places, testPath, viewFolder } from "./folders";

interface Duties {
  isOurBrowser: boolean;
  hasPage(): boolean;
  ask(question: WindowPushes["window:choose"]): void;
  openInBrowser(address: string): Promise<void>;
  control(action: WindowAction): void;
}

/** The menu bar and the path dialogs, which the page draws because a browser window has none of its own. */
export function windowWork(about: ShellPlan["about"], lastFolder: LastFolder, duties: Duties) {
  let menus: readonly WindowMenu[] = [];
  // The position in this list is the id that the page knows an entry by.
  let runs: (() => void)[] = [];
  let lastQuestion = 0;
  const answers = new Map<number, (paths: readonly string[]) => void>();

  const ask = async (question: Omit<PathQuestion, "id" | "folder">): Promise<readonly string[]> => {
    const folder = await lastFolder.read();
    // Asked after the folder has been read, since the page may leave during that wait, and a
    // question put then would have nobody to answer it.
    if (!duties.hasPage()) throw new Error("no window");
    const id = ++lastQuestion;
    duties.ask({ ...question, id, folder });
    return new Promise((resolve) => answers.set(id, resolve));
  };
  const answer = (id: number, paths: readonly string[]) => {
    // An id that is unknown or already answered is passed over, so a question settles once.
    answers.get(id)?.(paths);
    answers.delete(id);
  };

  const handlers = withFileErrors<Handlers<WindowRequests>>({
    "window:menu": () => ({ menus, about, isOurBrowser: duties.isOurBrowser }),
    "window:run": (entry) => runs[entry]?.(),
    "window:control": duties.control,
    "window:openInBrowser": duties.openInBrowser,
    "window:places": places,
    "window:folder": viewFolder,
    "window:test": testPath,
    "window:makeFolder": makeFolder,
    "window:chosen": (question, paths) => {
      // An empty list means cancelled and leaves the remembered folder as it was.
      if (paths[0]) lastFolder.keep(dirname(paths[0]));
      answer(question, paths);
    },
  });

  return {
    handlers,
    setMenu(next: readonly Menu[]) {
      // Ids count on across all menus and start again at 0 with each new menu: two entries in the
      // first and one in the second get 0, 1 and 2. Separators and roles take no number.
      runs = [];
      menus = next.map(({ label, entries }) => ({
        label,
        entries: entries.map((entry) => {
          if (entry === "separator" || "role" in entry) return entry;
          runs.push(entry.run);
          const { label, accelerator } = entry;
          return { label, accelerator, id: runs.length - 1 };
        }),
      }));
    },
    choosePaths: async ({ title, what, filters = [], mayCreateFolder = false }: OpenRequest) => [
      ...(await ask({ title, what, filters, mayCreateFolder, defaultName: "" })),
    ],
    chooseSavePath: async ({ title, defaultName, filters = [] }: SaveRequest) =>
      (await ask({ title, what: "save", filters, mayCreateFolder: true, defaultName }))[0] ?? null,
    /** Questions that nobody sees any more count as cancelled. */
    pageLeft() {
      // Each answer deletes its own key during the loop, which a Map's iterator allows. Open
      // questions get an empty list, so choosePaths gives [] and chooseSavePath null.
      for (const id of answers.keys()) answer(id, []);
    },
  };
}
