import { expect, it } from "vitest";
import { kbd } from "./kbd";

it("names the shortcuts of the machine", () => {
  const text = "Αναίρεση (Ctrl+Z/Y), Ctrl+Y, Ctrl+H, Ctrl+Shift+O, Ctrl+S";
  expect(kbd(text, false)).toBe(text);
  expect(kbd(text, true)).toBe("Αναίρεση (⌘Z / ⇧⌘Z), ⇧⌘Z, ⇧⌘H, ⇧⌘O, ⌘S");
});
