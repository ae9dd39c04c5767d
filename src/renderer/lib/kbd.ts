const MAC: readonly (readonly [string, string])[] = [
  ["Ctrl+H", "⇧⌘H"],
  ["Ctrl+Z/Y", "⌘Z / ⇧⌘Z"],
  ["Ctrl+Y", "⇧⌘Z"],
  ["Ctrl+Shift+", "⇧⌘"],
  ["Ctrl+", "⌘"],
];

export const onMac = (): boolean => /mac/i.test(navigator.platform || navigator.userAgent);

/** Shortcuts inside a text, as this machine's keyboard has them. */
export const kbd = (text: string, mac = onMac()): string =>
  mac ? MAC.reduce((result, [other, own]) => result.replaceAll(other, own), text) : text;
