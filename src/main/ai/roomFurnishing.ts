/*
 * Asks the assistant to furnish the empty rooms of a floor plan and reads its answer back into
 * placed pieces. The request's rooms are written out as one line of text for each, next to the
 * picture of the plan. The same rooms then serve to check the answer, since a piece is tied to its
 * room by the id that the text gave. Pieces that can't be read or that name an unlisted room are
 * dropped.
 */
import type { FurnishRoomsRequest, RoomFurnishing } from "../../shared/ai/planReading";
import { type Fields, readAll, textIn } from "./clean";
import { FURNITURE_KINDS, placedIn } from "./furnitureKinds";
import { imageBlock, textBlock } from "./messages";
import { at, fixed, gridLine, lines } from "./planText";
import { choice, listOf, number, record, text } from "./schema";
import type { ToolOperation } from "./toolOperation";

/**
 * Upper limit of the returned pieces, counted after the unusable ones are gone.
 */
const MAX_PIECES = 120;

/**
 * Sizes are asked for as they are before the rotation, and the descriptions of `w` and `d` in the
 * tool say the same. Whoever changes that convention must change both, and the code that draws the
 * pieces.
 */
const FURNISH_SYSTEM = `You are an interior architect. You furnish the empty rooms of a floor plan for a furnished 3D
view. You get the plan as a picture with a metric grid, and the message lists the rooms with their outline, doors and
windows in grid metres. You answer through the tool "submit_furnishing".

GIVE EACH ROOM WHAT ITS USE NEEDS, at real sizes in metres: double bed 1.6 × 2.0, single bed 0.9 × 2.0, nightstand
0.45 × 0.4, wardrobe 0.6 deep, sofa 2.0 to 2.4 × 0.9, armchair 0.85 × 0.85, coffee table 1.1 × 0.6, dining table 1.6 ×
0.9 with chairs 0.45 × 0.45 around it, desk 1.4 × 0.7, kitchen counter 0.6 deep along a wall, fridge 0.7 × 0.7, wc 0.4
× 0.65, basin 0.6 × 0.45, shower 0.9 × 0.9, bath 1.7 × 0.75, a rug under a seating group, a plant in a corner.

WHAT IS DRAWN COMES FIRST. A listed room is empty in the 3D view, but the plan may show furniture in it: give each drawn
piece at its own place, as large and turned as it is drawn. Add only what the room still lacks, and nothing on top.

PLACE THE PIECES LIKE THIS:
- Every piece lies wholly inside its room, and at least 5 cm clear of the walls unless it stands against one. Beds
  stand with their head to a wall; wardrobes, counters, sofas and sanitary ware stand against a wall.
- Never put a piece in front of a door: keep 0.9 m clear inside each door. No tall piece blocks a window. Leave 0.7 m
  of free passage.
- Pieces don't overlap. Only a rug may lie under others.

LEAVE EMPTY what is not lived in. Corridors and balconies get at most a plant or a small console. A stairwell, a
landing, a lift, a shaft, a light well or any space outside the dwelling gets nothing. A listed room may have no name,
or one that says nothing, such as a numbered space: look at it in the plan first. A stair symbol, a lift, or an
entrance door that opens from it into the flat tells you that it is one of those: then leave it empty, and say so in
the notes.

Give centres in grid metres. w and d are the sizes along x and y BEFORE the rotation angleDeg.`;

/**
 * The name also stands in the system prompt and in the last line of the question, so a new name
 * has to go into all three.
 */
const FURNISH_TOOL = {
  name: "submit_furnishing",
  description: "Furniture for the empty rooms of the plan.",
  input_schema: record({
    items: listOf(
      record({
        room: text("the room's id, as listed"),
        kind: choice(FURNITURE_KINDS),
        x: number(),
        y: number(),
        w: number("size along x before rotation, metres"),
        d: number("size along y before rotation, metres"),
        angleDeg: number("rotation counter-clockwise, degrees"),
      }),
    ),
    notes: text("Στα ελληνικά, σύντομα: τι μπήκε σε κάθε χώρο."),
  }),
};

export const furnishRooms: ToolOperation<FurnishRoomsRequest, RoomFurnishing> = {
  tool: FURNISH_TOOL,
  system: FURNISH_SYSTEM,
  model: "interpretModel",
  maxTokens: 12000,
  effort: "medium",
  noCall: "Το Claude δεν επέστρεψε επίπλωση (χωρίς tool call).",
  // The picture goes first because the question speaks of the "image above".
  content: (request) => [imageBlock(request.imageBase64), textBlock(questionOf(request))],
  clean: cleanFurnishing,
};

/**
 * Writes the message that goes with the plan. The lines for existing furniture and for the style
 * carry text just when there is something to tell.
 */
function questionOf({ title, gridStepM, rooms, existing, style }: FurnishRoomsRequest): string {
  return lines(
    `Furnish the empty rooms of the floor plan «${title}» (image above).`,
    gridLine(gridStepM),
    "ROOMS TO FURNISH:",
    ...rooms.map(roomLine),
    existing.length > 0 && `THE PLAN ALREADY HAS: ${existing.join(", ")}.`,
    style && `STYLE: ${style}`,
    "Call submit_furnishing.",
  );
}

/**
 * Puts a room on one line, its facts separated by " · ". Doors and windows are named only if the
 * room has them, so a room without windows ends after its doors. The id must be written exactly as
 * given, because `cleanFurnishing` compares the answer with it.
 */
function roomLine({ id, name, areaM2, polygon, doors, windows }: FurnishRoomsRequest["rooms"][number]): string {
  const points = (list: typeof polygon) => list.map((point) => at(point, 2)).join(" ");
  return [
    `id ${id}`,
    `«${name}»`,
    `${fixed(areaM2, 1)} m²`,
    `outline ${points(polygon)}`,
    ...(doors.length > 0 ? [`doors at ${points(doors)}`] : []),
    ...(windows.length > 0 ? [`windows at ${points(windows)}`] : []),
  ].join(" · ");
}

export function cleanFurnishing(input: Fields, { rooms }: FurnishRoomsRequest, model: string): RoomFurnishing {
  // A set, so that checking many pieces doesn't search the list of rooms again for each.
  const ids = new Set(rooms.map(({ id }) => id));
  const items = readAll(input.items, (fields) => {
    const [room, piece] = [textIn(fields.room), placedIn(fields)];
    // Both conditions must hold. A well-placed sofa for room "r9" is dropped when the request
    // listed just "r1" and "r2". The room's outline plays no part in this check.
    return piece && ids.has(room) ? { room, ...piece } : null;
  });
  // Cuts after the filtering, so dropped pieces don't use up places: of 130 items with 15
  // unusable, the other 115 all stay. Beyond the limit the earliest pieces win.
  return { items: items.slice(0, MAX_PIECES), notes: textIn(input.notes), model };
}
