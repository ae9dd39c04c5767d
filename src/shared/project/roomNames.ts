import type { Annotation } from "../bim/annotation";
import type { BimModel, Rooms, Space } from "../bim/model";
import { roomKeys } from "../bim/namesakes";
import { nearestSpace, roomAt } from "../bim/spaces";
import type { Camera } from "../scene/camera";
import { ROOM_REACH, resolveRoom } from "../scene/cameraSemantics";
import { isRoomView } from "../scene/interiorCameras";
import { refreshCameras } from "../scene/refreshCameras";
import type { Project } from "./project";
import { roomViewIds } from "./roomViews";
import { type Heirs, heirsOf } from "./sameRooms";

/**
 * The project with its rebuilt model. Notes take the room that they lie in now; views, and what was kept under a room's
 * name, follow the room when it goes by another.
 */
export function withRebuiltModel(project: Project, bim: BimModel): Project {
  const { lastRooms: last = project.bim ?? bim, waitingNotes = [], ...rest } = project;
  const storeys = new Set(bim.storeys.map((storey) => storey.index));
  const notes = [...project.annotations, ...waitingNotes];
  const waiting = notes.filter(({ storey }) => !storeys.has(storey));
  const annotations = notes
    .filter(({ storey }) => storeys.has(storey))
    .map((note) => inRoom(note, roomAt(bim, note.storey, note.position)));
  const heirs = heirsOf(last, bim);
  const views = project.scene && { ...project.scene, cameras: inTheirRooms(project.scene.cameras, last, heirs) };
  const scene = views && refreshCameras(views, bim, last, roomViewIds(project, last, heirs));
  const next = { ...rest, bim, annotations, scene, ...(waiting.length > 0 && { waitingNotes: waiting }) };
  return handOver(next, last, heirs);
}

/** The users' views with the names that their rooms have now. One whose room has gone from around it is made anew. */
const inTheirRooms = (cameras: readonly Camera[], last: Rooms, heirs: Heirs): Camera[] =>
  cameras.map((camera) => {
    const room = camera.type === "interior" && resolveRoom(camera, last).space;
    if (!room) return camera;
    const heir = heirs.get(room);
    const [x, y] = camera.position;
    const { isOwn: _, ...generated } = camera;
    if (!heir || !nearestSpace([heir], [x, y], ROOM_REACH)) return generated;
    return heir.name === room.name ? camera : withRoomName(camera, room.name, heir.name);
  });

/** The project with one room of its model renamed, and with it all that names that room. */
export function withRenamedRoom(project: Project, bim: BimModel, room: Space, name: string): Project {
  const { nameInFile = room.name } = room;
  const renamed = { ...room, name, ...(project.source !== "dxf" && { nameInFile }) };
  const spaces = bim.spaces.map((space) => (space === room ? renamed : space));
  const next = { ...bim, spaces };
  const annotations = project.annotations.map((note) =>
    note.storey === room.storey && note.room === room.name
      ? inRoom(note, roomAt(next, note.storey, note.position) ?? name)
      : note,
  );
  const cameras = project.scene?.cameras.map((camera) =>
    camera.type === "interior" && resolveRoom(camera, bim).space === room
      ? withRoomName(camera, room.name, name)
      : camera,
  );
  const scene = project.scene && { ...project.scene, cameras: cameras ?? [] };
  const heirs = new Map(bim.spaces.map((space, i) => [space, spaces[i]]));
  return handOver({ ...project, bim: next, annotations, scene }, bim, heirs);
}

/** For an old room name those that its rooms go by now; none when they have gone. */
type NamesNow = Map<string, Set<string>>;

function namesNow(heirs: Heirs, { spaces }: Rooms, before: NameOf, after = before): NamesNow {
  const names: NamesNow = new Map(spaces.map((room) => [before(room), new Set()]));
  for (const [room, heir] of heirs) names.get(before(room))?.add(after(heir));
  return names;
}

type NameOf = (room: Space) => string;

const keyIn = (rooms: Rooms): NameOf => {
  const keys = roomKeys(rooms);
  return (room) => keys.get(room) ?? room.name;
};

/**
 * The same for the keys. Rooms of one name are numbered anew when one of them goes: what is kept of it waits under the key
 * that has become free, for another one goes by its own.
 */
function keysNow(heirs: Heirs, last: Rooms, bim: Rooms): NamesNow {
  const [before, after] = [last, bim].map(keyIn);
  const keys = namesNow(heirs, last, before, after);
  const pairs = [...heirs].filter(([room, heir]) => room.name === heir.name);
  const keysBefore = new Map(pairs.map(([room, heir]) => [after(heir), before(room)]));
  for (const key of keysBefore.keys()) {
    if (keys.get(key)?.size) continue;
    let free: string | undefined = key;
    while (free !== undefined && keysBefore.has(free)) free = keysBefore.get(free);
    if (free !== undefined) keys.set(key, new Set([free]));
  }
  return keys;
}

/** Keeps the rooms' own floors, their sheets and references under the names that the rooms have now. */
function handOver(project: Project & { bim: BimModel }, last: Rooms, heirs: Heirs): Project {
  const { bim, scene, ai, references } = project;
  const names = namesNow(heirs, last, ({ name }) => name);
  const keys = keysNow(heirs, last, bim);
  return {
    ...project,
    references: references.map((reference) => {
      const [now = reference.target] = keys.get(reference.target) ?? [];
      return now === reference.target ? reference : { ...reference, target: now };
    }),
    scene: scene && { ...scene, spaceFloorOverrides: underNewNames(scene.spaceFloorOverrides, names) },
    ai: ai?.rooms ? { ...ai, rooms: underNewNames(ai.rooms, keys, (sheet, room) => ({ ...sheet, room })) } : ai,
  };
}

/** A room that goes by another name takes no entry's place there that belongs to a room, but that of one that is gone. */
function underNewNames<T>(
  byRoom: Record<string, T>,
  names: NamesNow,
  adapt = (entry: T, _name: string): T => entry,
): Record<string, T> {
  const stays = (name: string) => names.get(name)?.has(name);
  const entries = Object.entries(byRoom);
  const result = new Map(entries.filter(([name]) => stays(name)));
  const waiting: typeof entries = [];
  for (const [name, entry] of entries) {
    const free = [...(names.get(name) ?? [])].filter((now) => !result.has(now));
    for (const now of free) result.set(now, adapt(entry, now));
    if (free.length === 0 && !stays(name)) waiting.push([name, entry]);
  }
  // They may be wanted again: a room that has gone can come back.
  for (const [name, entry] of waiting) if (!result.has(name)) result.set(name, entry);
  return Object.fromEntries(result);
}

export function inRoom(note: Annotation, room: string | undefined): Annotation {
  if (note.room === room) return note;
  const { room: _, ...rest } = note;
  return room === undefined ? rest : { ...rest, room };
}

function withRoomName(camera: Camera, from: string, to: string): Camera {
  const title = `Εσωτερική: ${from}`;
  // The storey may follow in brackets. «Χώρος 10» isn't «Χώρος 1» with something behind it.
  const titled = camera.name === title || camera.name.startsWith(`${title} (`);
  const behind = camera.name.slice(title.length);
  // The number told this room from others of its old name.
  const kept = isRoomView(camera.id) ? behind.replace(/^ \(\d+\)/, "") : behind;
  return {
    ...camera,
    ...(titled && { name: `Εσωτερική: ${to}${kept}` }),
    ...(camera.room === from && { room: to }),
  };
}
