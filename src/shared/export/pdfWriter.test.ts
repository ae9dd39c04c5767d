/*
 * Checks the PDF writer from outside: its bytes are read back as text and its table of objects,
 * stream lengths and image placement are compared with what the format asks for. Where qpdf and
 * pdfinfo are installed, they read the result as well.
 */
import { execFileSync, spawnSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createCanvas } from "@napi-rs/canvas";
import { expect, it } from "vitest";
import { buildPdf, type PdfPage, pdfText } from "./pdfWriter";

function pageOf(width: number, height: number): PdfPage {
  return { width, height, jpeg: createCanvas(width, height).toBuffer("image/jpeg") };
}

const presentation = () => buildPdf([pageOf(1754, 1240), pageOf(300, 300)], { title: "Κατοικία — παρουσίαση" });
/**
 * Latin-1 makes one character of each byte, so places in the string are the byte offsets that the
 * PDF speaks of.
 */
const textOf = (bytes: Uint8Array) => Buffer.from(bytes).toString("latin1");

it("points at each of its objects and tells the length of each stream", () => {
  const text = textOf(presentation());
  // The number after "startxref" is where the table begins; a wrong one makes the next match fail.
  const table = text.slice(Number(/startxref\n(\d+)/.exec(text)?.[1]));
  expect(table).toMatch(/^xref\n0 10\n0000000000 65535 f \n(\d{10} 00000 n \n){9}trailer\n<< \/Size 10 /);
  const offsets = [...table.matchAll(/^(\d{10}) 00000 n $/gm)].map(([, offset]) => Number(offset));
  expect(offsets.map((offset) => text.slice(offset, offset + 7))).toEqual(offsets.map((_, i) => `${i + 1} 0 obj`));
  for (const offset of offsets.slice(3)) {
    // The match ends where a stream's data begins. Objects without a stream have no length and are
    // passed over.
    const [whole, length] = /^.*\n(?:<<.*\/Length (\d+) >>\nstream\n)?/.exec(text.slice(offset)) ?? [];
    if (length) expect(text.slice(offset + whole!.length + Number(length)).slice(0, 11)).toBe("\nendstream\n");
  }
  // Keeps the loop above from succeeding because it found no streams.
  expect(text.match(/\/Length/g)).toHaveLength(4);
});

it("fills the page and keeps a square in its middle", () => {
  const places = [...textOf(presentation()).matchAll(/^q (.*) cm/gm)].map(([, place]) => place.split(" ").map(Number));
  // The six numbers are width, two zeros, height, then x and y. 1754 × 1240 pixels at a width of
  // 841.89 points are about 595.2 high, hence the rough comparison.
  expect(places[0]).toEqual([841.89, 0, 0, expect.closeTo(595.28, 0), 0, expect.closeTo(0, 0)]);
  // The square is as high as the page, and (841.89 - 595.28) / 2 = 123.31 remains on each side.
  expect(places[1]).toEqual([595.28, 0, 0, 595.28, 123.31, 0]);
});

// Plain ASCII is put in parentheses with its special characters escaped. Other text, and a line
// break too, becomes UTF-16 in hexadecimal behind the mark FEFF; the house takes two units.
it.each([
  ["a (b) \\", "(a \\(b\\) \\\\)"],
  ["", "()"],
  ["Α1", "<FEFF03910031>"],
  ["🏠", "<FEFFD83CDFE0>"],
  ["a\n", "<FEFF0061000A>"],
])("writes the text %j as %s", (text, written) => expect(pdfText(text)).toBe(written));

/**
 * A program that can't be started is reported in "error" and not thrown.
 */
const isInstalled = (program: string) => !spawnSync(program, ["--version"]).error;

it.skipIf(!isInstalled("qpdf") || !isInstalled("pdfinfo"))(
  "pleases other readers, also without a page (skipped without qpdf and pdfinfo)",
  () => {
    const folder = mkdtempSync(join(tmpdir(), "tirva-"));
    const path = join(folder, "a.pdf");
    for (const bytes of [presentation(), buildPdf([])]) {
      writeFileSync(path, bytes);
      expect(execFileSync("qpdf", ["--check", path], { encoding: "utf8" })).toContain("No syntax or stream encoding");
    }
    writeFileSync(path, presentation());
    const information = execFileSync("pdfinfo", [path], { encoding: "utf8" });
    expect(information).toMatch(/Title: +Κατοικία — παρουσίαση\n.*Pages: +2\n.*A4/s);
    rmSync(folder, { recursive: true });
  },
);
