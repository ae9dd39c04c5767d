/*
 * Sends the empty rooms of the plan on show to the assistant and adds the furniture it proposes to
 * the sheet. Rooms, doors and windows are first turned from the model's coordinates into the
 * sheet's, so that the answer can be placed on the plan directly. The answer becomes pieces, each
 * is tested against its room and the pieces already kept, and only those that fit are committed.
 * The returned text reports what went in and what stayed out.
 */
import { distToRing } from "../../shared/bim/geometry/ringEdges";
import type { Space } from "../../shared/bim/model";
import { pointInPolygon } from "../../shared/geometry/polygon";
import { add, dist, type Point, rotate, round } from "../../shared/geometry/vector";
import { roomsToFurnish } from "../../shared/plan3d/roomsToFurnish";
import { furnitureFromLabels, type PlanPiece } from "../../shared/reading/furniture/labels";
import { pieceTitle } from "../../shared/reading/furniture/names";
import { counted } from "../../shared/text/counted";
import { type CostEstimate, estimateAction } from "../account/estimates";
import { store } from "../store/store";
import { commitAnswer } from "./aiActions";
import { runPlanWork } from "./planWork";
import { assemblyOf } from "./sheetCache";
import { sheetFrame } from "./sheetFrame";
import { planPicture } from "./sheetPictures";

export const estimateFurnish = (): CostEstimate => estimateAction("furnishRooms");

/** The rooms of the plan on show that nobody has furnished. */
export function emptyRooms(sheetId: string): Space[] {
  const { bim, activeFloorId } = store().project;
  // The model counts only while this sheet's floor is the active one; otherwise the list is empty,
  // which alone does not mean that all is furnished.
  return bim && activeFloorId === sheetId ? roomsToFurnish(bim) : [];
}

/**
 * Further empty rooms are not sent; with 20 of them, the first 14 go into the request.
 */
const MOST_ROOMS = 14;
/** Metres from a room's outline within which a door or window is the room's. */
const AT_ROOM = 0.45;

/** Has the assistant furnish the empty rooms of the plan on show. Answers what to tell the user; "" after a failure. */
export async function furnishEmptyRooms(sheetId: string, style: string): Promise<string> {
  const { plan3d, bim, activeFloorId, floors } = store().project;
  const sheet = plan3d?.sheets.find(({ id }) => id === sheetId);
  const floor = floors.find(({ id }) => id === sheetId);
  // A sheet and its floor share one id, and both must exist along with the model before anything
  // is asked.
  if (!sheet || !floor || !bim || activeFloorId !== sheetId) {
    return "Δείξε πρώτα την κάτοψη που θέλεις να επιπλωθεί.";
  }
  const empty = emptyRooms(sheetId);
  if (empty.length === 0) return "Όλοι οι χώροι της κάτοψης έχουν ήδη έπιπλα.";
  const furnish = await runPlanWork(
    `Το Claude επιπλώνει ${empty.length} άδειους χώρους…`,
    async (ai) => {
      const { walls, furniture } = assemblyOf(sheet);
      const { toSheet } = sheetFrame(sheet, floor);
      // Moved into the sheet's metres once, since the outlines they are measured against are in
      // the sheet's metres too.
      const openings = bim.openings.map(({ kind, center }) => ({ kind, at: toSheet(center) }));
      const rooms = empty.slice(0, MOST_ROOMS).map(({ id, name, area, polygon }) => {
        const outline = polygon.map((p): Point => toSheet(p).map((value) => round(value, 2)) as Point);
        // An opening is matched by its distance to the outline, so a door between two rooms can be
        // listed for both.
        const here = (wanted: string) =>
          openings.filter(({ kind, at }) => kind === wanted && distToRing(at, outline) < AT_ROOM).map(({ at }) => at);
        return { id, name, areaM2: area, polygon: outline, doors: here("door"), windows: here("window") };
      });
      const picture = await planPicture(
        sheet,
        walls.flatMap(({ a, b }) => [a, b]),
      );
      const { items, notes } = await ai.ask(() =>
        window.tirva.claude.furnishRooms({
          title: sheet.title,
          ...picture,
          rooms,
          existing: [...new Set(furniture.map(pieceTitle))],
          ...(style.trim() && { style: style.trim() }),
        }),
      );
      // No candidates or labels are passed, so only the assistant's items can become pieces.
      const pieces = furnitureFromLabels([], [], walls, items);
      // The room is named on the item, so the piece is traced back to it by its centre, equal but
      // for rounding noise. A piece without a matching item or room gets no outline and is
      // dropped.
      const ringOf = ({ center }: PlanPiece) => {
        const item = items.find((one) => dist(one.center, center) < 1e-6);
        return rooms.find(({ id }) => id === item?.room)?.polygon;
      };
      const fitting = fittingPieces(pieces, ringOf);
      const time = Date.now().toString(36);
      // The time sets one run's ids apart from another's, and the index those within a run.
      const kept = fitting.map((piece, i): PlanPiece => ({ ...piece, id: `a${time}${i}` }));
      if (kept.length > 0) {
        // The pieces are appended to what `now` holds, not to the sheet as it was before the
        // request, so furniture added during the wait is kept.
        commitAnswer(sheet, (now) => ({ ...now, extraFurniture: [...now.extraFurniture, ...kept] }));
      }
      const out = pieces.length - kept.length;
      const dropped = out > 0 ? `, ${out} δεν χωρούσαν στον χώρο τους ή έπεφταν πάνω σε άλλο και έμειναν έξω` : "";
      return `Το Claude πρότεινε ${counted(items.length, "έπιπλο", "έπιπλα")} για ${counted(rooms.length, "χώρο", "χώρους")}: μπήκαν ${kept.length}${dropped}. ${notes}`.trim();
    },
    { failure: "Η επίπλωση με το Claude δεν έγινε: " },
  );
  // `runPlanWork` gives no text when the work fails, and the caller gets "" instead.
  return furnish ?? "";
}

/** Metres by which a piece may reach over its room's outline, and over another piece. */
const OVER = 0.04;
const OVERLAP = 0.05;

/** The pieces that lie wholly in their rooms and on no other piece. A rug may lie under the others. */
function fittingPieces(
  pieces: readonly PlanPiece[],
  ringOf: (piece: PlanPiece) => readonly Point[] | undefined,
): PlanPiece[] {
  // Order decides: of two pieces that clash, the earlier one stays.
  const kept: PlanPiece[] = [];
  for (const piece of pieces) {
    const ring = ringOf(piece);
    if (!ring || !cornersOf(piece).every((corner) => pointInPolygon(corner, ring))) continue;
    // Nearness is judged by centres and shorter sides, whatever the angles. Two chairs 0.45 m wide
    // clash when their centres are closer than 0.45 - 0.05 = 0.40 m. Kept rugs are passed over, so
    // a piece may stand on one.
    const isOn = (other: PlanPiece) =>
      other.kind !== "rug" &&
      dist(other.center, piece.center) < (Math.min(...other.size) + Math.min(...piece.size)) / 2 - OVERLAP;
    if (piece.kind === "rug" || !kept.some(isOn)) kept.push(piece);
  }
  return kept;
}

function cornersOf({ center, size, angle }: PlanPiece): Point[] {
  // Each side is drawn in by 0.04 m at both ends, which gives the piece its tolerance at the
  // outline: 0.9 m becomes 0.82, and half of that is 0.41. The floor of 0.05 m keeps a very thin
  // piece from turning inside out.
  const [x, y] = size.map((side) => Math.max(0.05, side - 2 * OVER) / 2);
  const corners: Point[] = [
    [x, y],
    [-x, y],
    [-x, -y],
    [x, -y],
  ];
  return corners.map((corner) => add(center, rotate(corner, angle)));
}
