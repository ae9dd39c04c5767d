import type { Annotation } from "../bim/annotation";
import type { BimModel, Rooms, Space } from "../bim/model";
import { roomAt, spaceAround } from "../bim/spaces";
import { pointInPolygon } from "../geometry/polygon";
import type { Camera } from "../scene/camera";
import { resolveRoom } from "../scene/cameraSemantics";
import { insidePoint } from "../scene/interiorCameras";
import type { Project } from "./project";

/**
 * The project with its rebuilt model. Notes take the room that they lie in now, and what was kept under a room's name
 * follows the room when it goes by another.
 */
export function withRebuiltModel(project: Project, bim: BimModel): Project {
  const storeys = new Set(bim.storeys.map((storey) => storey.index));
  const annotations = project.annotations.map((note) =>
    storeys.has(note.storey) ? inRoom(note, roomAt(bim, note.storey, note.position)) : note,
  );
  const { lastRooms = project.bim, ...rest } = project;
  const next = { ...rest, bim, annotations };
  return lastRooms ? handOver(next, namesNow(lastRooms, bim, new Set(namesInUse(project)))) : next;
}

/** What the rooms of these names are called after a rebuild. */
function namesNow(old: Rooms, bim: BimModel, wanted: ReadonlySet<string>): NamesNow {
  const known = new Set(bim.spaces.map((space) => space.name));
  const names: NamesNow = new Map();
  for (const room of old.spaces) {
    if (!wanted.has(room.name)) continue;
    const isSame = known.has(room.name) && !(isNumbered(room) && numberedOn(old, room) !== numberedOn(bim, room));
    const now = isSame ? room.name : heirOf(room, bim)?.name;
    const all = names.get(room.name) ?? new Set();
    names.set(room.name, now === undefined ? all : all.add(now));
  }
  return names;
}

/** Unnamed rooms are numbered through on each storey: one that comes, goes or gets a name moves the numbers behind it. */
const isNumbered = ({ name }: Space): boolean => /^Χώρος \d+$/.test(name);
const numberedOn = ({ spaces }: Rooms, { storey }: Space): number =>
  spaces.filter((space) => space.storey === storey && isNumbered(space)).length;

/** The room in the place of an old one. */
function heirOf(old: Space, { spaces }: BimModel): Space | undefined {
  const inside = insidePoint(old.polygon);
  // A room too narrow for such a point would be looked for in its neighbour.
  if (!pointInPolygon(inside, old.polygon)) return undefined;
  const rooms = spaces.filter((space) => space.storey === old.storey);
  return spaceAround(rooms, inside);
}

/** The project with one room of its model renamed, and with it all that names that room. */
export function withRenamedRoom(project: Project, bim: BimModel, room: Space, name: string): Project {
  const spaces = bim.spaces.map((space) => (space === room ? { ...space, name } : space));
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
  const isShared = spaces.some((space) => space.name === room.name);
  const names: NamesNow = new Map([[room.name, new Set(isShared ? [room.name, name] : [name])]]);
  return handOver({ ...project, bim: next, annotations, scene }, names);
}

/** For an old room name those that its rooms go by now; none when they have gone. */
type NamesNow = Map<string, Set<string>>;

const namesInUse = ({ scene, ai }: Project): string[] => Object.keys({ ...scene?.spaceFloorOverrides, ...ai?.rooms });

/** Keeps the rooms' own floors and their sheets under the names that the rooms have now. */
function handOver(project: Project, names: NamesNow): Project {
  const { scene, ai } = project;
  return {
    ...project,
    scene: scene && { ...scene, spaceFloorOverrides: underNewNames(scene.spaceFloorOverrides, names) },
    ai: ai?.rooms ? { ...ai, rooms: underNewNames(ai.rooms, names, (sheet, room) => ({ ...sheet, room })) } : ai,
  };
}

/** Nothing moves over an entry that the new name has of its own. */
function underNewNames<T>(
  byRoom: Record<string, T>,
  names: NamesNow,
  adapt = (entry: T, _name: string): T => entry,
): Record<string, T> {
  const stays = (name: string) => names.get(name)?.has(name) ?? true;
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
  return {
    ...camera,
    ...(titled && { name: `Εσωτερική: ${to}${camera.name.slice(title.length)}` }),
    ...(camera.room === from && { room: to }),
  };
}
