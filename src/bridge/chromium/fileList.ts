/*
 * Shows a folder's entries as a sortable list and keeps track of which are selected. Clicks, arrow
 * keys and typed letters all end in choose, which replaces the selection, marks the rows and
 * reports the chosen entries to the caller. Sorting or showing another folder redraws the rows and
 * clears the selection first, because selections are kept as positions in the sorted entries.
 * Opening an entry either enters a folder or accepts the selection; loading folders is left to the
 * caller.
 */
import type { FolderEntry } from "../../shared/channels/window";
import { element } from "./element";

interface Duties {
  several: boolean;
  enter(folder: string): void;
  leave(): void;
  accept(): void;
  selected(entries: readonly FolderEntry[]): void;
}

type Order = "name" | "changedAt" | "size";

/** The entries of one folder: chosen by pointer, arrows or first letters. */
export function fileList({ several, enter, leave, accept, selected }: Duties) {
  const body = element("div", { className: "rows" });
  const head = element("div", { className: "head" });
  const list = element("div", { className: "files", role: "listbox", tabIndex: 0, ariaLabel: "Αρχεία" }, head, body);
  list.ariaMultiSelectable = String(several);

  let entries: readonly FolderEntry[] = [];
  let order: Order = "name";
  let descending = false;
  /** Where the keyboard stands, and where a range began. */
  let at = -1;
  // Both are -1 while nothing has been chosen since the last drawing.
  let anchor = -1;
  let chosen = new Set<number>();

  head.append(
    ...(
      [
        ["name", "Όνομα"],
        ["changedAt", "Τροποποίηση"],
        ["size", "Μέγεθος"],
      ] as const
    ).map(([key, label]) => element("button", { type: "button", tabIndex: -1, onclick: () => sortBy(key) }, label)),
  );

  // A second click on the same heading turns the order round: size goes from largest first to
  // smallest first.
  function sortBy(key: Order): void {
    // Newest and largest first, names from the beginning of the alphabet.
    descending = key === order ? !descending : key !== "name";
    order = key;
    draw(entries);
  }

  /** Coming back from a folder, it is the one selected. */
  function show(next: readonly FolderEntry[], left: string): void {
    // Drawn first, since drawing sorts the entries, clears the selection and scrolls to the top;
    // only then is the index valid.
    draw(next);
    const index = entries.findIndex(({ path }) => path === left);
    if (index >= 0) choose([index], index);
  }

  function draw(next: readonly FolderEntry[]): void {
    entries = [...next].sort((a, b) => {
      // Decided before the direction is applied, so folders stay on top in descending order too.
      if (a.isFolder !== b.isFolder) return a.isFolder ? -1 : 1;
      const rising = order === "name" ? byName.compare(a.name, b.name) : a[order] - b[order];
      return descending ? -rising : rising;
    });
    [...head.children].forEach((button, index) => {
      button.ariaSort =
        ["name", "changedAt", "size"][index] === order ? (descending ? "descending" : "ascending") : null;
    });
    body.replaceChildren(...(entries.length > 0 ? entries.map(row) : [element("p", {}, "Δεν υπάρχει τίποτα εδώ.")]));
    choose([], -1);
    list.scrollTop = 0;
  }

  const row = (entry: FolderEntry, index: number): HTMLElement => {
    const made = element(
      "div",
      { role: "option", className: entry.isFolder ? "folder" : "file", title: entry.name },
      element("span", {}, entry.name),
      element("span", {}, dateText.format(entry.changedAt)),
      element("span", {}, entry.isFolder ? "" : sizeText(entry.size)),
    );
    made.onclick = (event) => {
      // The anchor is passed on, so another Shift+click measures from the same start. With no
      // anchor yet, -1, the range begins at the first row.
      if (several && event.shiftKey) choose(range(anchor, index), index, anchor);
      else if (several && (event.ctrlKey || event.metaKey)) choose(toggled(index), index);
      else choose([index], index);
    };
    made.ondblclick = () => open(index);
    return made;
  };

  // Without a third argument the entry at index becomes the start of the next range. An index of
  // -1 selects no position and scrolls nowhere.
  function choose(indexes: Iterable<number>, index: number, from = index): void {
    chosen = new Set(indexes);
    at = index;
    anchor = from;
    [...body.children].forEach((made, position) => {
      made.ariaSelected = String(chosen.has(position));
    });
    body.children[at]?.scrollIntoView({ block: "nearest" });
    selected(selection());
  }

  // In the order on screen, not the order of clicking.
  const selection = () => entries.filter((_, index) => chosen.has(index));
  // Both ends count and may come in either order: from 5 to 3 gives 3, 4, 5. From 0 to -1, in an
  // empty folder, gives nothing.
  const range = (from: number, to: number) => {
    const start = Math.max(0, Math.min(from, to));
    return Array.from({ length: Math.max(from, to) - start + 1 }, (_, step) => start + step);
  };
  const toggled = (index: number) => {
    const next = new Set(chosen);
    // Set.delete answers false when the index wasn't there, and then it is added.
    if (!next.delete(index)) next.add(index);
    return next;
  };
  // Where no entry stands at the index, as on Enter before anything is chosen, accept is called as
  // well.
  const open = (index: number) => {
    const entry = entries[index];
    if (entry?.isFolder) enter(entry.path);
    else accept();
  };

  const moveTo = (index: number, extend: boolean) => {
    // Kept within the list, so PageDown near the end stops at the last entry, and ArrowUp from -1
    // lands on the first.
    const next = Math.max(0, Math.min(entries.length - 1, index));
    if (several && extend) choose(range(Math.max(anchor, 0), next), next, Math.max(anchor, 0));
    else choose([next], next);
  };

  let letters = "";
  let lastLetterAt = 0;
  const chooseByLetters = (letter: string, time: number) => {
    // Letters typed less than 800 ms apart form one beginning: "α" then "ρ" looks for "αρ", while
    // after a longer pause "ρ" starts anew.
    letters = time - lastLetterAt < TYPING_PAUSE_MS ? letters + letter : letter;
    lastLetterAt = time;
    // Only as much of the name as was typed is compared, and the first match in the current order
    // wins.
    const found = entries.findIndex((entry) => byName.compare(entry.name.slice(0, letters.length), letters) === 0);
    if (found >= 0) choose([found], found);
  };

  list.onkeydown = (event) => {
    const { key, shiftKey, ctrlKey, metaKey, timeStamp } = event;
    const moves: Record<string, () => void> = {
      ArrowDown: () => moveTo(at + 1, shiftKey),
      ArrowUp: () => moveTo(at - 1, shiftKey),
      PageDown: () => moveTo(at + PAGE, shiftKey),
      PageUp: () => moveTo(at - PAGE, shiftKey),
      Home: () => moveTo(0, shiftKey),
      End: () => moveTo(entries.length - 1, shiftKey),
      Backspace: leave,
      Enter: () => open(at),
    };
    const isLetter = key.length === 1 && !ctrlKey && !metaKey;
    // Goes by the key's place, because a Greek keyboard writes another letter there.
    const selectsAll = several && (ctrlKey || metaKey) && event.code === "KeyA";
    if (moves[key]) moves[key]();
    else if (selectsAll) choose(range(0, entries.length - 1), at);
    else if (isLetter) chooseByLetters(key, timeStamp);
    else return;
    // Reached only for keys handled here; others keep what they do in the page.
    event.preventDefault();
  };

  return { element: list, show, selection };
}

const PAGE = 10;
const TYPING_PAUSE_MS = 800;

/** Letters count, their accents and case don't. */
const byName = new Intl.Collator("el", { numeric: true, sensitivity: "base" });
const dateText = new Intl.DateTimeFormat("el", { dateStyle: "short", timeStyle: "short" });

/**
 * Decimal units, with one decimal below ten: 2,500,000 bytes become "2,5 MB", and 45,300 become
 * "45 KB".
 */
function sizeText(bytes: number): string {
  const [unit, size] = bytes < 1e6 ? ["KB", bytes / 1e3] : bytes < 1e9 ? ["MB", bytes / 1e6] : ["GB", bytes / 1e9];
  return `${size.toLocaleString("el", { maximumFractionDigits: size < 10 ? 1 : 0 })} ${unit}`;
}
