/*
 * Builds the message blocks that tell Claude what an image prompt has to respect: the user's pins,
 * reference products and earlier accepted images of the project. Pins are split by whether they
 * bind this view, so that notes of other rooms are told as context and not as orders. Pictures go
 * directly before the text about them, because the wording says "image above". Lists are cut from
 * the end and numbered from 1, so the numbers in the texts follow the order of the lists.
 */
import type { ConsistencyRef, PinStatus, PromptPin, PromptReference } from "../../shared/ai/images";
import { type Block, imageBlock, textBlock } from "./messages";

const MAX_REFERENCES = 12;
const MAX_CONSISTENCY = 4;
const MAX_DESCRIPTION = 600;

/** The notes that a view must show. Pins of older images don't say whose they are: there the visible ones count. */
export function requiredPins(pins: readonly PromptPin[]): PromptPin[] {
  // The whole list is judged at once: a single pin with `mandatory` set, even to false, makes it a
  // new list, and pins without the flag then don't count as required.
  const isOld = pins.every(({ mandatory }) => mandatory === undefined);
  return pins.filter(({ mandatory, visible }) => (isOld ? visible : mandatory));
}

/**
 * A furniture pin that isn't mandatory lands in none of the three lists and is never mentioned. In
 * an old list, where no pin has `mandatory`, this holds for all furniture.
 */
function pinsOfView(pins: readonly PromptPin[]) {
  const isFurniture = ({ source }: PromptPin) => source === "sheet";
  const notes = requiredPins(pins).filter((pin) => !isFurniture(pin));
  const furniture = pins.filter((pin) => pin.mandatory && isFurniture(pin));
  // What other rooms are furnished with is no reason to leave the same out here: a house has two baths.
  const elsewhere = pins.filter((pin) => !notes.includes(pin) && !isFurniture(pin));
  return { notes, furniture, elsewhere };
}

/** `annotatedImage` is the render with numbered markers. */
export function annotationBlocks(pins: readonly PromptPin[] = [], annotatedImage?: string): Block[] {
  if (pins.length === 0) return [];
  const { notes, furniture, elsewhere } = pinsOfView(pins);
  // Absent parts are falsy and filtered out before joining. The notes heading stays even without
  // notes, followed by "(none)", so the model isn't left to guess whether some were forgotten.
  const parts = [
    annotatedImage && "ANNOTATED RENDER above: numbered orange markers show WHERE the in-frame notes apply.",
    "USER NOTES OF THIS VIEW — MANDATORY, every one of them (list their numbers in notesHonoured):",
    ...(notes.length > 0 ? notes.map(pinLine) : ["(none)"]),
    furniture.length > 0 &&
      "ESTABLISHED FURNITURE of this room from the accepted image(s) — the SAME objects at the SAME places (3D placeholders are in the render; not user notes, do not list in notesHonoured):",
    ...furniture.map(pinLine),
    elsewhere.length > 0 &&
      `Other notes elsewhere in the project (context only — they belong to other rooms/sides and must NOT appear here): ${elsewhere
        .map(({ n, text, room }) => `#${n} «${text}»${room ? ` (${room})` : ""}`)
        .join("; ")}`,
  ];
  const told = textBlock(parts.filter(Boolean).join("\n"));
  return annotatedImage ? [imageBlock(annotatedImage), told] : [told];
}

/**
 * Holds just the exceptions; a status without an entry here is told as in the frame, to be drawn
 * at its place.
 */
const STATES: Partial<Record<PinStatus, string>> = {
  behind:
    "BEHIND THE CAMERA → it exists in the room but must NOT be drawn in this frame; do not put a second one anywhere",
  "out-of-frame": "OUTSIDE THE FRAME → do not draw it elsewhere; it may just touch the frame edge nearest to it",
  hidden: "IN THE FRAME but behind another object in the 3D model → still draw what is visible of it at that place",
};

function pinLine(pin: PromptPin): string {
  const { n, text, kind, kindText, room, status, established } = pin;
  const what = `#${n} «${text}» = ${kindText || kind}${room ? ` (room ${room})` : ""}`;
  const state = STATES[status] ?? "IN THE FRAME → draw it exactly there";
  const look = established ? ` ESTABLISHED LOOK (reuse verbatim): ${established}` : "";
  return `${what}: ${placeOf(pin)}. ${state}.${look}`;
}

/**
 * A ready-made `placement` text replaces the numbers. Otherwise u and v are needed together,
 * already as percentages: u 33.4, v 71.6, z 0.8 and distance 3 give "at 33 % from left, 72 % from
 * top, 0.8 m above floor, 3 m from camera". Without either one, the height alone is told.
 */
function placeOf({ placement, u, v, z, distance }: PromptPin): string {
  if (placement) return placement;
  const height = `${z} m above floor`;
  if (u === undefined || v === undefined) return height;
  const away = distance === undefined ? "" : `, ${distance} m from camera`;
  return `at ${Math.round(u)} % from left, ${Math.round(v)} % from top, ${height}${away}`;
}

/** As many as `referenceBlocks` and `consistencyBlocks` send of a list. */
export const sentReferences = (references: readonly PromptReference[] = []) => references.slice(0, MAX_REFERENCES);
/**
 * Callers that have to know what was really sent can use these instead of repeating the limits.
 */
export const sentConsistency = (references: readonly ConsistencyRef[] = []) => references.slice(0, MAX_CONSISTENCY);

export const referenceBlocks = (references?: readonly PromptReference[]): Block[] =>
  sentReferences(references).flatMap(({ label, target, description, url, imageBase64, mediaType }, index) => {
    // "(image above)" appears under the same condition as the image block below, so a reference
    // that has just a text or a link doesn't point at someone else's picture.
    const parts = [
      `REFERENCE ${index + 1}${imageBase64 ? " (image above)" : ""}: ${label}`,
      `applies to: ${target || "all"}`,
      description && `page says: ${description.slice(0, MAX_DESCRIPTION)}`,
      url && `source: ${url}`,
    ];
    const told = textBlock(parts.filter(Boolean).join(" — "));
    return imageBase64 ? [imageBlock(imageBase64, mediaType || "image/jpeg"), told] : [told];
  });

/** `matching` tells where the shared things fall in the new picture. */
export function consistencyBlocks(
  references: readonly ConsistencyRef[] = [],
  matching: readonly string[] = [],
): Block[] {
  // Without references the `matching` lines are dropped too, as they would describe pictures that
  // aren't there.
  if (references.length === 0) return [];
  const lines = [
    "MATCHING — where the shared elements of each consistency reference fall in the NEW frame (computed from the cameras; authoritative):",
    ...matching.map((line) => `- ${line}`),
  ];
  // Close-ups follow their own reference and repeat its number, which ties them to it when several
  // references are sent.
  const blocks = sentConsistency(references).flatMap((reference, index) => {
    const closeUps = (reference.crops ?? []).flatMap(({ label, imageBase64, mediaType }) => [
      imageBlock(imageBase64, mediaType),
      textBlock(
        `CLOSE-UP from reference ${index + 1}: ${label} — describe this exact object/material in the prompt (shape, colour, texture, finish) so it is reproduced identically.`,
      ),
    ]);
    return [imageBlock(reference.imageBase64), textBlock(consistencyText(reference, index + 1)), ...closeUps];
  });
  return matching.length > 0 ? [textBlock(lines.join("\n")), ...blocks] : blocks;
}

/**
 * An earlier attempt from the same camera is to be kept except for the feedback, so overlap and
 * shared things aren't told. For another camera `score` is a share: 0.42 reads as 42 %, and an
 * empty `shared` list becomes "same building".
 */
function consistencyText({ sameCamera, cameraName, shared, score }: ConsistencyRef, n: number): string {
  if (sameCamera) {
    return `CONSISTENCY REFERENCE ${n} (image above) — the EARLIER ATTEMPT of this very same view ("${cameraName}"). Keep everything in it (materials, furniture and their positions, fixtures, lighting, background) and change ONLY what the feedback asks for.`;
  }
  const both = shared.length > 0 ? shared.join("; ") : "same building";
  return `CONSISTENCY REFERENCE ${n} (image above) — an ALREADY ACCEPTED AI image of this same project from camera "${cameraName}". Shared with the new view: ${both} (overlap ${Math.round(score * 100)} %). Everything that appears in both views must look IDENTICAL: same materials, colours, furniture pieces, light fixtures, plants, décor, landscaping, sky/time of day. Items that this reference places somewhere must stay there and must NOT be repeated at another position in the new view.`;
}
