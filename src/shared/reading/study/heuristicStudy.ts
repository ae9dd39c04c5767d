import { DEFAULT_PARAMS } from "../../bim/params";
import type { FolderFile } from "../../channels/folder";
import type { DxfModel } from "../../dxf/model";
import { heightsFromLevels } from "../heights/levelHeights";
import { type RoofPlanReading, roofFromRoofPlan } from "../heights/roofPlan";
import type { StudyBuilding } from "../heights/studyBuilding";
import { roofFromText } from "../sheets/sheetWords";
import type { FolderItem, FolderStudy } from "./records";

/** What the drawings in use tell of their building, and what they leave open. */
export function heuristicStudy(
  items: readonly FolderItem[],
  files: readonly Pick<FolderFile, "rel" | "error">[],
): FolderStudy {
  const used = items.filter(({ sheet }) => sheet.use);
  const building = buildingOf(items, used);
  return {
    sheets: items.map(({ sheet }) => sheet),
    building,
    conflicts: [],
    missing: [
      ...missingDrawings(used, building),
      ...files.flatMap(({ rel, error }) => (error ? [`Το αρχείο «${rel}» δεν διαβάστηκε: ${error}`] : [])),
    ],
    questions: [],
    notes: "",
    source: "heuristic",
    at: new Date().toISOString(),
  };
}

const isUpright = ({ sheet }: FolderItem): boolean => sheet.kind === "elevation" || sheet.kind === "section";

function buildingOf(items: readonly FolderItem[], used: readonly FolderItem[]): StudyBuilding {
  const storeys = used.flatMap(({ sheet }) => (sheet.kind === "plan" ? [sheet.storey ?? 0] : []));
  const count = Math.max(-1, ...storeys) + 1;
  const basements = new Set(storeys.filter((storey) => storey < 0)).size;
  const marks = used.flatMap((item) =>
    isUpright(item) && item.features?.levelsVertical ? [item.features.levels.map(({ value }) => value)] : [],
  );
  const roofPlan = roofPlanAmong(items);
  const titled = roofPlan && roofFromText(roofPlan.sheet.title);
  const building = heightsFromLevels(marks, count, basements, titled);
  if (building.storeys === undefined && count > 0) building.storeys = count;
  if (!roofPlan) return building;
  return titled === "flat"
    ? { ...building, roof: { type: "flat", ...building.roof } }
    : withRoofPlan(building, roofPlan);
}

function roofPlanAmong(items: readonly FolderItem[]): FolderItem | undefined {
  const plans = items.filter(({ sheet, dxf }) => sheet.kind === "roofplan" && sheet.origin === "cad" && dxf);
  return (
    plans.find(({ sheet }) => sheet.use) ??
    plans.find(({ sheet, why }) => why?.includes("τίτλος") && !sheet.note) ??
    plans.find(({ sheet }) => !sheet.note) ??
    plans[0]
  );
}

/** The roof plan knows a pitched roof better than the marks do. */
function withRoofPlan(building: StudyBuilding, { dxf, toMeters, sheet }: FolderItem): StudyBuilding {
  if (!dxf) return building;
  const { evidence, ...roof } = readRoof(dxf, toMeters);
  if (Object.keys(roof).length === 0) return building;
  return {
    ...building,
    roof: { ...building.roof, ...roof },
    evidence: [...building.evidence, ...evidence.map((line) => `${line} («${sheet.title}»)`)],
  };
}

/** Typing in a title makes the study anew each time, but the roof plan stays the same. */
const roofs = new WeakMap<DxfModel, { toMeters: number; reading: RoofPlanReading }>();

function readRoof(dxf: DxfModel, toMeters: number): RoofPlanReading {
  const known = roofs.get(dxf);
  if (known?.toMeters === toMeters) return known.reading;
  const reading = roofFromRoofPlan(dxf, toMeters);
  roofs.set(dxf, { toMeters, reading });
  return reading;
}

function missingDrawings(used: readonly FolderItem[], building: StudyBuilding): string[] {
  const { storeyHeight, windowSill, windowHeight } = DEFAULT_PARAMS;
  const missing: string[] = [];
  if (!used.some(({ sheet }) => sheet.kind === "plan")) missing.push("Δεν βρέθηκε κάτοψη ορόφου σε σχέδιο CAD.");
  if (!used.some(isUpright)) {
    missing.push(
      `Δεν υπάρχει τομή ή όψη: τα ύψη (όροφος ${storeyHeight.toFixed(2)} m, ποδιά ${windowSill.toFixed(2)} m, ` +
        `ύψος παραθύρου ${windowHeight.toFixed(2)} m) μένουν στις προεπιλογές.`,
    );
  } else if (!building.storeyHeights) {
    missing.push(
      "Οι όψεις/τομές δεν έχουν αναγνώσιμες στάθμες (±0.00, +3.20…): τα ύψη ορόφων μένουν στην προεπιλογή, εκτός αν " +
        "τα δώσει η μελέτη με το Claude.",
    );
  }
  if (!used.some(({ sheet }) => sheet.kind === "site")) {
    missing.push(
      "Δεν υπάρχει τοπογραφικό ή διάγραμμα κάλυψης: το έδαφος θα είναι επίπεδο και ο περιβάλλων χώρος θα οριστεί στη " +
        "Σκηνή (σημείο, δορυφορική εικόνα ή περιγραφή).",
    );
  }
  return missing;
}
