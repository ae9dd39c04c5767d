import { create } from "zustand";
import type { FolderFile } from "../../shared/channels/folder";
import { type DrawingUnit, UNIT_TO_METERS } from "../../shared/dxf/units";
import { type BBox, bboxOverlap, bboxSize } from "../../shared/geometry/box";
import { round } from "../../shared/geometry/vector";
import { type SheetFile, wholeSheet } from "../../shared/project/readSheets";
import { DEFAULT_USE } from "../../shared/reading/sheets/sheetWords";
import { heuristicStudy } from "../../shared/reading/study/heuristicStudy";
import type { FolderItem, FolderSheet, FolderStudy } from "../../shared/reading/study/records";
import { settle } from "../../shared/reading/study/settle";
import { whenOpened } from "../store/whenOpened";
import { type FileItems, itemOfDocument, itemsOfDrawing } from "./fileItems";

/** What the user has chosen to read for the open project, and what was found in it. It isn't stored with it. */
export interface FolderImportState {
  status: "idle" | "reading" | "ready" | "studying";
  /** What it is doing, for the user. */
  progress: string;
  root: string;
  files: FolderFile[];
  /** Files that the application has no use for. */
  skipped: number;
  /** Files that were too many to be read with the others. */
  unread: number;
  items: FolderItem[];
  /** By place of the file: false keeps its drawing whole. */
  split: Readonly<Record<number, boolean>>;
  fileNotes: Readonly<Record<number, string[]>>;
  study: FolderStudy | null;
  /** The place of the 3D model that would serve as the building. */
  baseModel: number | null;
  /** The user's own instructions. */
  hints: string;
  error: string | null;
}

export const NOTHING: FolderImportState = {
  status: "idle",
  progress: "",
  root: "",
  files: [],
  skipped: 0,
  unread: 0,
  items: [],
  split: {},
  fileNotes: {},
  study: null,
  baseModel: null,
  hints: "",
  error: null,
};

export const useFolder = create<FolderImportState>()(() => NOTHING);

/** One reading with its drawings, by the place of their file: they are too large for the store. */
export class FolderReading {
  readonly parsed = new Map<number, SheetFile>();
  /** What has taken the place of a file's own split. */
  readonly mapped = new Map<number, FileItems>();
  private readonly ending = new AbortController();

  /** A newer reading ends this one, and so may the user. */
  readonly signal = this.ending.signal;

  get isWanted(): boolean {
    return !this.signal.aborted;
  }

  end(): void {
    this.ending.abort();
  }
}

let reading = new FolderReading();

export const currentReading = (): FolderReading => reading;

/** Nothing of the reading before it remains. */
export function beginReading(progress: string): FolderReading {
  cancelReading();
  useFolder.setState({ status: "reading", progress });
  return reading;
}

export function cancelReading(): void {
  reading.end();
  reading = new FolderReading();
  useFolder.setState(NOTHING, true);
}

whenOpened(cancelReading);

/** Every sheet of the reading anew. What the user has decided on those in `keep` stays. */
export function rebuild(
  files: readonly FolderFile[],
  split: FolderImportState["split"],
  keep: readonly FolderItem[],
): Pick<FolderImportState, "items" | "fileNotes"> {
  const { parsed, mapped } = reading;
  let count = 0;
  const nextId = () => `s${++count}`;
  const items: FolderItem[] = [];
  const fileNotes: Record<number, string[]> = {};
  files.forEach((file, fileIndex) => {
    const read = parsed.get(fileIndex);
    const found = read
      ? (mapped.get(fileIndex) ?? itemsOfFile(fileIndex, file, split[fileIndex] !== false, nextId))
      : { items: documentItems(fileIndex, file, items), notes: [] };
    items.push(...found.items);
    const notes = [...(file.note ? [file.note] : []), ...found.notes];
    if (notes.length > 0) fileNotes[fileIndex] = notes;
  });
  return { items: settle(withDecisions(items, keep)), fileNotes };
}

/** What the file itself shows, all in one where it isn't to be split. */
export function itemsOfFile(fileIndex: number, file: FolderFile, split: boolean, nextId: () => string): FileItems {
  const read = reading.parsed.get(fileIndex);
  if (!read) return { items: [], notes: [] };
  const sheets = split ? read.sheets : [wholeSheet(read.dxf)];
  const items = itemsOfDrawing(fileIndex, read.dxf, sheets, ({ fileName }) => ({
    id: nextId(),
    file: sheets.length > 1 ? fileName : file.rel,
  }));
  return { items, notes: split ? read.notes : [] };
}

function documentItems(fileIndex: number, file: FolderFile, others: readonly FolderItem[]): FolderItem[] {
  const item = itemOfDocument(fileIndex, file, (id) => others.some(({ sheet }) => sheet.id === id));
  return item ? [item] : [];
}

function withDecisions(items: readonly FolderItem[], keep: readonly FolderItem[]): FolderItem[] {
  const rebuilt = [...items];
  // Copies of one drawing look the same: each decision has an item of its own.
  const free = new Set(items);
  for (const decided of keep) {
    if (decided.sheet.source === "heuristic") continue;
    const same = [...free].find((item) => isSameDrawing(item, decided));
    if (!same) continue;
    free.delete(same);
    const { id, file, sizeM, entities } = same.sheet;
    rebuilt[items.indexOf(same)] = { ...same, sheet: { ...decided.sheet, id, file, sizeM, entities } };
  }
  return rebuilt;
}

/** A drawing is known by its file and its place there: its title is whatever the last reading made of it. */
function isSameDrawing(a: FolderItem, b: FolderItem): boolean {
  if (a.fileIndex !== b.fileIndex || a.sheet.origin !== b.sheet.origin) return false;
  const [box, other] = [a.dxf?.bbox, b.dxf?.bbox];
  if (!box || !other) return a.sheet.title === b.sheet.title && a.sheet.page === b.sheet.page;
  const shared = bboxOverlap(box, other);
  return !!shared && areaOf(shared) > Math.max(areaOf(box), areaOf(other)) / 2;
}

function areaOf(box: BBox): number {
  const [width, height] = bboxSize(box);
  return width * height;
}

/** A word on one sheet, by default the user's; the others are settled round it. */
export function setSheet(
  id: string,
  patch: Partial<Pick<FolderSheet, "title" | "isNamed" | "kind" | "storey" | "use">>,
  source: FolderSheet["source"] = "user",
): void {
  const { items: old, files, study } = useFolder.getState();
  const items = settle(
    old.map((item) => (item.sheet.id === id ? { ...item, sheet: changed(item.sheet, { ...patch, source }) } : item)),
  );
  useFolder.setState({
    items,
    study:
      study?.source === "claude" ? { ...study, sheets: items.map(({ sheet }) => sheet) } : heuristicStudy(items, files),
  });
}

/**
 * The user's word on the size of a drawing, and of all that its file shows at the same scale: what was read of them in
 * another unit goes.
 */
export function setUnit(id: string, unit: DrawingUnit): void {
  const toMeters = UNIT_TO_METERS[unit];
  const old = useFolder.getState().items;
  const meant = old.find(({ sheet }) => sheet.id === id);
  const items = old.map((item) => {
    if (item.fileIndex !== meant?.fileIndex || item.toMeters !== meant.toMeters) return item;
    const { interpretation: _, ...rest } = item;
    const resized = (sides: [number, number]): [number, number] => {
      const [width, depth] = sides.map((side) => round((side * toMeters) / item.toMeters, 2));
      return [width, depth];
    };
    const { sheet, features } = item;
    return {
      ...rest,
      toMeters,
      sheet: { ...sheet, ...(sheet.sizeM && { sizeM: resized(sheet.sizeM) }) },
      ...(features && { features: { ...features, sizeM: resized(features.sizeM) } }),
    };
  });
  useFolder.setState({ items });
}

function changed(sheet: FolderSheet, patch: Partial<FolderSheet>): FolderSheet {
  const next: FolderSheet = { ...sheet, ...patch };
  if (next.kind === sheet.kind) return next;
  const { note: _, ...rest } = next;
  return { ...rest, use: patch.use ?? DEFAULT_USE[next.kind], storey: next.kind === "plan" ? next.storey : null };
}
