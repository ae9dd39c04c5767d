const isMac = /mac/i.test(navigator.platform);

type Keys = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "metaKey" | "shiftKey" | "altKey">;

const hasCommand = (event: Keys) => (isMac ? event.metaKey : event.ctrlKey);

/** Whether these keys are the ones of an accelerator such as "CmdOrCtrl+Shift+O". */
export function pressed(accelerator: string, event: Keys): boolean {
  const parts = accelerator.split("+");
  const key = parts.pop() ?? "";
  return (
    hasCommand(event) === (parts.includes("CmdOrCtrl") || parts.includes("Cmd")) &&
    (isMac ? event.ctrlKey : event.metaKey) === false &&
    event.shiftKey === parts.includes("Shift") &&
    event.altKey === parts.includes("Alt") &&
    letterOf(event) === key.toLowerCase()
  );
}

/** On a Greek keyboard the O key writes "ο", and the shortcut is still the same key. */
function letterOf({ key, code }: Keys): string {
  return /^[!-~]$/.test(key) || !code.startsWith("Key") ? key.toLowerCase() : code.slice("Key".length).toLowerCase();
}

/** As the menu shows it. */
export function keysText(accelerator: string): string {
  return isMac
    ? accelerator
        .replace("CmdOrCtrl", "⌘")
        .replace("Cmd", "⌘")
        .replace("Shift", "⇧")
        .replace(/\+(?=.)/g, "")
    : accelerator.replace("CmdOrCtrl", "Ctrl");
}

/**
 * Runs what stands behind the keys, after the page has had them. Undo within a text stays with its field. What is
 * left of the browser's own shortcuts would print, open tabs or leave: an application has none of them.
 */
export function listenForKeys(actions: readonly { keys?: string; run?: () => void }[], isBlocked: () => boolean): void {
  addEventListener("keydown", (event) => {
    if (event.defaultPrevented || (isInText(event) && hasCommand(event) && "zy".includes(letterOf(event)))) return;
    const action = actions.find(({ keys }) => keys && pressed(keys, event));
    if (!action && !isOfBrowser(event)) return;
    event.preventDefault();
    if (!event.repeat && !isBlocked()) action?.run?.();
  });
}

const isOfBrowser = (event: Keys) =>
  event.key === "F5" ||
  (hasCommand(event) && !event.altKey && /^[a-z]$/.test(letterOf(event)) && !KEPT.includes(letterOf(event)));

/** Editing, the developer tools, and on macOS hiding and ending the program. */
const KEPT = isMac ? "acvxzyihmq" : "acvxzyi";

function isInText(event: KeyboardEvent): boolean {
  const [target] = event.composedPath();
  if (target instanceof HTMLInputElement) return !["checkbox", "radio", "button", "range"].includes(target.type);
  return target instanceof HTMLTextAreaElement || (target instanceof HTMLElement && target.isContentEditable);
}
