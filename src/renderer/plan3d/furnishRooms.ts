import type { BimModel, Space } from "../../shared/bim/model";
import { pointInPolygon } from "../../shared/geometry/polygon";
import { add, dist, type Point, rotate, round } from "../../shared/geometry/vector";
import { roomsToFurnish } from "../../shared/plan3d/roomsToFurnish";
import { distToRing, type RoomToFurnish, usualFurniture } from "../../shared/plan3d/usualFurniture";
import { type ExtraPiece, furnitureFromLabels, type PlanPiece } from "../../shared/reading/furniture/labels";
import { pieceTitle } from "../../shared/reading/furniture/names";
import { counted } from "../../shared/text/counted";
import { type CostEstimate, estimateAction } from "../account/estimates";
import { furnitureLookOf, setFurnitureLook } from "../store/furnitureLook";
import { inOneStep } from "../store/steps";
import { store } from "../store/store";
import { commitAnswer } from "./aiActions";
import { runPlanWork } from "./planWork";
import { commitSheet } from "./sheetActions";
import { assemblyOf } from "./sheetCache";
import { type SheetFrame, sheetFrame } from "./sheetFrame";
import { planPicture } from "./sheetPictures";

export const estimateFurnish = (): CostEstimate => estimateAction("furnishRooms");

/** The rooms of the plan on show that nobody has furnished. */
export function emptyRooms(sheetId: string): Space[] {
  const { bim, activeFloorId } = store().project;
  return bim && activeFloorId === sheetId ? roomsToFurnish(bim) : [];
}

const MOST_ROOMS = 14;
/** Metres from a room's outline within which a door or window is the room's. */
const AT_ROOM = 0.45;

/** Has the assistant furnish the empty rooms of the plan on show. Answers what to tell the user; "" after a failure. */
export async function furnishEmptyRooms(sheetId: string, style: string): Promise<string> {
  const { plan3d, bim, activeFloorId, floors } = store().project;
  const sheet = plan3d?.sheets.find(({ id }) => id === sheetId);
  const floor = floors.find(({ id }) => id === sheetId);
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
      const rooms = roomsOnSheet(empty.slice(0, MOST_ROOMS), bim, toSheet);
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
      const pieces = furnitureFromLabels([], [], walls, items);
      const kept = fittingPieces(pieces, items, rooms);
      if (kept.length > 0) {
        commitAnswer(sheet, (now) => ({ ...now, extraFurniture: [...now.extraFurniture, ...kept] }));
      }
      const out = pieces.length - kept.length;
      const dropped = out > 0 ? `, ${out} δεν χωρούσαν στον χώρο τους ή έπεφταν πάνω σε άλλο και έμειναν έξω` : "";
      return `Το Claude πρότεινε ${counted(items.length, "έπιπλο", "έπιπλα")} για ${counted(rooms.length, "χώρο", "χώρους")}: μπήκαν ${kept.length}${dropped}. ${notes}`.trim();
    },
    { failure: "Η επίπλωση με το Claude δεν έγινε: " },
  );
  return furnish ?? "";
}

/** Puts into the empty rooms of the plan on show what such rooms usually have. Answers what to tell the user. */
export function furnishAsUsual(sheetId: string): string {
  const { plan3d, bim, floors } = store().project;
  const sheet = plan3d?.sheets.find(({ id }) => id === sheetId);
  const floor = floors.find(({ id }) => id === sheetId);
  if (!sheet || !floor || !bim) return "";
  const rooms = roomsOnSheet(emptyRooms(sheetId), bim, sheetFrame(sheet, floor).toSheet);
  const { walls, furniture } = assemblyOf(sheet);
  const kinds = new Set(furniture.map(({ kind }) => kind));
  const items = usualFurniture(rooms, { drawn: sheet.cands, kinds });
  const pieces = fittingPieces(furnitureFromLabels([], [], walls, items), items, rooms).map(
    (piece): PlanPiece => ({ ...piece, from: "user" }),
  );
  if (pieces.length === 0) return NOTHING_USUAL;
  inOneStep(() => {
    commitSheet(sheetId, (now) => ({ ...now, extraFurniture: [...now.extraFurniture, ...pieces] }));
    // Plain boxes are for the assistant, which sees what each is from its words.
    if (furnitureLookOf(store().project.scene) === "volumes") setFurnitureLook("plain");
  });
  const furnished = new Set(items.map(({ room }) => room)).size;
  return `Μπήκαν ${counted(pieces.length, "έπιπλο", "έπιπλα")} σε ${counted(furnished, "χώρο", "χώρους")}. Στην κάτοψη μετακινούνται με σύρσιμο και αλλάζουν με κλικ· το «Έπιπλα» κάτω από τη 3D εικόνα λέει πώς φαίνονται.`;
}

const NOTHING_USUAL =
  "Δεν μπήκε τίποτα: οι χώροι είναι μικροί ή το όνομά τους δεν λέει τι είναι. Κλικ σε έναν χώρο της κάτοψης του δίνει όνομα.";

/** The rooms as whoever furnishes them wants to know them. */
function roomsOnSheet(rooms: readonly Space[], bim: BimModel, toSheet: SheetFrame["toSheet"]): RoomToFurnish[] {
  const openings = bim.openings.map(({ kind, center }) => ({ kind, at: toSheet(center) }));
  return rooms.map(({ id, name, area, polygon }) => {
    const outline = polygon.map((p): Point => toSheet(p).map((value) => round(value, 2)) as Point);
    const here = (wanted: string) =>
      openings.filter(({ kind, at }) => kind === wanted && distToRing(at, outline) < AT_ROOM).map(({ at }) => at);
    return { id, name, areaM2: area, polygon: outline, doors: here("door"), windows: here("window") };
  });
}

/** Metres by which a piece may reach over its room's outline, and over another piece. */
const OVER = 0.04;
const OVERLAP = 0.05;

/** The pieces that lie wholly in their rooms and on no other piece. A rug may lie under the others. */
function fittingPieces(
  pieces: readonly PlanPiece[],
  items: readonly (ExtraPiece & { room: string })[],
  rooms: readonly RoomToFurnish[],
): PlanPiece[] {
  const kept: PlanPiece[] = [];
  for (const piece of pieces) {
    const item = items.find((one) => dist(one.center, piece.center) < 1e-6);
    const ring = rooms.find(({ id }) => id === item?.room)?.polygon;
    if (!ring || !cornersOf(piece).every((corner) => pointInPolygon(corner, ring))) continue;
    const isOn = (other: PlanPiece) =>
      other.kind !== "rug" &&
      dist(other.center, piece.center) < (Math.min(...other.size) + Math.min(...piece.size)) / 2 - OVERLAP;
    if (piece.kind === "rug" || !kept.some(isOn)) kept.push(piece);
  }
  const time = Date.now().toString(36);
  return kept.map((piece, i) => ({ ...piece, id: `a${time}${i}` }));
}

function cornersOf({ center, size, angle }: PlanPiece): Point[] {
  const [x, y] = size.map((side) => Math.max(0.05, side - 2 * OVER) / 2);
  const corners: Point[] = [
    [x, y],
    [-x, y],
    [-x, -y],
    [x, -y],
  ];
  return corners.map((corner) => add(center, rotate(corner, angle)));
}
