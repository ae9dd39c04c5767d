import type { Annotation } from "../bim/annotation";
import type { BimModel, Opening, Rooms, Space } from "../bim/model";
import { moveOfRooms } from "../bim/movedRooms";
import { withOpeningKind } from "../bim/openings/openingKind";
import { type BuildParams, DEFAULT_PARAMS } from "../bim/params";
import { roomAt, storeyAt } from "../bim/spaces";
import { pointInPolygon } from "../geometry/polygon";
import { dist } from "../geometry/vector";
import { insidePoint } from "../scene/interiorCameras";
import type { Project } from "./project";
import { inRoom, withRebuiltModel } from "./roomNames";
import { haveOneSize, heirsOf, isNumbered } from "./sameRooms";

/**
 * The project with another imported model, a newer version as a rule: what lies on a storey finds it by its height, and
 * goes along with a house that stands elsewhere on its plot.
 */
export function withImportedModel(project: Project, bim: BimModel): Project {
  const { bim: last, annotations } = project;
  const heights = new Map(last?.storeys.map(({ index, elevation }) => [index, elevation]));
  const move = (last && moveOfRooms(last.spaces, bim.spaces)) ?? [0, 0];
  const [dx, dy] = Math.hypot(move[0], move[1]) < REACH ? [0, 0] : move;
  const onItsHeight = ({ position: [x, y], ...note }: Annotation): Annotation => {
    const height = heights.get(note.storey);
    const storey = height === undefined ? note.storey : storeyAt(bim, height + STEP);
    return { ...note, storey, position: [x + dx, y + dy] };
  };
  const notes = annotations.map((note) => onItsStorey(onItsHeight(note), bim));
  return withRebuiltModel({ ...project, annotations: notes, lastRooms: roomsByHeight(last ?? bim, bim) }, bim);
}

/** A newer version of a model with what the user has corrected in the last one. */
export const asCorrected = (bim: BimModel, last: BimModel, { windowSill }: BuildParams = DEFAULT_PARAMS): BimModel =>
  withUsersOpenings(withUsersNames(bim, last), last, windowSill);

/**
 * A room keeps the name that the user gave it, unless the file calls it otherwise than last time. In a file without rooms it
 * keeps any name: those found there are called after their furniture, or by number.
 */
function withUsersNames(bim: BimModel, last: Rooms): BimModel {
  const rooms = roomsByHeight(asInFile(last), bim);
  const heirs = heirsOf(rooms, bim);
  const isUnnamed = bim.stats.derivedRooms === bim.spaces.length;
  const named = new Map<Space, Space>();
  for (const [i, { name, nameInFile }] of last.spaces.entries()) {
    const heir = heirs.get(rooms.spaces[i]);
    if (heir && (heir.name === nameInFile || (isUnnamed && !isNumbered({ name }))))
      named.set(heir, { ...heir, name, nameInFile });
  }
  return named.size > 0 ? { ...bim, spaces: bim.spaces.map((space) => named.get(space) ?? space) } : bim;
}

/** So do the windows and doors that the user has turned into each other. */
function withUsersOpenings(bim: BimModel, last: BimModel, windowSill: number): BimModel {
  const heightIn = ({ walls }: BimModel, { wallId }: Opening) => walls.find(({ id }) => id === wallId)?.elevation ?? 0;
  return last.openings.reduce((model, old) => {
    const isSame = (one: Opening) =>
      one.kind === old.kindInFile &&
      dist(one.center, old.center) < REACH &&
      Math.abs(heightIn(model, one) - heightIn(last, old)) < STEP;
    const same = old.kindInFile && model.openings.find(isSame);
    return same ? withOpeningKind(model, same, old.kind, windowSill) : model;
  }, bim);
}

/** Metres that an opening, or the whole house, may lie elsewhere than in the last model. */
const REACH = 0.3;

const asInFile = ({ storeys, spaces }: Rooms): Rooms => ({
  storeys,
  spaces: spaces.map((room) => ({ ...room, name: room.nameInFile ?? room.name })),
});

/**
 * Whether an imported model is a newer version of the last one: most rooms have kept their names with their places or
 * sizes, or most of what it is built of has stayed as it was. Many an engineer's file has no rooms, or others' names.
 */
export const isNewerVersion = (last: BimModel, now: BimModel): boolean =>
  haveSameRooms(last, now) ||
  mostStay(last.walls, now.walls, ({ start, end }) => `${start} ${end}`) ||
  mostStay(last.imported, now.imported, ({ positions }) => positions);

function mostStay<Part>(
  last: readonly Part[] = [],
  now: readonly Part[] = [],
  placeOf: (part: Part) => string,
): boolean {
  const places = new Set(now.map(placeOf));
  return last.filter((part) => places.has(placeOf(part))).length > last.length / 2;
}

function haveSameRooms(last: Rooms, now: Rooms): boolean {
  const rooms = roomsByHeight(asInFile(last), now);
  // A room that is added on the west moves all others. Those of another house share their names alone.
  const isThere = ([room, heir]: [Space, Space]) =>
    room.name === heir.name && (pointInPolygon(insidePoint(room.polygon), heir.polygon) || haveOneSize(room, heir));
  return [...heirsOf(rooms, now)].filter(isThere).length > last.spaces.length / 2;
}

/** The rooms of the last model on the storeys of a new one, which counts its own and may lie lower. */
export const roomsByHeight = ({ spaces }: Rooms, { storeys }: Rooms, lowered = 0): Rooms => ({
  storeys,
  spaces: spaces.map((room) => ({ ...room, storey: storeyAt({ storeys }, room.elevation - lowered + STEP) })),
});

/** Metres that a floor may lie higher than in the last model. */
const STEP = 0.5;

/** A note on a model whose storeys were read anew: it goes to the storey that has a room around it. */
export function onItsStorey(note: Annotation, bim: BimModel): Annotation {
  const indices = bim.storeys.map((storey) => storey.index);
  const own = indices.includes(note.storey) ? note.storey : undefined;
  const hasRoom = (storey: number | undefined) =>
    storey !== undefined && roomAt(bim, storey, note.position) !== undefined;
  const storey = hasRoom(own) ? own : (indices.find(hasRoom) ?? own);
  return inRoom({ ...note, storey: storey ?? 0 }, roomAt(bim, storey ?? 0, note.position));
}
