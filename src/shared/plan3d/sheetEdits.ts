import { dist, type Point, round } from "../geometry/vector";
import type { RoomLabel } from "../interpretation/record";
import type { PieceEdit, PlanPiece } from "../reading/furniture/labels";
import { KIND_OF, OTHER_LABEL } from "../reading/furniture/vocabulary";
import { NARROWEST_OPENING, WIDEST_OPENING } from "../reading/plan/openingsOnWalls";
import type { ReadOpening, UserOpenings } from "../reading/plan/planTrace";
import type { Plan3DSheet, UserRoomName } from "./types";

const NO_OPENINGS: UserOpenings = { remove: [], add: [] };

export const addOpening = (own: UserOpenings | undefined, opening: ReadOpening): UserOpenings => {
  const { remove, add } = own ?? NO_OPENINGS;
  return { remove, add: [...add, opening] };
};

export type OpeningChange = Partial<Pick<ReadOpening, "kind" | "width">> | "remove";

/**
 * An opening of another kind or width, or taken out. One that the user put in, a record of his list, changes where it
 * stands; any other one is struck at its place and put in again as asked.
 */
export function editOpening(own: UserOpenings | undefined, opening: ReadOpening, change: OpeningChange): UserOpenings {
  const { remove, add } = own ?? NO_OPENINGS;
  const { kind, position, width } = opening;
  const others = add.filter((one) => one !== opening);
  const isOwn = others.length < add.length;
  if (change !== "remove") {
    const asked = change.width ?? width;
    const next = Math.min(WIDEST_OPENING, Math.max(NARROWEST_OPENING, asked));
    others.push({ kind: change.kind ?? kind, position, width: next });
  }
  return { remove: isOwn ? remove : [...remove, position], add: others };
}

/** How near, in metres, a label lies to the place that a name replaces. */
const SAME_PLACE = 0.06;

/** The drawing's names of rooms, with the user's own in their place. The maps lead to local metres and back. */
export function renamedRooms(
  rooms: readonly RoomLabel[],
  own: readonly UserRoomName[] | undefined,
  toLocal: (p: Point) => Point,
  fromLocal: (p: Point) => Point,
): RoomLabel[] {
  if (!own?.length) return [...rooms];
  const gone = own.flatMap(({ replaces }) => replaces);
  return [
    ...rooms.filter(({ position }) => gone.every((p) => dist(p, toLocal(position)) >= SAME_PLACE)),
    ...own.flatMap(({ at, name }) => (name.trim() ? [{ name: name.trim(), position: fromLocal(at) }] : [])),
  ];
}

/** The room names of a sheet after the room at a point was named. The labels that stood there stay struck. */
export function namedRoom(
  own: readonly UserRoomName[] | undefined,
  at: Point,
  name: string,
  replaces: readonly Point[],
): UserRoomName[] {
  const before = own ?? [];
  const isOther = (one: UserRoomName) => dist(one.at, at) > 0.05 && replaces.every((p) => dist(one.at, p) > SAME_PLACE);
  const earlier = before.filter((one) => !isOther(one)).flatMap((one) => one.replaces);
  return [...before.filter(isOther), { at, name, replaces: [...earlier, ...replaces] }];
}

/** Metres, of a piece that is none of the kinds, until the user gives its height: a counter, an island, a chest. */
export const OTHER_HEIGHT = 0.9;
const LONGEST_NAME = 80;

/** Without what says nothing: an empty look is the automatic one. */
export function cleanPieceEdit({ look, label, height, ...place }: PieceEdit): PieceEdit {
  const name = label?.trim().slice(0, LONGEST_NAME);
  return {
    ...place,
    ...(look && { look }),
    ...(name && { label: name }),
    ...(height && height > 0 && { height: round(height, 2) }),
  };
}

/** An added piece with changes. What the patch empties goes. */
export function editedExtra({ look, label, height, ...piece }: PlanPiece, patch: PieceEdit): PlanPiece {
  return { ...piece, ...cleanPieceEdit({ look, label, height, ...patch }) };
}

/** The piece of a numbered object stands as drawn again; its name and height are the user's and stay. */
export function withPieceReset(sheet: Plan3DSheet, n: number): Plan3DSheet {
  const { [n]: edit, ...pieces } = sheet.pieces ?? {};
  const { label, height } = edit ?? {};
  const kept = { ...(label && { label }), ...(height && { height }) };
  return { ...sheet, pieces: Object.keys(kept).length > 0 ? { ...pieces, [n]: kept } : pieces };
}

/** The numbered object that a piece was made of; null for added pieces. */
export function objectOf({ cands }: Plan3DSheet, id: string): number | null {
  const n = /^c\d+$/.test(id) ? Number(id.slice(1)) : Number.NaN;
  return cands.some((object) => object.n === n) ? n : null;
}

/** What a piece is, chosen from the list. */
export function withPieceKind(sheet: Plan3DSheet, id: string, choice: string): Plan3DSheet {
  const n = objectOf(sheet, id);
  if (n !== null) {
    const labels = { ...sheet.labels, [n]: choice };
    const edit = sheet.pieces?.[n];
    if (choice !== OTHER_LABEL || edit?.height) return { ...sheet, labels };
    return { ...sheet, labels, pieces: { ...sheet.pieces, [n]: { ...edit, height: OTHER_HEIGHT } } };
  }
  const kind = choice === OTHER_LABEL ? "generic" : KIND_OF.get(choice);
  if (!kind) return sheet;
  const changed = (piece: PlanPiece): PlanPiece => ({
    ...piece,
    kind,
    ...(kind === "generic" && !piece.height && { height: OTHER_HEIGHT }),
  });
  return { ...sheet, extraFurniture: sheet.extraFurniture.map((piece) => (piece.id === id ? changed(piece) : piece)) };
}
