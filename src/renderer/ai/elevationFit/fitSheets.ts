import {
  type LevelMark,
  levelScale,
  type SheetLinework,
  sheetLinework,
} from "../../../shared/bim/elevations/sheetLinework";
import { compactSegs, type FitSheet } from "../../../shared/bim/elevations/storedFit";
import { round } from "../../../shared/geometry/vector";
import type { FolderItem, FolderSheet } from "../../../shared/reading/study/records";
import type { Compass } from "../../../shared/scene/compass";
import { type CostEstimate, estimateFit, ZERO } from "../../account/estimates";
import { useFolder } from "../../drawings/folderImport";
import { type FitSettings, fitSettingsNow } from "../../settings/fitSettings";
import { store } from "../../store/store";

/** What is kept of a sheet, in the project's file too. */
const MOST_SEGS = 12_000;
const MOST_TEXTS = 800;
const LONGEST_TEXT = 40;

/** How many pictures of each kind one round sends at most. */
export const MOST_PICTURES: Readonly<Record<FitSheet["kind"], number>> = { elevation: 4, section: 2, roofplan: 1 };

/** A drawing at its true size, with no more than a comparison needs. */
export function compactSheet(
  { id, title, kind, facing }: { id: string; title: string; kind: FitSheet["kind"]; facing?: Compass | null },
  { segs, texts, levels }: SheetLinework,
): FitSheet {
  const scale = kind === "roofplan" ? 1 : levelScale(levels);
  return {
    ...{ id, title, kind, facing: facing ?? null },
    segs: compactSegs(
      longest(segs, MOST_SEGS).map((value) => value / scale),
      MOST_SEGS,
    ),
    texts: texts
      .filter(({ t }) => t.trim() !== "" && t.length <= LONGEST_TEXT)
      .slice(0, MOST_TEXTS)
      .map(({ t, r, ...size }) => {
        const [x, y, h] = [size.x, size.y, size.h].map((value) => round(value / scale, 3));
        return { t, x, y, h, r: round(r, 3) };
      }),
    levels: levels.map(({ value, y }): LevelMark => ({ value, y: y / scale })),
  };
}

/** The longest lines first, where there are too many. */
function longest(segs: readonly number[], most: number): readonly number[] {
  if (segs.length <= 4 * most) return segs;
  const lengths = Float64Array.from({ length: segs.length / 4 }, (_, i) =>
    Math.hypot(segs[4 * i + 2] - segs[4 * i], segs[4 * i + 3] - segs[4 * i + 1]),
  );
  const order = Array.from(lengths.keys()).sort((a, b) => lengths[b] - lengths[a]);
  return order.slice(0, most).flatMap((i) => segs.slice(4 * i, 4 * i + 4));
}

/** The drawings of the project's folder that say something of its heights. */
const drawnItems = () => useFolder.getState().items.filter(isForFit);

type FitItem = FolderItem & { sheet: FolderSheet & { kind: FitSheet["kind"] } } & Required<Pick<FolderItem, "dxf">>;

function isForFit(item: FolderItem): item is FitItem {
  const { kind, origin, use } = item.sheet;
  if (!item.dxf || origin !== "cad") return false;
  return kind === "roofplan" || ((kind === "elevation" || kind === "section") && use);
}

export const fitSheetsFromFolder = (): FitSheet[] =>
  drawnItems().map(({ sheet, dxf, toMeters }) => compactSheet(sheet, sheetLinework(dxf, toMeters)));

const keptSheets = (): readonly FitSheet[] => store().project.fit?.sheets ?? [];

/** Those of an earlier fit travel with the project. */
export function availableFitSheets(): FitSheet[] {
  const kept = keptSheets();
  return kept.length > 0 ? [...kept] : fitSheetsFromFolder();
}

export interface PictureCount {
  elevations: number;
  /** With sections and roof plans. */
  pictures: number;
}

function countPictures(kinds: readonly FitSheet["kind"][]): PictureCount {
  const count = (kind: FitSheet["kind"]) => Math.min(MOST_PICTURES[kind], kinds.filter((one) => one === kind).length);
  const elevations = count("elevation");
  return { elevations, pictures: elevations + count("section") + count("roofplan") };
}

/** What one round would send now. Screens ask with every change: it looks into no drawing. */
export function fitPicturesNow(): PictureCount {
  const kept = keptSheets();
  return countPictures((kept.length > 0 ? kept : drawnItems().map(({ sheet }) => sheet)).map(({ kind }) => kind));
}

/** All rounds. */
export function estimateFitRun(
  { elevations, pictures }: PictureCount = fitPicturesNow(),
  settings: FitSettings = fitSettingsNow(),
): CostEstimate {
  return elevations === 0 ? ZERO : estimateFit({ pictures, ...settings });
}
