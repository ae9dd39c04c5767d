import type { Space } from "../../../../shared/bim/model";
import { polygonCentroid, type Ring } from "../../../../shared/geometry/polygon";
import type { Point } from "../../../../shared/geometry/vector";
import { greekNumber } from "../../../../shared/text/greekNumber";
import { type FindPlace, FreeSpace } from "./freeSpace";
import { COLORS, type Page, setFont, write } from "./pageFrame";

/** Pixels, at 150 an inch; nobody reads smaller letters on paper. */
const SIZES = [18, 16, 14, 12];
const MOST_LINES = 3;
/** From line to line, as a share of the letters' size. */
const STEP = 1.25;
/** Free on every side of a label. */
const PAD = 4;

interface Label {
  lines: readonly string[];
  size: number;
  width: number;
  height: number;
}

/**
 * Names and areas of rooms on paper, where nobody can come nearer: each in such lines and letters that it fits into its
 * room, if need be upright. The smallest rooms have a number, which is explained beside the plan. `rings`: the rooms in
 * the pixels of the plan.
 */
export function printRoomLabels(page: Page, plan: ImageData, rooms: readonly Space[], rings: readonly Ring[]): void {
  const order = rooms.map((_, i) => i).sort((a, b) => rooms[b].area - rooms[a].area);
  const free = new FreeSpace(
    plan,
    order.map((i) => rings[i]),
  );
  const small: { room: Space; find: FindPlace; middle: Point }[] = [];
  for (const [k, i] of order.entries()) {
    const [room, middle] = [rooms[i], polygonCentroid(rings[i])];
    const labels = labelsOf(page, room);
    if (writeInside(page, labels, free.within(k + 1), middle)) continue;
    const find = free.within(k + 1, true);
    if (!writeInside(page, labels, find, middle)) small.push({ room, find, middle });
  }
  // From the top of the plan down, as one looks for them.
  small.sort((a, b) => a.middle[1] - b.middle[1]);
  for (const [i, { find, middle }] of small.entries()) {
    const number = measured(page, [`${i + 1}`], SIZES[2]);
    writeLabel(page, number, find(number.width, number.height, middle) ?? middle);
  }
  const texts = small.map(({ room }, i) => `${i + 1}  ${room.name} · ${areaOf(room)}`);
  if (texts.length > 0) writeKey(page, free.within(0), texts, [plan.width, 0]);
}

const areaOf = ({ area }: Space): string => `${greekNumber(area, 1)} m²`;

/** The ways to write a room's name and area, the best first. */
function labelsOf(page: Page, room: Space): Label[] {
  const area = areaOf(room);
  const texts = [[room.name, area], [`${room.name} · ${area}`]];
  // A number stays with its word.
  const words = room.name.split(/\s+(?!\S{1,2}(?:\s|$))/);
  for (let lines = 2; lines <= Math.min(MOST_LINES, words.length); lines++)
    texts.push([...inLines(words, lines), area]);
  return SIZES.flatMap((size) => texts.map((lines) => measured(page, lines, size)));
}

/** Lines of about the same length. */
function inLines(words: readonly string[], count: number): string[] {
  const length = words.join(" ").length / count;
  const lines: string[] = [];
  for (const word of words) {
    const last = lines.at(-1);
    const isFull = last === undefined || (lines.length < count && last.length + word.length / 2 >= length);
    if (isFull) lines.push(word);
    else lines[lines.length - 1] = `${last} ${word}`;
  }
  return lines;
}

function measured(page: Page, lines: readonly string[], size: number): Label {
  setFont(page, { size });
  const width = Math.max(...lines.map((line) => page.measureText(line).width));
  return { lines, size, width: width + 2 * PAD, height: lines.length * STEP * size + PAD };
}

function writeInside(page: Page, labels: readonly Label[], find: FindPlace, middle: Point): boolean {
  for (const isUpright of [false, true]) {
    for (const label of labels) {
      const { width, height } = label;
      const place = isUpright ? find(height, width, middle) : find(width, height, middle);
      if (!place) continue;
      writeLabel(page, label, place, isUpright);
      return true;
    }
  }
  return false;
}

function writeLabel(page: Page, { lines, size }: Label, [x, y]: Point, isUpright = false): void {
  page.save();
  page.translate(x, y);
  if (isUpright) page.rotate(-Math.PI / 2);
  for (const [i, line] of lines.entries()) {
    const below = (i - lines.length / 2 + 0.5) * STEP * size + 0.35 * size;
    write(page, line, 0, below, { size, align: "center" });
  }
  page.restore();
}

/** What the numbers mean, in as many columns as there is place for, as near to a corner as it goes. */
function writeKey(page: Page, find: FindPlace, lines: readonly string[], corner: Point): void {
  const size = SIZES[2];
  const step = STEP * size;
  const { width } = measured(page, lines, size);
  for (let columns = 1; columns <= lines.length; columns++) {
    const rows = Math.ceil(lines.length / columns);
    const place = find(columns * width + 4 * PAD, rows * step + 4 * PAD, corner);
    if (!place) continue;
    const [x, y] = [place[0] - (columns * width) / 2, place[1] - (rows * step) / 2 + size];
    for (const [i, line] of lines.entries()) {
      write(page, line, x + Math.floor(i / rows) * width + PAD, y + (i % rows) * step, { size, color: COLORS.muted });
    }
    return;
  }
}
