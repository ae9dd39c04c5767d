import type { FolderEntry } from "../../shared/channels/window";
import type { Ask } from "./ask";
import { element } from "./element";
import { fileList } from "./fileList";

interface Duties {
  several: boolean;
  /** Which entries of a folder are offered. */
  offers(entry: FolderEntry): boolean;
  selected(entries: readonly FolderEntry[]): void;
  accept(): void;
  shown(): void;
  /** What is wrong with the last step; "" when another begins. */
  tell(failure: string): void;
}

/** The folder on screen: the way to it, the usual places and its entries. */
export function folderBrowser(ask: Ask, { several, offers, selected, accept, shown, tell }: Duties) {
  let folder = "";
  let steps = 0;

  const trail = element("nav", { ariaLabel: "Διαδρομή" });
  const places = element("nav", { className: "places", ariaLabel: "Θέσεις" });
  const list = fileList({
    several,
    enter: (path) => void show(path),
    leave: () => void show(`${folder}/..`),
    accept,
    selected,
  });

  /** Only the answer to the last step counts. */
  async function show(path: string): Promise<void> {
    const step = ++steps;
    tell("");
    try {
      const view = await ask("window:folder", path);
      if (step !== steps) return;
      const left = folder;
      folder = view.path;
      trail.replaceChildren(...view.trail.map((part) => place(part)));
      trail.lastElementChild?.scrollIntoView();
      list.show(view.entries.filter(offers), left);
      markPlace();
      shown();
    } catch (error) {
      tell((error as Error).message);
    }
  }

  const place = ({ name, path }: { name: string; path: string }) =>
    element("button", { type: "button", title: path, onclick: () => void show(path) }, name);
  const markPlace = () => {
    for (const button of places.querySelectorAll("button")) button.classList.toggle("chosen", button.title === folder);
  };
  void ask("window:places").then((usual) => {
    places.append(...usual.map(place));
    markPlace();
  });

  return { trail, places, list: list.element, folder: () => folder, selection: list.selection, show };
}
