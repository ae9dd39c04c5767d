import { round } from "../../geometry/vector";
import type { BimModel, Opening } from "../model";
import type { ScheduleItem } from "../schedule";

/** Header words of each column, in Greek and English. `\b` only knows Latin letters. */
const H = {
  code: /^(κωδ|code|id|κ\.?$|κουφ|type\s*code|mark|σήμ|σημ)/i,
  kind: /^(τ[ύυ]π|kind|type|είδος|ειδος|category)/i,
  width: /^(πλ[άα]τ|width|w\b|b\b|μήκος|μηκος)/i,
  height: /^(ύψ|υψ|height|h\b)/i,
  material: /^(υλικ|material|frame|πλα[ίι]σ)/i,
  description: /^(περιγρ|desc|notes|σχ[όο]λ|comment)/i,
};

/** Reads a door and window schedule: a header line, then a line for each type of opening. */
export function parseScheduleCsv(text: string): ScheduleItem[] {
  // Trimming also takes off a byte-order mark.
  const lines = text
    .split("\n")
    .map((line) => line.trim())
    .filter(Boolean);
  if (lines.length < 2) return [];
  const delimiter = delimiterOf(lines[0]);
  const [header, ...rows] = lines.map((line) => line.split(delimiter).map(unquoted));
  const columns = columnsOf(header);
  return rows.map((cells) => itemOf(cells, columns)).filter((item) => item !== null);
}

/** The one that splits the header into the most cells; of equals the first. */
const delimiterOf = (header: string): string =>
  [";", "\t", ","].reduce((best, next) => (header.split(next).length > header.split(best).length ? next : best));

const unquoted = (cell: string): string => cell.trim().replace(/^"/, "").replace(/"$/, "");

type Columns = Record<keyof typeof H, number>;

/** The column of each role; −1 for roles that the file doesn't have. */
function columnsOf(header: readonly string[]): Columns {
  const find = (role: keyof typeof H) => header.findIndex((cell) => H[role].test(cell));
  const or = (column: number, otherwise: number) => (column < 0 ? otherwise : column);
  const width = or(find("width"), header.length > 3 ? 2 : 1);
  return {
    code: or(find("code"), 0),
    kind: find("kind"),
    width,
    height: or(find("height"), width + 1),
    material: find("material"),
    description: find("description"),
  };
}

function itemOf(cells: readonly string[], columns: Columns): ScheduleItem | null {
  const cell = (role: keyof Columns) => cells[columns[role]] ?? "";
  const code = cell("code");
  const width = toNum(cell("width"));
  const height = toNum(cell("height"));
  if (!code || !(width > 0) || !(height > 0)) return null;
  const material = cell("material");
  const description = cell("description");
  return {
    code,
    kind: kindOf(columns.kind < 0 ? code : cell("kind"), width, height),
    width: round(width, 2),
    height: round(height, 2),
    ...(material && { material }),
    ...(description && { description }),
  };
}

function kindOf(words: string, width: number, height: number): ScheduleItem["kind"] {
  const text = words.toLowerCase();
  // «παράθυρο» has the «θυρ» of a door in it.
  if (/παρ[άα]θ/.test(text)) return "window";
  if (/π[όο]ρτ|door|θ[ύυ]ρ|^θ|^π\d/.test(text)) return "door";
  if (/window|^w|^π[αρ]|υαλ/.test(text)) return "window";
  return height > 1.9 && width < 1.3 ? "door" : "any";
}

/** Metres from a cell such as "2,10", "90" or "90 cm"; values above 10 are centimetres. NaN when unreadable. */
export function toNum(cell: string): number {
  const value = Number(cell.replace(",", ".").replace(/[^\d.]/g, ""));
  return value > 10 ? value / 100 : value;
}

/** Keeps 0.82 within 0.08 of 0.90. */
const ROUNDING = 1e-9;

/** The schedule's item for each opening, by opening id. Openings that fit none have no entry. */
export function matchSchedule(
  bim: BimModel,
  items: readonly ScheduleItem[],
  tolerance: { w: number; h: number } = { w: 0.08, h: 0.15 },
): Map<string, ScheduleItem> {
  const matches = new Map<string, ScheduleItem>();
  for (const opening of bim.openings) {
    let closest = Number.POSITIVE_INFINITY;
    for (const item of items) {
      if (item.kind !== "any" && item.kind !== opening.kind) continue;
      const dw = Math.abs(item.width - opening.width);
      const dh = Math.abs(item.height - opening.height);
      const distance = dw + 0.5 * dh;
      if (dw > tolerance.w + ROUNDING || dh > tolerance.h + ROUNDING || distance >= closest) continue;
      closest = distance;
      matches.set(opening.id, item);
    }
  }
  return matches;
}

/** The schedule in English, for the AI. */
export function scheduleSummary(bim: BimModel, items: readonly ScheduleItem[]): string {
  if (items.length === 0) return "";
  const matches = matchSchedule(bim, items);
  const matchedCodes = [...matches.values()].map((item) => item.code);
  const lines = items.map(({ code, kind, width, height, material, description }) => {
    const size = `${width.toFixed(2)}×${height.toFixed(2)} m`;
    const finish = (material ? `, ${material}` : "") + (description ? ` — ${description}` : "");
    const count = matchedCodes.filter((matched) => matched === code).length;
    return `${code}: ${kind === "any" ? "opening" : kind} ${size}${finish} (${count} matched)`;
  });
  const total = bim.openings.length;
  return [
    "OPENING SCHEDULE (designer's door/window list — use the exact materials/finishes in prompts and exports):",
    ...lines,
    `Unmatched openings: ${total - matches.size}/${total}.`,
  ].join("\n");
}

/** "Π1 · Ξύλο"; empty for an opening that fits no item. */
export function openingLabel(opening: Opening, matches: ReadonlyMap<string, ScheduleItem>): string {
  const item = matches.get(opening.id);
  if (!item) return "";
  return item.material ? `${item.code} · ${item.material}` : item.code;
}
