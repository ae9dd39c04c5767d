import { type Check, isNumber, isPoint, isText, listOf, maybe, recordOf, sound } from "../checks";
import { storedDrawing } from "../dxf/storedDrawing";
import type { Segment } from "../geometry/segment";
import type { Interpretation } from "../interpretation/record";
import { isRecord } from "../isRecord";
import type { Plan3DSheet, SheetFix, UserRoomName } from "../plan3d/types";
import type { FurnitureCandidate } from "../reading/furniture/candidates";
import type { PieceEdit, PlanPiece } from "../reading/furniture/labels";
import type { PlanTrace, ReadOpening, TraceWall, UserOpenings, WallReview } from "../reading/plan/planTrace";
import type { FixStep } from "../reading/plan/weldedPlan";
import { isSameDrawing } from "./madeAnew";
import type { Floor } from "./project";

const isRing = listOf(isPoint);
const isSegment = recordOf<Segment>({ a: isPoint, b: isPoint });
const isWall = recordOf<TraceWall>({ a: isPoint, b: isPoint, thickness: isNumber });
const isOpening = recordOf<ReadOpening>({ kind: isText, position: isPoint, width: isNumber });
const isOutlined = recordOf<{ polygon: [] }>({ polygon: isRing });

const LISTS = {
  extraWalls: isWall,
  cands: recordOf<FurnitureCandidate>({
    ...{ n: isNumber, center: isPoint, size: isPoint, angle: isNumber },
    ...{ corners: isRing, ids: listOf(isNumber), lengthM: isNumber },
  }),
  extraFurniture: recordOf<PlanPiece>({ kind: isText, center: isPoint, size: isPoint, angle: isNumber }),
  notes: isText,
} satisfies Partial<Record<keyof Plan3DSheet, Check>>;

const OPTIONAL = {
  reading: recordOf<PlanTrace>({
    ...{
      walls: listOf(isWall),
      openings: listOf(isOpening),
      stairs: listOf(isOutlined),
      balconies: listOf(isOutlined),
    },
    rooms: listOf(recordOf<PlanTrace["rooms"][number]>({ name: isText, position: isPoint })),
    columns: listOf(recordOf<PlanTrace["columns"][number]>({ position: isPoint, width: isNumber, depth: isNumber })),
  }),
  review: recordOf<WallReview>({
    ...{ wrong: listOf(isNumber), accept: listOf(isNumber), missing: listOf(isWall), verdicts: listOf(isRecord) },
  }),
  fix: recordOf<SheetFix>({
    steps: listOf(
      recordOf<FixStep>({
        ...{ addWalls: listOf(isWall), removeWalls: isRing, addOpenings: listOf(isOpening), removeOpenings: isRing },
        ...{ addStairs: maybe(listOf(isRing)), removeStairs: maybe(isRing), struckWalls: maybe(listOf(isSegment)) },
      }),
    ),
  }),
  pieces: (pieces): pieces is Record<string, PieceEdit> =>
    isRecord(pieces) &&
    Object.values(pieces).every(
      recordOf<PieceEdit>({ center: maybe(isPoint), size: maybe(isPoint), angle: maybe(isNumber) }),
    ),
  userOpenings: recordOf<UserOpenings>({ remove: isRing, add: listOf(isOpening) }),
  roomNames: listOf(recordOf<UserRoomName>({ at: isPoint, name: isText, replaces: isRing })),
} satisfies Partial<Record<keyof Plan3DSheet, Check>>;

/** No drawing is in larger units, metres. */
const LARGEST_UNIT = 1000;

/** The sheets of a project file. What is damaged in one is as if it had never been said; one without a drawing goes. */
export const completeSheets = (stored: readonly unknown[]): Plan3DSheet[] =>
  stored.flatMap((sheet) => {
    const src = isRecord(sheet) && isText(sheet.id) ? storedDrawing(sheet.src) : null;
    if (!isRecord(sheet) || !src) return [];
    const { title, file, toMeters, storey, mode, wallChoice, labels } = sheet;
    const complete: Record<string, unknown> = { ...sheet, src };
    for (const [field, check] of Object.entries<Check>(LISTS)) complete[field] = sound(sheet[field], check);
    for (const [field, check] of Object.entries<Check>(OPTIONAL)) if (!check(sheet[field])) delete complete[field];
    return {
      ...complete,
      title: isText(title) ? title : "",
      file: isText(file) ? file : "",
      toMeters: isNumber(toMeters) && toMeters > 0 && toMeters < LARGEST_UNIT ? toMeters : 1,
      storey: Number.isInteger(storey) ? storey : null,
      mode: mode === "claude" && complete.reading ? "claude" : "layers",
      wallChoice: isRecord(wallChoice) ? wallChoice : {},
      labels: isRecord(labels) ? labels : {},
    } as Plan3DSheet;
  });

/**
 * A file holds a drawing once for its sheet and once for its floor. As one record it takes half the memory, and what was
 * found in it is found once.
 */
export const sharingDrawings = (floors: readonly Floor[], sheets: readonly Plan3DSheet[]): Floor[] =>
  floors.map((floor) => {
    const sheet = sheets.find(({ id, mode }) => id === floor.id && mode === "layers");
    if (!sheet || !isSameDrawing(sheet.src, floor.dxf)) return floor;
    return { ...floor, dxf: sheet.src, interpretation: asCorrected(floor.interpretation) };
  });

/** Earlier versions stated all that such a floor shows, corrected or not. */
function asCorrected(interpretation: Interpretation): Interpretation {
  const { plan, ...drawn } = interpretation;
  return plan && !plan.found ? { ...drawn, corrected: plan } : interpretation;
}
