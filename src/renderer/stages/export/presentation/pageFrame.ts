// The sheet that every page of a presentation is drawn on: A4 on its side at 150 pixels an inch.

import { greekNumber } from "../../../../shared/text/greekNumber";

export const PAGE = { width: 1754, height: 1240, margin: 70 };
/** Where the margin at the right begins. */
export const RIGHT = PAGE.width - PAGE.margin;

export const COLORS = {
  paper: "#ffffff",
  ink: "#1b1e24",
  muted: "#6b7280",
  accent: "#c9842a",
  rule: "#e5e7eb",
};

export type Page = CanvasRenderingContext2D;

export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

export function newPage(): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = PAGE.width;
  canvas.height = PAGE.height;
  clear(canvas.getContext("2d")!);
  return canvas;
}

/** A page as large as three megabytes of pixels serves the whole presentation. */
export function clear(page: Page): void {
  page.fillStyle = COLORS.paper;
  page.fillRect(0, 0, PAGE.width, PAGE.height);
}

interface Writing {
  /** Pixels. */
  size: number;
  color?: string;
  bold?: boolean;
  align?: CanvasTextAlign;
  /** A longer text ends in "…". */
  maxWidth?: number;
}

export function write(page: Page, text: string, x: number, y: number, writing: Writing): void {
  setFont(page, writing);
  page.fillStyle = writing.color ?? COLORS.ink;
  page.textAlign = writing.align ?? "left";
  page.fillText(shortened(page, text, writing.maxWidth), x, y);
}

function shortened(page: Page, text: string, maxWidth = Number.POSITIVE_INFINITY): string {
  const fits = (line: string) => page.measureText(line).width <= maxWidth;
  if (fits(text)) return text;
  const letters = [...text];
  while (letters.length > 0 && !fits(`${letters.join("").trimEnd()}…`)) letters.pop();
  return `${letters.join("").trimEnd()}…`;
}

export function setFont(page: Page, { size, bold }: Pick<Writing, "size" | "bold">): void {
  page.font = `${bold ? "600 " : ""}${size}px system-ui, sans-serif`;
}

/** What the page says of itself, with the project and the office at its foot. */
export function header(
  page: Page,
  title: string,
  subtitle: string,
  { officeName }: { officeName?: string },
  pageNo: number,
  total: number,
  projectName: string,
): void {
  const { margin } = PAGE;
  page.fillStyle = COLORS.accent;
  page.fillRect(margin, 58, 6, 54);
  write(page, title, 92, 100, { size: 40, bold: true, maxWidth: RIGHT - 92 });
  if (subtitle) write(page, subtitle, 94, 134, { size: 22, color: COLORS.muted, maxWidth: RIGHT - 94 });
  rule(page, margin, 1170, 2);
  const small = { size: 18, color: COLORS.muted };
  const footer = [projectName, officeName].filter(Boolean).join(" · ");
  write(page, footer, margin, 1200, { ...small, maxWidth: RIGHT - margin - 160 });
  write(page, `${pageNo} / ${total}`, RIGHT, 1200, { ...small, align: "right" });
}

/** From x to the right margin. */
export function rule(page: Page, x: number, y: number, width = 1, right = RIGHT): void {
  page.fillStyle = COLORS.rule;
  page.fillRect(x, y - width / 2, right - x, width);
}

/** The whole image in the middle of a box; answers what it covers. */
export function drawContain(page: Page, image: HTMLImageElement, x: number, y: number, w: number, h: number): Box {
  const { naturalWidth: width, naturalHeight: height } = image;
  const scale = Math.min(w / width, h / height);
  const box = { x: x + (w - width * scale) / 2, y: y + (h - height * scale) / 2, w: width * scale, h: height * scale };
  page.drawImage(image, box.x, box.y, box.w, box.h);
  return box;
}

export async function loadImage(url: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = url;
  try {
    await image.decode();
  } catch {
    throw new Error("Αποτυχία φόρτωσης εικόνας");
  }
  return image;
}

/** A picture that can't be read is left out; the others are let go as soon as they are drawn. */
export async function withImage(url: string, draw: (image: HTMLImageElement) => void): Promise<void> {
  const image = await loadImage(url).catch(() => null);
  if (!image) return;
  draw(image);
  image.src = "";
}

/**
 * Lines no wider than that in the page's font. A longer word begins its own line, and is broken after its signs; a unit
 * stays with its number.
 */
export function wrapText(page: Page, text: string, maxWidth: number): string[] {
  const fits = (line: string) => page.measureText(line).width <= maxWidth;
  const lines: string[] = [];
  let line = "";
  for (const word of text.split(/\s+(?!m[²³])/).filter(Boolean)) {
    const longer = line ? `${line} ${word}` : word;
    if (fits(longer)) {
      line = longer;
      continue;
    }
    if (line) lines.push(line);
    const pieces = fits(word) ? [word] : broken(word, fits);
    line = pieces.pop()!;
    lines.push(...pieces);
  }
  return line ? [...lines, line] : lines;
}

/** After the last "_", "-", "." or "/" that fits, else within the word. */
function broken(word: string, fits: (line: string) => boolean): string[] {
  const letters = [...word];
  const lines: string[] = [];
  let start = 0;
  while (start < letters.length) {
    let end = letters.length;
    while (end > start + 1 && !fits(letters.slice(start, end).join(""))) end--;
    if (end < letters.length) {
      const sign = letters.slice(start, end).findLastIndex((letter) => /[-_./]/.test(letter));
      if (sign > 0) end = start + sign + 1;
    }
    lines.push(letters.slice(start, end).join(""));
    start = end;
  }
  return lines;
}

/** A text that goes on ends in "…". */
export const firstLines = (lines: readonly string[], most: number): readonly string[] =>
  lines.length > most ? [...lines.slice(0, most - 1), `${lines[most - 1]}…`] : lines;

/** Answers where the next line goes. */
export function writeLines(
  page: Page,
  lines: readonly string[],
  x: number,
  y: number,
  step: number,
  writing: Writing,
): number {
  for (const [i, line] of lines.entries()) write(page, line, x, y + i * step, writing);
  return y + lines.length * step;
}

/** One page in the plan of a presentation. */
export interface PlannedPage {
  /** Told while the presentation is made. */
  name: string;
  /** The cover has neither title block nor number. */
  title?: string;
  subtitle?: string;
  draw(page: Page): void | Promise<void>;
}

/** "+3,00", "−2,80". */
export const level = (height: number): string => `${height < 0 ? "−" : "+"}${greekNumber(Math.abs(height), 2)}`;

export const dateOf = (time: string | Date): string =>
  new Date(time).toLocaleDateString("el-GR", { day: "numeric", month: "numeric", year: "numeric" });
