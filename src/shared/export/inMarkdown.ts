import { oneLine } from "../text/oneLine";

/** Names come from drawings: one with a "|" would end its cell, and one like "![](…)" would load a picture of the web. */
export const inMarkdown = (text: string): string => oneLine(text).replace(/[\\`|<[\]]/g, "\\$&");
