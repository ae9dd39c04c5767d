const isMac = /mac/i.test(navigator.platform);

type Keys = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "metaKey" | "shiftKey" | "altKey">;

/** Whether these keys are the ones of an accelerator such as "CmdOrCtrl+Shift+O". */
export function pressed(accelerator: string, event: Keys): boolean {
  const parts = accelerator.split("+");
  const key = parts.pop() ?? "";
  const command = parts.includes("CmdOrCtrl") || parts.includes("Cmd");
  return (
    (isMac ? event.metaKey : event.ctrlKey) === command &&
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
    ? accelerator.replace("CmdOrCtrl", "⌘").replace("Cmd", "⌘").replace("Shift", "⇧").replaceAll("+", "")
    : accelerator.replace("CmdOrCtrl", "Ctrl");
}

/** Keys that edit the text under the cursor belong to its field, not to the menu. */
export function editsText(event: KeyboardEvent): boolean {
  const [target] = event.composedPath();
  const isField =
    target instanceof HTMLTextAreaElement ||
    (target instanceof HTMLInputElement && !["checkbox", "radio", "button", "range", "color"].includes(target.type)) ||
    (target instanceof HTMLElement && target.isContentEditable);
  return isField && ["z", "y"].includes(letterOf(event));
}
