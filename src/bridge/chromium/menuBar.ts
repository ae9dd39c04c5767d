import type { WindowMenu, WindowMenuEntry } from "../../shared/channels/window";
import { element } from "./element";
import { editsText, keysText, pressed } from "./keys";

export interface MenuActions {
  run(id: number): void;
  /** What the page can do of the roles, with the keys that its browser gives them. */
  roles: Record<string, { keys?: string; run(): void }>;
}

type Entry = Exclude<WindowMenuEntry, "separator">;

/**
 * The application's menu bar. It never takes the keyboard focus, as a desktop's own menu doesn't: cut and paste then
 * still find the field that the user was in, and no half-typed number is finished by a look into the menu.
 */
export function menuBar(menus: readonly WindowMenu[], { run, roles }: MenuActions): HTMLElement {
  const bar = element("div", { className: "bar", role: "menubar" });
  const panel = element("div", { className: "panel", role: "menu", popover: "manual" });
  bar.onmousedown = panel.onmousedown = (event) => event.preventDefault();

  let open = -1;
  let chosen = -1;

  const tops = menus.map(({ label }, index) =>
    element("button", {
      role: "menuitem",
      ariaHasPopup: "menu",
      tabIndex: -1,
      textContent: label,
      onclick: () => (open === index ? close() : show(index)),
      onmouseenter: () => open >= 0 && open !== index && show(index),
    }),
  );
  bar.append(...tops, panel);

  const items = () => [...panel.querySelectorAll("button")];
  const choose = (index: number) => {
    chosen = index;
    for (const [at, item] of items().entries()) item.classList.toggle("chosen", at === index);
  };
  const act = (entry: Entry) => {
    close();
    if ("role" in entry) roles[entry.role]?.run();
    else run(entry.id);
  };

  function show(index: number): void {
    open = index;
    tops.forEach((top, at) => {
      top.ariaExpanded = String(at === index);
    });
    panel.replaceChildren(...rows(menus[index]?.entries ?? []));
    panel.showPopover();
    panel.style.left = `${tops[index]?.offsetLeft}px`;
    choose(-1);
  }

  function close(): void {
    if (open < 0) return;
    open = -1;
    for (const top of tops) top.ariaExpanded = "false";
    panel.hidePopover();
  }

  function rows(entries: readonly WindowMenuEntry[]): HTMLElement[] {
    return entries.filter(isOffered).map((entry) => {
      if (entry === "separator") return element("hr");
      const keys = "role" in entry ? roles[entry.role]?.keys : entry.accelerator;
      const row = element("button", { role: "menuitem", tabIndex: -1, onclick: () => act(entry) }, entry.label);
      row.onmouseenter = () => choose(items().indexOf(row));
      if (keys) row.append(element("kbd", { ariaHidden: "true" }, keysText(keys)));
      return row;
    });
  }

  const isOffered = (entry: WindowMenuEntry) => entry === "separator" || !("role" in entry) || entry.role in roles;

  /** While a menu is open it has all keys. */
  const steer = (event: KeyboardEvent) => {
    const count = items().length;
    const moves: Record<string, () => void> = {
      Escape: close,
      F10: close,
      Alt: close,
      ArrowDown: () => choose((chosen + 1) % count),
      ArrowUp: () => choose((Math.max(chosen, 0) + count - 1) % count),
      Home: () => choose(0),
      End: () => choose(count - 1),
      ArrowRight: () => show((open + 1) % menus.length),
      ArrowLeft: () => show((open + menus.length - 1) % menus.length),
      Enter: () => items()[chosen]?.click(),
      " ": () => items()[chosen]?.click(),
    };
    const move = moves[event.key] ?? (() => chooseByLetter(event.key));
    const wasOpen = open;
    move();
    if (open >= 0 && open !== wasOpen) choose(0);
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  const chooseByLetter = (letter: string) => {
    const begins = (item: HTMLElement) => fold(item.textContent ?? "").startsWith(fold(letter));
    const after = items().findIndex((item, at) => at > chosen && begins(item));
    const found = after >= 0 ? after : items().findIndex(begins);
    if (found >= 0) choose(found);
  };

  let altAlone = false;
  addEventListener(
    "keydown",
    (event) => {
      altAlone = event.key === "Alt" && open < 0;
      if (open >= 0) steer(event);
    },
    { capture: true },
  );
  addEventListener("keyup", (event) => {
    if (event.key !== "Alt" || !altAlone) return;
    event.preventDefault();
    show(0);
    choose(0);
  });
  addEventListener("pointerdown", (event) => open >= 0 && !event.composedPath().includes(bar) && close(), {
    capture: true,
  });
  addEventListener("blur", close);

  // Last of all listeners: what the page has handled itself is done.
  addEventListener("keydown", (event) => {
    if (event.defaultPrevented || editsText(event)) return;
    if (event.key === "F10") {
      event.preventDefault();
      show(0);
      choose(0);
      return;
    }
    const entry = menus
      .flatMap(({ entries }) => entries)
      .find(
        (entry) => entry !== "separator" && "id" in entry && entry.accelerator && pressed(entry.accelerator, event),
      );
    if (!entry || entry === "separator") return;
    event.preventDefault();
    if (!event.repeat) act(entry);
  });
  return bar;
}

/** First letters are compared without accents: "ε" finds "Έξοδος". */
const fold = (text: string) => text.normalize("NFD").replace(/\p{M}/gu, "").toLowerCase();
