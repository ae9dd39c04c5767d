import { describe, expect, it } from "vitest";
import { decodeCodePage, decodeDxfBuffer, decodeTextBuffer } from "./decode";
import { safeFileName } from "./safeFileName";

/** As an older CAD program on a Greek machine writes it. */
const greek = (text: string) =>
  Uint8Array.from(text, (c) => (c >= "Ά" && c <= "ώ" ? c.charCodeAt(0) - 0x2d0 : c.charCodeAt(0)));
const header = (codePage: string) => `0\r\nSECTION\r\n9\r\n$DWGCODEPAGE\r\n  3\r\n${codePage}\r\n`;

describe("decodeDxfBuffer", () => {
  const layers = "ΤΟΙΧΟΣ ΚΟΥΦΩΜΑΤΑ ΈΠΙΠΛΑ ΔΙΑΣΤΑΣΕΙΣ";
  it.each([
    ["UTF-8 with a byte-order mark", new TextEncoder().encode(`\ufeffΤΟΙΧΟΣ`), "ΤΟΙΧΟΣ"],
    [
      "UTF-8 in which one text ends within a letter",
      new TextEncoder().encode(`${header("ANSI_1253")}ΤΟΙΧΟΣ ΚΟΥΦΩΜΑΤΑ`).subarray(0, -1),
      `${header("ANSI_1253")}ΤΟΙΧΟΣ ΚΟΥΦΩΜΑΤ\ufffd`,
    ],
    ["Greek letters without a declared code page", greek(layers), layers],
    ["a few accents without one", Uint8Array.of(0x80, 0x43, 0xe9), "€Cé"],
    ["the declared code page, in any case", greek(`${header("ansi_1253")}ΩΧ`), `${header("ansi_1253")}ΩΧ`],
    ["an unknown code page", greek(`${header("dos850")}é`), `${header("dos850")}é`],
  ])("reads %s", (_, bytes, text) => expect(decodeDxfBuffer(bytes)).toBe(text));
});

it("reads other texts as UTF-8, else as Greek", () => {
  expect(decodeTextBuffer(new TextEncoder().encode("\ufeffΣημείωση"))).toBe("Σημείωση");
  expect(decodeTextBuffer(greek("Σημείωση"))).toBe("Σημείωση");
});

it.each([
  ["ANSI_1251", [0xcf, 0xeb, 0xe0, 0xed], "План"],
  ["ANSI_1252", [0x93, 0x41, 0x94, 0x99, 0xfc], "“A”™ü"],
  ["ANSI_932", [0x95, 0xc7], "壁"],
  ["ANSI_936", [0xc7, 0xbd], "墙"],
  ["ANSI_949", [0xba, 0xae], "벽"],
])("knows the code page %s", (codePage, bytes, text) =>
  expect(decodeCodePage(Uint8Array.from(bytes), codePage)).toBe(text),
);

it.each([
  ["Α/Β: τελικό?.ifc", "Α_Β_ τελικό_.ifc"],
  ['..\\a*"<b>|\n', ".._a___b___"],
  ["Κατοικία 2.1 (νέα)", "Κατοικία 2.1 (νέα)"],
  ["", "ergo"],
])("names a file after %j", (name, file) => expect(safeFileName(name)).toBe(file));
