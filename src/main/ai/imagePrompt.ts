/*
 * Turns one request for a view into a message for a language model, and the model's tool call into
 * an `ImagePrompt`. The exported `imagePrompt` ties it together: `contentOf` lays out pictures and
 * text, `questionOf` writes the text out of small helpers, and `cleanImagePrompt` makes the typed
 * result. The helpers answer "" when they have nothing to say, and their callers drop empty lines,
 * so an absent part of the request leaves no trace in the question. No state is kept between
 * requests.
 */
import { type ImagePrompt, type ImagePromptRequest, PLAN_VIEW, type RoomInfo } from "../../shared/ai/images";
import type { SceneSetup } from "../../shared/scene/setup";
import type { SeenWall, ViewGeometry } from "../../shared/scene/viewGeometry";
import { type Fields, listedNumber, listIn, textIn, textsIn } from "./clean";
import { type Block, imageBlock, textBlock } from "./messages";
import { annotationBlocks, consistencyBlocks, referenceBlocks, sentConsistency, sentReferences } from "./promptBlocks";
import { integer, listOf, record, text } from "./schema";
import type { ToolOperation } from "./toolOperation";

/**
 * These rules refer to the question by its headings: CAMERA TYPE, DIRECTIONS FOR THIS VIEW, EDIT
 * MODE and REFERENCES are also written by `questionOf` and `editLine`. Whoever renames a heading
 * there has to rename it here, or the rule loses what it speaks of. The last sentence must
 * likewise keep the name of the tool in `IMAGE_PROMPT_TOOL`.
 */
const IMAGE_PROMPT_SYSTEM = `You are a specialist of architectural visualisation. You write prompts for an
image-to-image edit by gpt-image. The image model gets the BASE RENDER first, then a line drawing and a depth map of
the same view, then reference photographs and earlier images. You see the render, a summary of the building model, the
scene's setup and the user's brief.

THE PROMPT is one English text of 60 to 180 words that turns the render into a photorealistic architectural photograph
and keeps the geometry exactly: camera, walls, openings, roof, proportions. Name the materials (those of the setup
unless the brief overrides them), the light, the context (a Greek landscape, street or garden outside; believable
furnishing inside, consistent with the room), the lens and photographic qualities. Never write the words CAD, 3D,
render or wireframe in the positive prompt.

CAMERA TYPE AND ROOM are authoritative. An interior prompt opens as an interior photograph of the stated function, and
furnishes only that function. Never infer the room or the type of view from the camera's name, the brief or the grey
render. Never describe other rooms. Echo the room word for word in "room".

THE NEGATIVE PROMPT lists the usual failures: cartoon or painting look, blur, distorted geometry, extra openings,
text, watermark, people unless asked for, low resolution.

DIRECTIONS FOR THIS VIEW are mandatory. Realise each of them in the prompt at the place that it names. They win over
the brief and the style sheet, for this view only, and never go into the consistency lock.

THE FURNITURE LIST. Every piece in the frame comes with its size, its box in the frame (percent of the width from the
left, of the height from the top) and its distance.
- For every piece marked as a plain grey box, the prompt has one sentence that locates the box in the picture and by
  its neighbour (a wall, window or door), calls it a placeholder, names the real piece with its design and material,
  and fixes it there at the same size.
- Small boxes around the box of a table are its chairs: count them.
- No box is left as a box, removed, moved, merged or resized, and their number stays.
- A piece that is drawn as furniture stays, and is described in the style.
- A piece named in the user's own words is exactly that object, translated, at its box.
- Pieces listed as not in the frame or in other rooms don't appear.
- Add no other furniture unless it is asked for, and then place it relative to the list.

FIDELITY has no numeric weights here: the prompt itself must insist on the composition of the first image. Address
feedback on an earlier attempt.

USER NOTES are the most important input after the geometry. Each comes with its place and its state.
- Ask for a note in the frame exactly there, in spatial words.
- Say of a note behind the camera or outside the frame that it is out of view, so that it isn't drawn elsewhere.
- Translate the Greek text. The note's size is binding.
- Reuse an established look word for word, with its quoted phrase.
- Describe placeholders as the real things. Markers, their numbers and the word marker never appear.
- Put the number of every note that you took care of into notesHonoured. A prompt that drops a note is sent back.
- Notes of other rooms don't appear.

REFERENCES show real materials and objects. Turn each into precise language (colour, texture, finish, format, shape,
style), tied to the element that it applies to, and name in the prompt which element each reference belongs to: the
image model gets the pictures too. Never copy marketing text. Say in the notes, in Greek, how you used each of them.

CONSISTENCY LOCK. With a room sheet, a facade sheet or consistency images, start the prompt with a group of sentences
under "Consistency lock:" that names each shared element with its established description and position. Nothing may
contradict the sheet. A second camera of the same room shows the same objects, where the matching lines put them in
the new frame. Leave out facades that aren't visible, and paste nothing onto the wrong side.

SPATIAL CONSISTENCY. The background and the edges of the frame come only from the surroundings in this view's
directions. An interior view describes what lies outside each opening by the level of its floor: first a balcony with
its railing, the roof of a lower volume, from an upper floor a drop with the street far below, on the ground floor the
yard at the same level. Never a lawn at eye level above the ground floor.

SITE REFERENCES. A satellite view is the real plot, rotated so that its top is the direction of this view, with the
building's footprint in orange and the camera marked. Site photographs show the real surroundings in one direction.
Both win over generic assumptions. Reuse sheets and consistency images without second copies of their things; add new
items only where the sheet is silent, and in the same palette. Say in the notes which ones you honoured.

EDIT MODE. The new prompt is the content of the previous prompt plus each requested change at its place. Nothing else
changes. "changes" gets one line in Greek for each comment.

Always call submit_image_prompt.`;

/**
 * The descriptions are instructions to the model as much as the system prompt is. `room?` and
 * `changes?` are the two fields that `cleanImagePrompt` may leave out of its result; the others
 * get a value there whatever the model sent. A field that is added here reaches nobody until
 * `cleanImagePrompt` copies it.
 */
const IMAGE_PROMPT_TOOL = {
  name: "submit_image_prompt",
  description:
    "Υποβολή του prompt για το μοντέλο gpt-image, που δουλεύει ως επεξεργασία εικόνας (image-to-image) με είσοδο το render και τις εικόνες-οδηγούς.",
  input_schema: record({
    prompt: text("English, 60 to 180 words, concrete, photographic"),
    negativePrompt: text("English: what to avoid. The engine folds it into its instructions."),
    notes: text("in Greek, one or two sentences: what the prompt aims at"),
    "room?": text(
      "the room or view type as you understood it, echoed word for word from the request: a room's name with its function, or an exterior side",
    ),
    notesHonoured: listOf(
      integer(),
      "numbers of EVERY mandatory note of this view that you wrote into the prompt, and of those kept out of the frame because they lie behind the camera",
    ),
    "changes?": listOf(text(), "edit mode only: in Greek, one line for each user comment, saying what changes"),
  }),
};

/**
 * Built while the module loads, so the tool and the system prompt, being constants, have to stand
 * above it. `contentOf` and `cleanImagePrompt` may stand below, because function declarations are
 * hoisted. `noCall` is the Greek sentence that Claude returned no prompt.
 */
export const imagePrompt: ToolOperation<ImagePromptRequest, ImagePrompt> = {
  tool: IMAGE_PROMPT_TOOL,
  system: IMAGE_PROMPT_SYSTEM,
  model: "model",
  maxTokens: 2500,
  noCall: "Το Claude δεν επέστρεψε prompt.",
  content: contentOf,
  clean: cleanImagePrompt,
};

/**
 * The order matters, since the text points at pictures by their place: the view's own pictures
 * come first, then the question, then references, consistency images and annotations. `questionOf`
 * says "above" of the base render and "follow" of the references.
 */
function contentOf(request: ImagePromptRequest): Block[] {
  const { editOf, imageBase64, references, spatial, annotations, annotatedImageBase64 } = request;
  // In edit mode the accepted image leads, its marked copy comes second and the base render closes
  // the group, just as `editLine` describes them. Missing pictures are filtered out, so without a
  // marked copy the render moves up from third to second place; that is why `editLine` calls it
  // the last image and not image 3.
  const pictures = [editOf?.imageBase64, editOf?.annotatedImageBase64, imageBase64].filter((image) => image);
  return [
    ...pictures.map((image) => imageBlock(image as string)),
    textBlock(questionOf(request)),
    ...referenceBlocks(references),
    ...consistencyBlocks(spatial?.priorImages, spatial?.matching),
    ...annotationBlocks(annotations, annotatedImageBase64),
  ];
}

/**
 * Holds the camera types with a wording of their own; for others `questionOf` falls back to an
 * exterior photograph from outside. A plan never gets here, as `isPlan` is looked at first.
 */
const TYPES: Partial<Record<ImagePromptRequest["cameraType"], string>> = {
  interior: "an interior photograph taken inside the room below",
  aerial: "a bird's-eye exterior view",
};

/**
 * Gathers the candidates for lines in a fixed order and joins those that say something. It also
 * settles which source wins: the geometry decides on the type of view, and a room's own floor goes
 * before the floor of the building.
 */
export function questionOf(request: ImagePromptRequest): string {
  const { cameraName, cameraType, isPlan, setup, spatial, bimSummary, roomInfo } = request;
  // Trimmed before it is tested, so directions made of nothing but spaces don't open a mandatory
  // section without content.
  const viewBrief = request.viewBrief?.trim();
  // Counted on what `sentReferences` returns, not on the request's own list, so that the number in
  // the text is that of the selection. The same goes for the consistency images in the next line.
  const references = sentReferences(request.references).length;
  const earlier = sentConsistency(spatial?.priorImages).length;
  // Rooms are keys that users can name freely. `Object.hasOwn` keeps a room called "constructor"
  // from finding a member that plain objects inherit. The outcome is the room's name, or something
  // falsy that leads to no floor of its own.
  const floor = roomInfo && Object.hasOwn(setup.spaceFloorOverrides, roomInfo.name) && roomInfo.name;
  const ownFloor = floor ? setup.spaceFloorOverrides[floor] : undefined;
  // Goes into the question as JSON, where `JSON.stringify` leaves out undefined fields. A plan
  // shows many rooms and so gets the whole table of room floors. Other views get just the floor of
  // their room, laid over the general one in a copy, so that the setup itself stays unchanged.
  const materials = {
    materials: ownFloor ? { ...setup.materials, floor: ownFloor } : setup.materials,
    roomFloors: isPlan ? setup.spaceFloorOverrides : undefined,
    sun: setup.sun,
    style: setup.style,
    environment: setup.environment?.hdriPath ? setup.environment.hdriName : undefined,
  };
  // Entries may be false, undefined or "" when their part of the request is missing. The counts
  // are compared with 0 so that a line appears from one picture on.
  const lines = [
    editLine(request.editOf),
    `CAMERA: ${cameraName}`,
    `CAMERA TYPE (authoritative, from the geometry): ${isPlan ? `FLOOR PLAN — ${PLAN_VIEW}. Add no roof, no ceilings and no taller walls` : `${cameraType.toUpperCase()} — ${TYPES[cameraType] ?? "an exterior photograph of the building from outside"}`}`,
    roomText(roomInfo),
    ownFloor &&
      `FLOOR OF THIS ROOM (authoritative — it wins over the style sheet): ${ownFloor.name} (${ownFloor.baseColor})`,
    `STYLE BRIEF (Greek): ${request.style || "(none — tasteful contemporary Greek architecture)"}`,
    viewBrief &&
      `DIRECTIONS FOR THIS VIEW ONLY (from the user, Greek, MANDATORY — written for this camera, they add to the style brief and win where the two differ; realise every one of them in the prompt): ${viewBrief}`,
    request.furniture && `FURNITURE OF THE MODEL (authoritative, computed for this camera):\n${request.furniture}`,
    request.feedback && `FEEDBACK ON PREVIOUS ATTEMPT: ${request.feedback}`,
    request.styleSheet &&
      `PROJECT STYLE SHEET (identical in every view of this project — materials, colours, lighting mood; reuse these exact phrases):\n${request.styleSheet}`,
    setup.night &&
      "NIGHT SCENE: dusk/night exterior or interior, warm interior lights glowing through the windows, deep blue sky, street/garden lights; keep it photographic (no neon).",
    propsLine(setup.context),
    request.extraNegative && `EXTRA NEGATIVE TERMS (style preset): ${request.extraNegative}`,
    spatialText(request),
    `\nBIM SUMMARY:\n${bimSummary}\n\nSCENE SETUP (materials/sun/cameras):\n${JSON.stringify(materials)}`,
    references > 0 && `\n${references} REFERENCE(S) follow.`,
    earlier > 0 && `${earlier} CONSISTENCY REFERENCE image(s) follow.`,
  ];
  // Drops the falsy entries before joining; otherwise the model would read words such as "false"
  // or find blank lines between the sections.
  return lines.filter(Boolean).join("\n");
}

/**
 * Opens the question and tells the model which picture is which, so it has to agree with the order
 * in `contentOf`. Without an edit the base render is the sole picture ahead of the text.
 */
function editLine(editOf: ImagePromptRequest["editOf"]): string {
  if (!editOf) return "BASE RENDER above.";
  const marked = editOf.annotatedImageBase64
    ? "; image 2 = the same image with numbered cyan markers at the user comments"
    : "";
  // The place is in percent already, unlike the shares that `percent` converts. Comment 2 with u
  // 33.4 and v 60.5 ends in "at 33 % from left, 61 % from top". A comment without `u` is general;
  // one with `u` at 0 still has a place, at the left edge, and a missing `v` counts as the top.
  const comments = editOf.comments.map(({ n, text, u, v = 0 }) => {
    const where = u === undefined ? "(general)" : `at ${Math.round(u)} % from left, ${Math.round(v)} % from top`;
    return `#${n} «${text}» ${where}`;
  });
  return `EDIT MODE: image 1 = the ACCEPTED image of this view being corrected${marked}; the last image = the original base render (geometry reference). PREVIOUS PROMPT (keep its content): "${editOf.prompt}"\nUSER COMMENTS: ${comments.join("; ")}`;
}

/**
 * Takes the scene's context apart and names what stands there as a grey volume. With no people,
 * car or planters it answers "", and `questionOf` leaves the line out.
 */
function propsLine({ people = 0, car, planters }: SceneSetup["context"]): string {
  const props = [
    people > 0 && `${people} people (adults/child) near the entrance in casual Mediterranean summer clothes`,
    car && "a parked contemporary car",
    planters && "planters with Mediterranean plants at the entrance",
  ].filter(Boolean);
  if (props.length === 0) return "";
  return `CONTEXT PROPS present as grey placeholder volumes — describe them as real: ${props.join("; ")}.`;
}

/** "" without a room. */
export function roomText(room?: RoomInfo): string {
  if (!room) return "";
  const { name, area, size, storeyName, functionHint, otherRooms } = room;
  // Each part brings its own separator, so any of them can be missing without a stray comma. An
  // area of 24 and a storey called "Ground floor", without a size, give ", 24 m², Ground floor".
  // An area of 0 counts as unknown.
  const known = `${area ? `, ${area} m²` : ""}${size ? ` (≈ ${size})` : ""}${storeyName ? `, ${storeyName}` : ""}`;
  const others =
    otherRooms.length > 0
      ? ` Other rooms of this floor (NOT this one, do not describe them): ${otherRooms.join(", ")}.`
      : "";
  return `ROOM (authoritative — this is the room the camera stands in): «${name}» = ${room.function.toUpperCase()}${known}. Furnish it as a ${room.function}: ${functionHint}.${others}`;
}

/** Where the camera looks and what it must find there; "" when nothing is known of it. */
export function spatialText({ cameraName, spatial }: Pick<ImagePromptRequest, "cameraName" | "spatial">): string {
  if (!spatial) return "";
  const { view, surroundings, roomSheet, facadeSheet } = spatial;
  // The type comes from the computed view, not from the request. Both texts begin with a
  // semicolon, because they continue the sentence about the bearing, which ends after them.
  const seen = view.cameraType === "interior" ? interiorText(view) : exteriorText(view);
  const parts = [
    `VIEW GEOMETRY: camera "${cameraName}" looks towards ${view.bearing}° (compass, 0 = north)${seen}.`,
    surroundings && `SURROUNDINGS (authoritative — describe background/edges only with these):\n${surroundings}`,
    roomSheet,
    facadeSheet,
  ];
  return parts.filter(Boolean).join("\n");
}

/**
 * Weights are fractions of 1: a facade with 0.62 reads as "62 %". Without facades the text says
 * "none", so that the model is told that none is visible.
 */
function exteriorText({ facades, background, left, right, behind }: ViewGeometry): string {
  const shown = facades.map(({ facade, weight }) => `${facade} ${percent(weight)}`).join(", ") || "none";
  return `; visible facades: ${shown}; background sectors: ${background.join(", ")}; left edge ${left}, right edge ${right}, behind camera ${behind}`;
}

function interiorText(view: ViewGeometry): string {
  const { room, roomFunction, storey, storeyName, floorLevel, storeysAbove = 0, walls } = view;
  // Closes the bracket that `level` opens, so the two have to change together. Storey 1 without a
  // name, at 3.2 with two storeys above, gives " on storey 1 (floor +3.2 m, 2 above)". A negative
  // level brings its own minus sign, hence the empty sign there. An unknown level drops the whole
  // phrase.
  const above = storeysAbove > 0 ? `, ${storeysAbove} above)` : ", top floor)";
  const level =
    floorLevel === undefined
      ? ""
      : ` on ${storeyName || `storey ${storey}`} (floor ${floorLevel < 0 ? "" : "+"}${floorLevel.toFixed(1)} m${above}`;
  const named = `${room || "?"}${roomFunction ? ` (${roomFunction})` : ""}`;
  return `; room: ${named}${level}; visible walls: ${walls.map(wallText).join("; ") || "none"}`;
}

/**
 * A wall of 4.2 m with share 0.35, one opening "window" and an outside 1.5 m deep reads "wall 4.2
 * m (35 % in frame, window, outside: … 1.5 m)" after its orientation. Where another room lies
 * behind it, nothing is said of the outside. A depth of 0 is still written, since the test is for
 * undefined.
 */
function wallText({ orientation, length, share, openings, outside }: SeenWall): string {
  const holes = openings.length > 0 ? `, ${openings.join("/")}` : "";
  const beyond =
    outside && outside.kind !== "interior"
      ? `, outside: ${outside.kind}${outside.depth === undefined ? "" : ` ${outside.depth} m`}`
      : "";
  return `${orientation} wall ${length} m (${percent(share)} in frame${holes}${beyond})`;
}

/**
 * For fractions of 1, rounded to whole percent: 0.346 becomes "35 %".
 */
const percent = (share: number): string => `${Math.round(share * 100)} %`;

/**
 * The input is what the model wrote, so no field is taken at its word: texts and lists go through
 * the helpers of `clean`, and of the note numbers those above 0 remain. `model` is the argument,
 * not something that the answer claims.
 */
function cleanImagePrompt(input: Fields, _request: ImagePromptRequest, model: string): ImagePrompt {
  const { room, changes } = input;
  // Spreading false adds nothing, so `room` and `changes` are absent from the result, not
  // undefined, when the model left them out or gave them a wrong type.
  return {
    prompt: textIn(input.prompt),
    negativePrompt: textIn(input.negativePrompt),
    settings: {},
    notes: textIn(input.notes),
    model,
    notesHonoured: listIn(input.notesHonoured)
      .map(listedNumber)
      .filter((n) => n !== null && n > 0) as number[],
    ...(typeof room === "string" && { room }),
    ...(Array.isArray(changes) && { changes: textsIn(changes) }),
  };
}
