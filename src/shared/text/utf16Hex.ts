/** Four digits for each UTF-16 unit; a character beyond U+FFFF has two of them. */
export const utf16Hex = (text: string): string =>
  text.replace(/./gs, (unit) => unit.charCodeAt(0).toString(16).toUpperCase().padStart(4, "0"));
