import type { Annotation } from "../bim/annotation";
import type { BimModel, Space } from "../bim/model";
import { roomAt } from "../bim/notes/annotation";
import type { Camera } from "../scene/camera";
import { resolveRoom } from "../scene/cameraSemantics";
import { spaceAround } from "../scene/spaces";
import type { Project } from "./project";

/**
 * The project with its rebuilt model. Notes take the room that they lie in now, and what was kept under a name that no
 * room has any more goes to the room that took its place.
 */
export function withRebuiltModel(project: Project, bim: BimModel): Project {
  const storeys = new Set(bim.storeys.map((storey) => storey.index));
  const names = new Set(bim.spaces.map((space) => space.name));
  const annotations = project.annotations.map((note) =>
    storeys.has(note.storey) ? inRoom(note, roomAt(bim, note.storey, note.position)) : note,
  );
  let next: Project = { ...project, bim, annotations };
  for (const gone of project.bim?.spaces ?? []) {
    if (names.has(gone.name)) continue;
    const rooms = bim.spaces.filter((space) => space.storey === gone.storey);
    const heir = spaceAround(rooms, gone.centroid);
    if (heir) next = handOver(next, gone.name, heir.name);
  }
  return next;
}

/** The project with one room of its model renamed, and with it all that names that room. */
export function withRenamedRoom(project: Project, bim: BimModel, room: Space, name: string): Project {
  const spaces = bim.spaces.map((space) => (space === room ? { ...space, name } : space));
  const renamed = { ...bim, spaces };
  const annotations = project.annotations.map((note) =>
    note.storey === room.storey && note.room === room.name
      ? inRoom(note, roomAt(renamed, note.storey, note.position) ?? name)
      : note,
  );
  const cameras = project.scene?.cameras.map((camera) =>
    camera.type === "interior" && resolveRoom(camera, bim).space === room
      ? withRoomName(camera, room.name, name)
      : camera,
  );
  const scene = project.scene && { ...project.scene, cameras: cameras ?? [] };
  const shared = spaces.some((space) => space.name === room.name);
  return handOver({ ...project, bim: renamed, annotations, scene }, room.name, name, shared);
}

/** Gives a room's own floor and its sheet to another name; `shared`: another room still goes by the old one. */
function handOver(project: Project, from: string, to: string, shared = false): Project {
  const { scene, ai } = project;
  return {
    ...project,
    scene: scene && { ...scene, spaceFloorOverrides: moved(scene.spaceFloorOverrides, from, to, shared) },
    ai: ai?.rooms ? { ...ai, rooms: moved(ai.rooms, from, to, shared, (sheet) => ({ ...sheet, room: to })) } : ai,
  };
}

/** Nothing moves over an entry that the new name has of its own. */
function moved<T>(
  byRoom: Record<string, T>,
  from: string,
  to: string,
  shared: boolean,
  adapt = (entry: T): T => entry,
): Record<string, T> {
  if (!Object.hasOwn(byRoom, from) || Object.hasOwn(byRoom, to)) return byRoom;
  const kept = Object.entries(byRoom).filter(([name]) => shared || name !== from);
  return Object.fromEntries([...kept, [to, adapt(byRoom[from])]]);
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
