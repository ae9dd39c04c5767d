import { expect, it } from "vitest";
import { decodeDxfText } from "./textCodes";

it.each([
  ["%%c50 %%D%%p%%%", "Ø50 °±%"],
  ["%%uΚΟΥΖΙΝΑ%%U", "ΚΟΥΖΙΝΑ"],
  ["%%  PLAN, 50%% OF IT", "PLAN, 50%% OF IT"],
  ["x^ 2^J^Iy^M", "x^2\n y"],
  [String.raw`\U+03A9\M+1A4C2 {\P}`, String.raw`Ω {\P}`],
])("decodes the text %s", (raw, text) => {
  expect(decodeDxfText(raw)).toBe(text);
});

it.each([
  [String.raw`{\fArial|b0|i0;ROOM}\PKITCHEN`, "ROOM\nKITCHEN"],
  [String.raw`\A1;6'-10{\H0.750000x;\S1/2;}"`, `6'-101/2"`],
  [String.raw`\S1^2; \S1#4;`, "1/2 1/4"],
  [String.raw`\pxqc;\LΤΙΤΛΟΣ\l\~A`, "ΤΙΤΛΟΣ A"],
  [String.raw`C:\\Plans \{1\}`, String.raw`C:\Plans {1}`],
  [String.raw`\pno end\P; of it`, `${String.raw`\pno end`}\n; of it`],
  [String.raw`{\C1;%%c}\U+03A9`, "ØΩ"],
])("decodes the paragraphs %s", (raw, text) => {
  expect(decodeDxfText(raw, true)).toBe(text);
});
