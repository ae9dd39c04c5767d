import { withoutAccents } from "../../shared/text/withoutAccents";
import { element } from "./element";
import { keysText } from "./keys";

export interface MenuItem {
  label: string;
  keys?: string;
  /** Absent: only the keys do it, and the menu tells them. */
  run?: () => void;
}

export interface OpenMenu {
  label: string;
  items: readonly (MenuItem | "separator")[];
}

/**
 * The application's menu bar. It never takes the keyboard focus, as a desktop's own menu doesn't: cut and paste then
 * still find the field that the user was in, and no half-typed number is finished by a look into the menu.
 */
export function menuBar(menus: readonly OpenMenu[], isBlocked: () => boolean): HTMLElement {
  const panel = element("div", { className: "panel", role: "menu", popover: "manual" });
  const tops = menus.map(({ label }, index) =>
    element(
      "button",
      {
        role: "menuitem",
        ariaHasPopup: "menu",
        tabIndex: -1,
        onclick: () => (open === index ? close() : show(index)),
        onmouseenter: () => open >= 0 && open !== index && show(index),
      },
      label,
    ),
  );
  const bar = element("div", { className: "bar", role: "menubar" }, ...tops, panel);
  bar.onmousedown = (event) => event.preventDefault();

  /** The open menu and the chosen row in it; -1 for none. */
  let open = -1;
  let chosen = -1;
  const rows = () => [...panel.querySelectorAll<HTMLButtonElement>("button:enabled")];
  const choose = (index: number) => {
    chosen = index;
    for (const [at, row] of rows().entries()) row.classList.toggle("chosen", at === index);
  };

  function show(index: number): void {
    open = index;
    markOpen();
    panel.replaceChildren(...(menus[index]?.items ?? []).map(rowOf));
    panel.showPopover();
    panel.style.left = `${tops[index]?.offsetLeft}px`;
    choose(-1);
  }

  function close(): void {
    if (open < 0) return;
    open = -1;
    markOpen();
    panel.hidePopover();
  }

  const markOpen = () => {
    for (const [at, top] of tops.entries()) top.ariaExpanded = String(at === open);
  };

  function rowOf(item: MenuItem | "separator"): HTMLElement {
    if (item === "separator") return element("hr");
    const { label, keys, run } = item;
    const row = element("button", { role: "menuitem", tabIndex: -1, disabled: !run }, label);
    if (keys) row.append(element("kbd", { ariaHidden: "true" }, keysText(keys)));
    row.onmouseenter = () => choose(rows().indexOf(row));
    row.onclick = () => {
      close();
      run?.();
    };
    return row;
  }

  /** While a menu is open it has all keys. */
  function steer(key: string): void {
    const count = rows().length;
    const turn = (steps: number) => {
      show((open + steps + menus.length) % menus.length);
      choose(0);
    };
    const moves: Record<string, () => void> = {
      Escape: close,
      F10: close,
      Alt: close,
      ArrowDown: () => choose((chosen + 1) % count),
      ArrowUp: () => choose((Math.max(chosen, 0) + count - 1) % count),
      Home: () => choose(0),
      End: () => choose(count - 1),
      ArrowRight: () => turn(1),
      ArrowLeft: () => turn(-1),
      Enter: () => rows()[chosen]?.click(),
      " ": () => rows()[chosen]?.click(),
    };
    const move = moves[key] ?? (() => chooseByLetter(key));
    move();
  }

  function chooseByLetter(letter: string): void {
    const begins = rows().map((row) => fold(row.textContent ?? "").startsWith(fold(letter)));
    const next = begins.indexOf(true, chosen + 1);
    const found = next >= 0 ? next : begins.indexOf(true);
    if (found >= 0) choose(found);
  }

  let isAltAlone = false;
  const capture = { capture: true };
  addEventListener(
    "keydown",
    (event) => {
      isAltAlone = event.key === "Alt" && open < 0;
      if (open < 0 && event.key !== "F10") return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (open >= 0) steer(event.key);
      else steerFromTop();
    },
    capture,
  );
  addEventListener("keyup", (event) => {
    if (event.key === "Alt" && isAltAlone) steerFromTop();
  });
  const steerFromTop = () => {
    if (isBlocked()) return;
    show(0);
    choose(0);
  };
  addEventListener("pointerdown", (event) => event.composedPath().includes(bar) || close(), capture);
  addEventListener("blur", close);
  return bar;
}

/** First letters are compared without accents: "ε" finds "Έξοδος". */
const fold = (text: string) => withoutAccents(text).toLowerCase();
