/*
 * Removes an image from a project and passes what was learned from it to its heir, the first image
 * edited from it that is not excluded. Room sheets are rewritten first, since the names of pieces
 * that drop out there decide which notes go later. Facades follow their lists of images: a side
 * whose list ends up empty loses its entry in both maps. A new project is returned and the given
 * one stays as it was.
 */
import type { Annotation } from "../bim/annotation";
import { keyOfNote } from "../bim/namesakes";
import type { RoomSheet } from "../scene/sheetRecord";
import type { Project } from "./project";

/**
 * The project without what only this image has established: sheets, the volumes that they placed, and the looks of the
 * user's own objects. What it shares with a correction of it is now the correction's.
 */
export function withoutWordOf(imageId: string, project: Project): Project {
  const { ai, aiImages } = project;
  const heir = aiImages.find(({ editedFrom, excluded }) => editedFrom === imageId && !excluded)?.id;
  // The set matters when the heir is already listed: with b as heir of a, the list a, b becomes b
  // and not b, b. Without an heir the id just drops out.
  const left = (ids: readonly string[]) => [...new Set(ids.flatMap((id) => (id === imageId ? (heir ?? []) : id)))];

  const gone = new Map<string, readonly string[]>();
  const rooms = Object.entries(ai?.rooms ?? {}).flatMap(([room, sheet]): [string, RoomSheet][] => {
    if (!sheet.fromImageIds.includes(imageId)) return [[room, sheet]];
    const fromImageIds = left(sheet.fromImageIds);
    const items = sheet.items.flatMap((item) => {
      if (item.imageId !== imageId) return item;
      return heir ? { ...item, imageId: heir } : [];
    });
    // A sheet that has lost its last image goes as a whole, so all its names count as gone, even
    // those of items that came from no image.
    const kept = fromImageIds.length > 0 ? items.map(({ name }) => name) : [];
    gone.set(
      room,
      sheet.items.map(({ name }) => name).filter((name) => !kept.includes(name)),
    );
    return fromImageIds.length > 0 ? [[room, { ...sheet, fromImageIds, items }]] : [];
  });
  const facadeImages = Object.entries(ai?.facadeImages ?? {}).map(([side, ids]) => [side, left(ids)] as const);
  const bare = new Set<string>(facadeImages.flatMap(([side, ids]) => (ids.length === 0 ? side : [])));
  const facades = Object.entries(ai?.facades ?? {}).filter(([side]) => !bare.has(side));

  // Notes are matched by room and text, so a name that another item of the room still bears keeps
  // its note. Notes from other sources than a sheet stay.
  const isGone = (note: Annotation) =>
    note.source === "sheet" && gone.get(keyOfNote(project.bim, note))?.includes(note.text);
  return {
    ...project,
    annotations: project.annotations.filter((note) => !isGone(note)).map((note) => withoutLook(note, imageId, heir)),
    ai: ai && {
      ...ai,
      ...(ai.rooms && { rooms: Object.fromEntries(rooms) }),
      ...(ai.facades && { facades: Object.fromEntries(facades) }),
      ...(ai.facadeImages && { facadeImages: Object.fromEntries(facadeImages.filter(([side]) => !bare.has(side))) }),
    },
  };
}

function withoutLook(note: Annotation, imageId: string, heir: string | undefined): Annotation {
  const { established, ...rest } = note;
  if (established?.imageId !== imageId) return note;
  return heir ? { ...rest, established: { ...established, imageId: heir } } : rest;
}
