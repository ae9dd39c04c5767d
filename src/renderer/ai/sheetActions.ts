/*
 * Keeps a record, or sheet, of what accepted images show, per room and per facade, so that later
 * views can repeat it. `runSheetExtraction` sends the image with the notes and sheets known so
 * far; the answer goes through `keepRoomSheet` or `keepFacades` into the store. A room's sheet
 * then gives looks to the user's matching notes, and `applySheetPlaceholders` turns the remaining
 * furniture into volumes in the model. Rooms can share a name, so sheets are stored under a key,
 * while volumes carry the plain name and are told apart by the room they lie in.
 */
import type { ExtractSheetRequest } from "../../shared/ai/images";
import type { Annotation } from "../../shared/bim/annotation";
import type { BimModel, Space } from "../../shared/bim/model";
import { keyOfNote, roomKeys, roomOfNote } from "../../shared/bim/namesakes";
import { defaultSizeOf, OUTDOOR_KINDS } from "../../shared/bim/notes/kinds";
import { kindText } from "../../shared/bim/notes/noteTexts";
import { bboxCenter } from "../../shared/geometry/box";
import { dist, type Point } from "../../shared/geometry/vector";
import type { AiImage } from "../../shared/project/project";
import { promptFragmentFor } from "../../shared/scene/promptFragment";
import type { FacadeSheets, RoomSheet, SheetItem } from "../../shared/scene/sheetRecord";
import { placeSheetItem } from "../../shared/scene/sheets";
import { FACADES } from "../../shared/scene/viewGeometry";
import { counted } from "../../shared/text/counted";
import { runAiAction } from "../account/runAiAction";
import { base64Of } from "../lib/dataUrl";
import { keepingStale } from "../store/steps";
import { store } from "../store/store";
import { chatLine } from "./chatLine";
import { asSeenBy, effectiveCameraOf, northOf, sheetOf, viewGeometryOf } from "./context/viewInfo";

/** Writes down what an accepted image established, so that the next ones show the same. */
export async function runSheetExtraction(image: AiImage): Promise<void> {
  const project = asSeenBy(image, store().project);
  const effective = effectiveCameraOf(image.cameraId, project);
  const view = viewGeometryOf(image.cameraId, project);
  const { bim } = project;
  // Without a camera, a view or a model there is nothing to relate the image to, so no request is
  // made.
  if (!effective || !view || !bim) return;
  const { cam, room: resolved } = effective;
  const { room } = view;
  const space = resolved.space ?? undefined;
  const { facades } = project.ai;
  // The answer names notes by their numbers of now, whatever is added or removed meanwhile.
  const asked = project.annotations.map(({ id }) => id);
  const request: ExtractSheetRequest = {
    imageBase64: base64Of(image.dataUrl),
    cameraName: cam.name,
    cameraType: cam.type,
    room,
    roomFunction: view.roomFunction,
    view,
    existing: sheetOf(project, space) ?? null,
    existingFacades: facades,
    notes: notesFor(project.annotations, (note) => {
      // Outside, a note belongs by its kind, wherever it lies. Inside, it must lie in the camera's
      // room; if that room is unknown, all the user's notes go along.
      if (cam.type !== "interior") return OUTDOOR_KINDS.has(note.kind);
      return !space || roomOfNote(bim, note) === space;
    }),
    prompt: image.prompt,
  };
  await runAiAction("Το Claude καταγράφει τι καθιέρωσε η εικόνα (δελτίο συνέπειας)…", async (ai) => {
    const sheet = await ai.answer(window.tirva.claude.extractSheet(request));
    // The two parts are independent: an answer about a room is dropped when the camera has none,
    // but its facades are still kept.
    if (sheet.room && space) keepRoomSheet(sheet.room, { bim, space }, image, asked);
    if (sheet.facades) keepFacades(sheet.facades, image);
  });
}

function keepFacades(facades: FacadeSheets, { id }: AiImage): void {
  const { facades: last = {}, facadeImages = {} } = store().project.ai;
  // Only sides whose entry differs from the stored one are credited to this image. If N was listed
  // under AI1 and AI2 changes it, N becomes AI1, AI2, while an untouched side keeps its list.
  const described = FACADES.filter((side) => facades[side] !== last[side]);
  const images = described.map((side) => [side, [...new Set([...(facadeImages[side] ?? []), id])]]);
  store().setAi({ facades, facadeImages: { ...facadeImages, ...Object.fromEntries(images) } });
}

/** A room, and the model that it is one of. */
interface Place {
  bim: BimModel;
  space: Space;
}

/**
 * The map is keyed by the space object itself, so `space` must come from this same `bim`; a copy
 * would miss and fall back to the bare name, which namesakes share.
 */
const keyOf = ({ bim, space }: Place): string => roomKeys(bim).get(space) ?? space.name;

const isIn = (note: Annotation, { bim, space }: Place): boolean => roomOfNote(bim, note) === space;

/** Those of the user, with their numbers in the whole list. */
function notesFor(
  notes: readonly Annotation[],
  belongs: (note: Annotation) => boolean,
): NonNullable<ExtractSheetRequest["notes"]> {
  // Numbers count the whole list before anything is left out, to match the ids in `asked`. With a
  // sheet's volume first and a lamp second, the lamp is sent as 2.
  return notes.flatMap((note, index) => {
    if (note.source === "sheet" || !belongs(note)) return [];
    return [{ n: index + 1, text: note.text, kind: kindText(note), placement: note.established?.placement }];
  });
}

function keepRoomSheet(found: RoomSheet, place: Place, image: AiImage, asked: readonly string[]): void {
  const { project } = store();
  const room = keyOf(place);
  // Must be read before the new sheet is stored below, which replaces it.
  const last = sheetOf({ ...project, bim: place.bim }, place.space);
  // An item keeps the image that first showed it, matched by name: a sofa from AI1 stays with AI1
  // when AI2 shows it again. The lookup asks `has`, so an earlier item without an image doesn't
  // get this one instead.
  const first = new Map(last?.items.map(({ name, imageId }) => [name, imageId]));
  const items = found.items.map((item) => ({
    ...item,
    imageId: first.has(item.name) ? first.get(item.name) : image.id,
    promptFragment: item.promptFragment || promptFragmentFor(image.prompt, item.kind, item.name) || undefined,
  }));
  const fromImageIds = [...new Set([...(last?.fromImageIds ?? []), image.id])];
  store().setAi({ rooms: { ...project.ai.rooms, [room]: { ...found, room, items, fromImageIds } } });

  // Read from the store now, so a note removed while the answer was awaited is no longer among
  // them.
  const own = store().project.annotations.filter((note) => note.source !== "sheet" && isIn(note, place));
  const realised = notesOf(items, own, asked);
  for (const [index, { name, material, placement, promptFragment }] of items.entries()) {
    const look = { name, material, placement, promptFragment, imageId: image.id, at: new Date().toISOString() };
    if (realised[index]) store().setAnnotationEstablished(realised[index].id, look);
  }
  const linked = realised.filter(Boolean).length;
  // Reads the sheet back from the store, so it has to come after the sheet was stored.
  const placed = applySheetPlaceholders(room);
  const told = [
    `Δελτίο «${room}»: ${counted(items.length, "στοιχείο", "στοιχεία")}`,
    linked > 0 &&
      `${linked} συνδέθηκαν με σημειώσεις σου (η εμφάνισή τους θα επαναληφθεί ίδια στις άλλες κάμερες του χώρου)`,
    placed > 0 && `${placed} placeholders στο 3D για τις επόμενες θέες`,
  ];
  chatLine({ role: "system", stage: "ai", text: `${told.filter(Boolean).join(" · ")}.` });
}

/** The note that each item realises: the one that it names, else the first of its kind that has no look yet. */
function notesOf(
  items: readonly SheetItem[],
  notes: readonly Annotation[],
  asked: readonly string[],
): (Annotation | undefined)[] {
  // `fromNote` counts from 1. Without it the index is -1, which finds no id; a note removed
  // meanwhile isn't found either. Both cases go on to the match by kind.
  const named = items.map(({ fromNote = 0 }) => notes.find(({ id }) => id === asked[fromNote - 1]));
  const free = notes.filter((note) => note.kind !== "note" && !note.established && !named.includes(note));
  return items.map(({ kind }, index) => {
    if (named[index]) return named[index];
    const found = free.findIndex((note) => note.kind === kind);
    // Taken out of the list, so that two lamps without a number get two different notes.
    return found < 0 ? undefined : free.splice(found, 1)[0];
  });
}

/**
 * Puts the furniture of a room's sheet into the model as volumes, in the place of earlier ones; answers how many. Rooms
 * are told by the keys of their sheets.
 */
export function applySheetPlaceholders(room: string): number {
  const { project, replaceSheetAnnotations } = store();
  const { bim, ai, annotations } = project;
  const place = bim?.spaces.find((space) => keyOf({ bim, space }) === room);
  const sheet = sheetOf(project, place);
  // Only an explicit false switches the volumes off; a project without the setting shows them.
  if (!bim || !place || !sheet || ai.sheetPlaceholders === false) return 0;

  const isHere = (note: Annotation) => isIn(note, { bim, space: place });
  const own = annotations.filter(isHere);
  // One note of the user's of a kind holds back all items of that kind in this room, so that
  // nothing stands there twice.
  const kinds = new Set(own.filter(({ source }) => source !== "sheet").map(({ kind }) => kind));
  const isFree = ({ kind, along, fromNote }: SheetItem) =>
    !!kind && kind !== "note" && along !== undefined && fromNote === undefined && !kinds.has(kind);
  const made = sheet.items.flatMap((item, index): Annotation[] => {
    const placed = isFree(item) && placeSheetItem(place.polygon, northOf(project), item);
    if (!placed || isFurnished(bim, place.storey, item.kind, placed.position)) return [];
    // Built from the room's id and the item's index in the whole sheet, skipped items included:
    // the second item in S0-0 gets `SH-S0-0-1`.
    return [volumeOf(item, `SH-${place.id}-${index}`, place, placed)];
  });
  // Another room of the same name keeps its own.
  const others = annotations.filter((note) => note.source === "sheet" && note.room === place.name && !isHere(note));
  // Also runs when nothing new was made but old volumes exist, as they would otherwise outlast
  // their sheet. The replacement goes by room name, so the volumes of namesakes have to be handed
  // back with the new ones.
  if (made.length > 0 || own.some(({ source }) => source === "sheet")) {
    // The image that they come from is no older for them.
    keepingStale(() => replaceSheetAnnotations(place.name, [...others, ...made]), ["ai"]);
  }
  return made.length;
}

/** Sheets go, by default all, and with them what they have placed in the model. */
export function forgetSheets(only?: string): void {
  const { project, changeAi } = store();
  const { bim, ai, annotations } = project;
  const isGone = (room: string) => only === undefined || room === only;
  const rooms = Object.fromEntries(Object.entries(ai.rooms ?? {}).filter(([room]) => !isGone(room)));
  // The user's own notes stay, whichever room they are in; volumes go by the key of their room, so
  // a namesake's remain.
  const kept = annotations.filter((note) => note.source !== "sheet" || !isGone(keyOfNote(bim, note)));
  // Sheets and volumes change in one call, so that one undo restores both. Facades go only when
  // everything does.
  changeAi({ rooms, ...(only === undefined && { facades: {}, facadeImages: {} }) }, kept);
}

/** Whether the model shows the furniture of the sheets. */
export function showSheetVolumes(isOn: boolean): void {
  // Must be stored first: `applySheetPlaceholders` places nothing while the setting is false.
  store().setAi({ sheetPlaceholders: isOn });
  const { ai, annotations } = store().project;
  if (isOn) for (const room of Object.keys(ai.rooms ?? {})) applySheetPlaceholders(room);
  const placed = isOn ? [] : annotations.filter(({ source }) => source === "sheet");
  keepingStale(() => {
    // Each name once, since replacing by name with an empty list clears all rooms that share it.
    for (const room of new Set(placed.map((note) => note.room))) store().replaceSheetAnnotations(room ?? "", []);
  }, ["ai"]);
}

/** The same piece stands there already, within this many metres. */
const SAME_PLACE = 2;

/**
 * Takes the same storey and kind, and the distance from the middle of the piece. A sofa centred at
 * [3, 4] rules out one at [4, 5], about 1.41 away, but not one at [5, 6], about 2.83 away.
 */
const isFurnished = (bim: BimModel, storey: number, kind: string | undefined, position: Point): boolean =>
  bim.furniture.some(
    (piece) => piece.storey === storey && piece.kind === kind && dist(bboxCenter(piece.bbox), position) <= SAME_PLACE,
  );

function volumeOf(
  { name, kind = "", width, depth, height }: SheetItem,
  id: string,
  { storey, name: room }: Space,
  { position, rotationDeg }: { position: Point; rotationDeg: number },
): Annotation {
  // Fills in each measure by itself: an item with only a width of 2.1 keeps it and gets the usual
  // depth and height of its kind.
  const usual = defaultSizeOf(kind);
  return {
    id,
    storey,
    position,
    z: usual.z,
    text: name,
    kind,
    placeholder: true,
    size: { w: width ?? usual.w, d: depth ?? usual.d, h: height ?? usual.h },
    rotationDeg,
    room,
    source: "sheet",
    createdAt: new Date().toISOString(),
  };
}
