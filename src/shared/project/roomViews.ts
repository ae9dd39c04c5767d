import type { Rooms, Space } from "../bim/model";
import type { Camera } from "../scene/camera";
import { resolveRoom } from "../scene/cameraSemantics";
import { isRoomView, roomsWorthAView, roomViewId } from "../scene/interiorCameras";
import type { AiImage, Project } from "./project";
import { type Heirs, isNumbered } from "./sameRooms";

/** Runs on over all projects of this run: a picture that is being made of a view that goes must not find another one. */
let viewSeq = 0;

/**
 * The ids of the rooms' own views after a rebuild: a room keeps that of its last one, and no other room ever gets it, for
 * pictures and wishes hang on it. None for a room whose view the user has thrown away.
 */
export function roomViewIds(project: Project, old: Rooms, heirs: Heirs): (room: Space) => string | undefined {
  const { scene, renders, aiImages, ai } = project;
  const cameras = scene?.cameras.filter(({ id }) => isRoomView(id)) ?? [];
  const known = new Map<Space, string>();
  const unseen = new Set(old.storeys.flatMap((storey) => roomsWorthAView(old, storey)));
  // A view that the user has moved into another room doesn't take the place of that room's own.
  const inside = cameras.filter(({ type }) => type === "interior").toSorted((a, b) => +!!a.isOwn - +!!b.isOwn);
  for (const camera of inside) {
    const room = resolveRoom(camera, old).space;
    if (room) unseen.delete(room);
    const heir = room && heirs.get(room);
    if (heir && !known.has(heir)) known.set(heir, camera.id);
  }
  const pictures = [...renders, ...aiImages].map(({ cameraId }) => cameraId);
  const taken = [...cameras.map(({ id }) => id), ...pictures, ...Object.keys(ai?.viewBriefs ?? {})].filter(isRoomView);
  viewSeq = Math.max(viewSeq, ...taken.map((id) => Number(id.replace(/\D+/, "")) + 1));
  const thrownAway = new Set([...unseen].map((room) => heirs.get(room)));
  return (room) => known.get(room) ?? (thrownAway.has(room) ? undefined : roomViewId(viewSeq++));
}

/**
 * Pictures and wishes of a view that goes keep its name in place of its id, and find the view again when one of that name
 * comes back.
 */
export function withKeptViews(next: Project, before: Project): Project {
  if (next.scene?.cameras === before.scene?.cameras) return next;
  const [old, now] = [before, next].map(({ scene }) => scene?.cameras ?? []);
  const missingIn = (cameras: readonly Camera[], others: readonly Camera[]) => {
    const ids = new Set(cameras.map(({ id }) => id));
    return others.filter(({ id }) => !ids.has(id));
  };
  const gone = new Map(missingIn(now, old).map(({ id, name }) => [id, name]));
  const isSureOf = ({ room = "" }: Camera) => !isNumbered({ name: room });
  const back = new Map(missingIn(old, now).flatMap((camera) => (isSureOf(camera) ? [[camera.name, camera.id]] : [])));
  const rooms = new Map(now.map(({ id, room }) => [id, room]));
  const keyOf = (key: string) => {
    const name = gone.get(key) ?? key;
    return back.get(name) ?? name;
  };
  const kept = <Picture extends Pick<AiImage, "cameraId" | "room">>(pictures: readonly Picture[]): Picture[] =>
    pictures.map((picture) => {
      const cameraId = keyOf(picture.cameraId);
      const room = picture.room && (rooms.get(cameraId) ?? picture.room);
      return cameraId === picture.cameraId && room === picture.room
        ? picture
        : { ...picture, cameraId, ...(room && { room }) };
    });
  const { ai } = next;
  const briefs = Object.entries(ai?.viewBriefs ?? {}).map(([key, brief]) => [keyOf(key), brief]);
  return {
    ...next,
    renders: kept(next.renders),
    aiImages: kept(next.aiImages),
    ...(ai?.viewBriefs && { ai: { ...ai, viewBriefs: Object.fromEntries(briefs) } }),
  };
}

/** Rooms once gave their views to each other: images that tell their room go back to its view, where it has only one. */
export function imagesOfTheirRooms({ scene, aiImages }: Project): AiImage[] {
  const cameras = scene?.cameras ?? [];
  return aiImages.map((image) => {
    const { cameraId, room } = image;
    const views = cameras.filter((camera) => isRoomView(camera.id) && camera.room === room);
    const isSure = room && !isNumbered({ name: room }) && isRoomView(cameraId) && views.length === 1;
    return isSure && views[0].id !== cameraId ? { ...image, cameraId: views[0].id } : image;
  });
}
